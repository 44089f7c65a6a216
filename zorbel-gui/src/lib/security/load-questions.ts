import type { ChangeEvent } from "react";
import { isDataAddress } from "#runtime/util/data-address.ts";
import type { ModalLock, SecurityPrompts } from "./prompts.ts";
import { approveUnsandboxedURL, writePersistedUnsandboxed } from "./unsandboxed.ts";

/** Asks about extensions that a project brings, and gives those that may be loaded. */
export const askToLoad =
  (prompts: SecurityPrompts) =>
  async ({ showModal }: ModalLock, urls: readonly string[]): Promise<readonly string[]> => {
    const unwanted = new Set<string>();
    const onChoose = (url: string, isWanted: boolean) => {
      if (isWanted) unwanted.delete(url);
      else unwanted.add(url);
      prompts.change({ unwanted: new Set(unwanted) });
    };
    // The user can see the code that stands in the project, and decide how it runs.
    const code = urls.filter(isDataAddress);
    let unsandboxed = false;
    const onChangeUnsandboxed = ({ target }: ChangeEvent<HTMLInputElement>) => {
      unsandboxed = target.checked;
      prompts.change({ unsandboxed });
    };
    const sandboxing = { unsandboxed, ...(code.length > 0 && { onChangeUnsandboxed }) };
    const isAllowed =
      urls.length === 1
        ? await showModal("LoadExtension", { url: urls[0]!, ...sandboxing })
        : await showModal("LoadExtensions", { urls, unwanted, onChoose, ...sandboxing });
    if (!isAllowed) return [];
    if (code.length > 0) writePersistedUnsandboxed(unsandboxed);
    const wanted = urls.filter((url) => !unwanted.has(url));
    if (unsandboxed) wanted.filter(isDataAddress).forEach(approveUnsandboxedURL);
    return wanted;
  };
