import type { ComponentType } from "react";
import { RestorePointManager } from "../../containers/restore-points/restore-point-manager.tsx";
import { ToolboxLayoutModalContainer } from "../../containers/toolbox-layout-modal.tsx";
import { useEditorState } from "../../lib/store-hooks.ts";
import type { ModalName } from "../../reducers/modals.ts";
import { InvalidProjectModal } from "../load-problem-modals/invalid-project-modal.tsx";
import { UnknownPlatformModalContainer } from "../load-problem-modals/unknown-platform-modal.tsx";
import { AdvancedSettingsModal, KelvraSettingsModal } from "../settings-modal/settings-modal.tsx";
import { ConnectedSpriteLayerModal } from "../sprite-layer-modal/sprite-layer-modal.tsx";
import { UsernameModalContainer } from "../username-modal/username-modal.tsx";

/** Dialogs that show while their flag is set, in the editor and in the player. A later one lies above. */
const dialogs: { flag: ModalName; Dialog: ComponentType }[] = [
  { flag: "settingsModal", Dialog: AdvancedSettingsModal },
  { flag: "kelvraSettingsModal", Dialog: KelvraSettingsModal },
  { flag: "toolboxLayoutModal", Dialog: ToolboxLayoutModalContainer },
  { flag: "spriteLayerModal", Dialog: ConnectedSpriteLayerModal },
  { flag: "usernameModal", Dialog: UsernameModalContainer },
  { flag: "unknownPlatformModal", Dialog: UnknownPlatformModalContainer },
  { flag: "invalidProjectModal", Dialog: InvalidProjectModal },
];

/** What is there in every arrangement, whether it shows or only works in the background. */
export function Dialogs() {
  const modals = useEditorState((state) => state.zorbelGui.modals);
  return (
    <>
      <RestorePointManager />
      {dialogs.map(({ flag, Dialog }) => modals[flag] && <Dialog key={flag} />)}
    </>
  );
}
