import { useLayoutEffect, useState, useSyncExternalStore } from "react";
import type { SecurityManager } from "#runtime/extensions/security-manager.ts";
import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";
import { securityManagerOperations, securityPrompts } from "../../lib/security/security-manager.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { DelayedPropsHOC } from "../delayed-props-hoc.tsx";

/** Milliseconds in which a prompt takes no answer: a click or key that was meant for something else must not be one. */
const FIRST_LOOK = 750;

const securityManagerModal = async () => {
  const { SecurityManagerModal } = await import(
    "../../components/extensions/security-manager-modal/security-manager-modal.tsx"
  );
  return DelayedPropsHOC(SecurityManagerModal, FIRST_LOOK, { enableButtons: true });
};

interface Props {
  /** Answers that the host gives itself. */
  securityManager?: Partial<SecurityManager>;
}

/** Puts the user between extensions and what they want to reach. */
export function SecurityManagerContainer({ securityManager }: Props) {
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const [operations] = useState(() => ({ ...securityManagerOperations, ...securityManager }));
  // A layout effect: no project may load before.
  useLayoutEffect(() => void Object.assign(vm.extensionManager.securityManager, operations), [operations, vm]);

  const prompt = useSyncExternalStore(securityPrompts.subscribe, securityPrompts.get);
  if (!prompt) return null;
  const { answer, data, number, type } = prompt;
  return (
    <LoadedDialog
      data={data}
      id="securitymanagermodal"
      key={number}
      load={securityManagerModal}
      type={type}
      onAllowed={() => answer(true)}
      onDenied={() => answer(false)}
      onRequestClose={() => answer(false)}
    />
  );
}
