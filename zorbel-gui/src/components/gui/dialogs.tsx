import type { ComponentType } from "react";
import { ToolboxLayoutModalContainer } from "../../containers/code/toolbox-layout-modal.tsx";
import { RestorePointManager } from "../../containers/project/restore-points/restore-point-manager.tsx";
import { useEditorState } from "../../lib/store-hooks.ts";
import type { ModalName } from "../../reducers/modals.ts";
import { InvalidProjectModal } from "../project/load-problem-modals/invalid-project-modal.tsx";
import { UnknownPlatformModalContainer } from "../project/load-problem-modals/unknown-platform-modal.tsx";
import { AdvancedSettingsModal, KelvraSettingsModal } from "../settings/settings-modal/settings-modal.tsx";
import { UsernameModalContainer } from "../settings/username-modal/username-modal.tsx";
import { ConnectedSpriteLayerModal } from "../sprites/sprite-layer-modal/sprite-layer-modal.tsx";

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
