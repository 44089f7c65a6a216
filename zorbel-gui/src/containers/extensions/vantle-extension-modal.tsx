import { useState } from "react";
import {
  selectedVersion,
  VantleExtensionModal,
} from "../../components/extensions/vantle-extension-modal/vantle-extension-modal.tsx";
import { inLanguage } from "../../lib/libraries/extensions/failure-texts.ts";
import { lookUpVantleExtension, type VantleExtensionMetadata } from "../../lib/libraries/extensions/vantle.ts";
import { guiLog } from "../../lib/log.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import {
  closeVantleExtensionModal,
  openExtensionImportMethodModal,
  setSelectedExtension,
  setSelectedExtensions,
} from "../../reducers/modals.ts";

interface State {
  error: string | null;
  extensionId: string;
  loading: boolean;
  metadata: VantleExtensionMetadata | null;
  selectedVersionIndex: number;
}

/** Hands a version of an extension on Vantle to the import dialog. */
export function VantleExtensionModalContainer() {
  const { dispatch } = useEditorStore();
  const [state, setState] = useState<State>({
    error: null,
    extensionId: "",
    loading: false,
    metadata: null,
    selectedVersionIndex: 0,
  });
  const change = (part: Partial<State>) => setState((before) => ({ ...before, ...part }));
  const id = state.extensionId.trim();

  const handleLookup = async () => {
    if (id === "") {
      change({ error: "Please enter an extension ID." });
      return;
    }
    change({ error: null, loading: true, metadata: null, selectedVersionIndex: 0 });
    try {
      const metadata = await lookUpVantleExtension(id, { request: "HTTP", extension: "extension" });
      change({ loading: false, metadata });
    } catch (error) {
      guiLog.error(`The extension ${id} was not found on Vantle:`, error);
      change({ error: (error as Error).message, loading: false });
    }
  };
  const handleConfirm = () => {
    const address = selectedVersion(state)?.assetUri;
    if (!address) {
      change({ error: "Please select a valid version." });
      return;
    }
    dispatch(setSelectedExtensions([]));
    dispatch(setSelectedExtension({ extensionId: state.metadata?.eid || id, extensionURL: address }));
    dispatch(closeVantleExtensionModal());
    dispatch(openExtensionImportMethodModal());
  };
  return (
    <VantleExtensionModal
      {...state}
      error={state.error && inLanguage(state.error)}
      onChangeExtensionId={(extensionId) => change({ error: null, extensionId })}
      onChangeVersion={(selectedVersionIndex) => change({ selectedVersionIndex })}
      onClose={() => dispatch(closeVantleExtensionModal())}
      onConfirm={handleConfirm}
      onLookup={() => void handleLookup()}
    />
  );
}
