import { useState } from "react";
import { ExtensionImportMethodModal } from "../../components/extensions/extension-import-method-modal/extension-import-method-modal.tsx";
import { fixedText } from "../../lib/fixed-text.ts";
import { describeImportFailure } from "../../lib/libraries/extensions/failure-texts.ts";
import { type ImportMethod, importExtension } from "../../lib/libraries/extensions/import-extensions.ts";
import { guiLog } from "../../lib/log.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import {
  closeExtensionImportMethodModal,
  closeExtensionLibrary,
  type SelectedExtension,
  setSelectedExtension,
  setSelectedExtensions,
} from "../../reducers/modals.ts";

function queueOf(selected: SelectedExtension | null, batch: SelectedExtension[]): SelectedExtension[] {
  if (batch.length > 0) return batch;
  return selected?.extensionId && selected.extensionURL ? [{ kind: "extension-url", ...selected }] : [];
}

/** Imports the extensions that were chosen in the library. A run goes on when the dialog is closed. */
export function ExtensionImportMethodModalContainer() {
  const { dispatch, getState } = useEditorStore();
  const { extensionManager } = useEditorState((state) => state.zorbelGui.vm);
  const selectedExtension = useEditorState((state) => state.zorbelGui.modals.selectedExtension);
  const selectedExtensions = useEditorState((state) => state.zorbelGui.modals.selectedExtensions);
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [progressIndex, setProgressIndex] = useState(0);
  const queue = queueOf(selectedExtension, selectedExtensions);
  const batchMode = selectedExtensions.length > 0;

  const handleClose = () => dispatch(closeExtensionImportMethodModal());

  /** The user may have opened the next import meanwhile, which is not ours to end. */
  const isOurs = () => {
    const { modals } = getState().zorbelGui;
    return modals.selectedExtension === selectedExtension && modals.selectedExtensions === selectedExtensions;
  };
  const finish = () => {
    if (!isOurs()) return;
    dispatch(setSelectedExtension(null));
    dispatch(setSelectedExtensions([]));
    handleClose();
    if (batchMode) dispatch(closeExtensionLibrary());
  };

  const run = async (method: ImportMethod) => {
    if (queue.length === 0) return handleClose();
    setLoading(true);
    setError(null);
    let failed = 0;
    for (const [index, entry] of queue.entries()) {
      setProgressIndex(index + 1);
      try {
        await importExtension(entry, method, extensionManager);
      } catch (problem) {
        guiLog.error(`The extension ${entry.extensionId} could not be imported:`, problem);
        failed++;
        const message = describeImportFailure(problem);
        if (batchMode) continue;
        if (isOurs() && getState().zorbelGui.modals.extensionImportMethodModal) setError(message);
        else alert(message);
      }
    }
    setLoading(false);
    if (batchMode) {
      const done = queue.length - failed;
      alert(fixedText("成功导入 {done} 个扩展，失败导入 {failed} 个扩展", { done, failed }));
    }
    if (batchMode || failed === 0) finish();
  };

  return (
    <ExtensionImportMethodModal
      batchMode={batchMode}
      error={error}
      itemCount={queue.length}
      loading={loading}
      progressIndex={progressIndex}
      onClose={handleClose}
      onNormalImport={() => void run("normal")}
      onTextImport={() => void run("text")}
    />
  );
}
