import { useState } from "react";
import type { ExtensionManager } from "#runtime/extensions/manager.ts";
import {
  CustomExtensionModal,
  type CustomExtensionType,
} from "../../components/extensions/custom-extension-modal/custom-extension-modal.tsx";
import { describeImportFailure } from "../../lib/libraries/extensions/failure-texts.ts";
import { scriptAddress } from "../../lib/libraries/extensions/import-extensions.ts";
import { guiLog } from "../../lib/log.ts";
import { readAsDataURL } from "../../lib/read-data-url.ts";
import {
  approveUnsandboxedURL,
  readPersistedUnsandboxed,
  withdrawUnsandboxedURL,
  writePersistedUnsandboxed,
} from "../../lib/security/unsandboxed.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { type CustomExtensionModalData, closeCustomExtensionModal } from "../../reducers/modals.ts";

/** What the user has entered. Each way keeps its own. */
interface Input {
  files: readonly File[] | null;
  text: string;
  type: CustomExtensionType;
  unsandboxed: boolean;
  url: string;
}

const readExtensionFileAsDataURL = (file: File): Promise<string> =>
  readAsDataURL(file).catch((error) => {
    throw new Error(`Could not read extension as data URL: ${error}`);
  });

function canLoad({ files, text, type, url }: Input): boolean {
  if (type === "file") return files !== null;
  if (type === "text") return text !== "";
  return URL.canParse(url) && ["https:", "http:", "data:"].includes(new URL(url).protocol);
}

function addressesOf({ files, text, type, url }: Input): Promise<string[]> | string[] {
  if (type === "file") return Promise.all((files ?? []).map(readExtensionFileAsDataURL));
  return [type === "text" ? scriptAddress(text) : url.trim()];
}

/** Loads one after another. After a failure the rest stays out. Tells whether all are in. */
async function loadExtensions(input: Input, manager: ExtensionManager): Promise<boolean> {
  const { type, unsandboxed } = input;
  try {
    const addresses = await addressesOf(input);
    if (type !== "url") {
      writePersistedUnsandboxed(unsandboxed);
      // The manager asks about each of them when it loads it.
      addresses.forEach(unsandboxed ? approveUnsandboxedURL : withdrawUnsandboxedURL);
    }
    for (const address of addresses) await manager.loadExtensionURL(address);
    return true;
  } catch (error) {
    guiLog.error("The extension could not be loaded:", error);
    alert(describeImportFailure(error));
    return false;
  }
}

/** What has not been loaded, or could not be: the next opening shows it again, and nobody writes his code twice. */
let unfinished: Input | null = null;

/** Add-ons may open the dialog, too, and name a way that there isn't. */
const readGiven = (given: CustomExtensionModalData | null): Pick<Input, "text" | "type"> => ({
  text: given?.initialText ?? "",
  type: given?.initialType === "file" || given?.initialType === "text" ? given.initialType : "url",
});

/** Loads extensions that no gallery has: from an address, from files, or from pasted text. */
export function CustomExtensionModalContainer() {
  const { dispatch } = useEditorStore();
  const { extensionManager } = useEditorState((state) => state.zorbelGui.vm);
  const given = useEditorState((state) => state.zorbelGui.modals.customExtensionModalData);
  const [shown, setShown] = useState(given);
  const [input, setInput] = useState<Input>(() => {
    if (unfinished && !given) return unfinished;
    return { files: null, ...readGiven(given), unsandboxed: readPersistedUnsandboxed(), url: "" };
  });
  if (given !== shown) {
    setShown(given);
    setInput({ ...input, ...readGiven(given) });
  }
  const change = (part: Partial<Input>) =>
    setInput((before) => {
      unfinished = { ...before, ...part };
      return unfinished;
    });

  const handleClose = () => dispatch(closeCustomExtensionModal());
  const handleLoadExtension = async () => {
    handleClose();
    if ((await loadExtensions(input, extensionManager)) && unfinished === input) unfinished = null;
  };
  return (
    <CustomExtensionModal
      {...input}
      canLoadExtension={canLoad(input)}
      onChangeFiles={(files) => change({ files })}
      onChangeText={(text) => change({ text })}
      onChangeType={(type) => change({ type })}
      onChangeURL={(url) => change({ url })}
      onChangeUnsandboxed={(unsandboxed) => change({ unsandboxed })}
      onClose={handleClose}
      onLoadExtension={() => void handleLoadExtension()}
    />
  );
}
