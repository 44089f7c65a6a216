import type { ChangeEvent } from "react";
import type { Asker } from "#runtime/extensions/security-manager.ts";
import { isDataAddress } from "#runtime/util/data-address.ts";
import { isHeard, type SecurityPrompts } from "./prompts.ts";
import { approveUnsandboxedURL, writePersistedUnsandboxed } from "./unsandboxed.ts";

interface Wish {
  url: string;
  asker?: Asker;
  answer: (isAllowed: boolean) => void;
}

/** Asks about extensions that projects bring. Those that wait together for their turn make one question. */
export function loadQuestions(prompts: SecurityPrompts) {
  const waiting: Wish[] = [];

  async function askTogether(): Promise<void> {
    const lock = (await prompts.acquireModalLock())!;
    const all = waiting.splice(0);
    const wishes = all.filter(({ asker }) => !asker || isHeard(asker));
    const urls = [...new Set(wishes.map(({ url }) => url))];
    const unwanted = new Set<string>();
    /** Only of code that stands in the project: the user can see it, and decide how it runs. */
    let unsandboxed = false;
    const onChangeUnsandboxed = ({ target }: ChangeEvent<HTMLInputElement>) => {
      unsandboxed = target.checked;
      prompts.change({ unsandboxed });
    };
    const onChoose = (url: string, isWanted: boolean) => {
      if (isWanted) unwanted.delete(url);
      else unwanted.add(url);
      prompts.change({ unwanted: new Set(unwanted) });
    };
    const sandboxing = { unsandboxed, ...(urls.some(isDataAddress) && { onChangeUnsandboxed }) };
    let isAllowed = false;
    if (urls.length === 0) lock.releaseLock();
    else if (urls.length === 1) isAllowed = await lock.showModal("LoadExtension", { url: urls[0]!, ...sandboxing });
    else isAllowed = await lock.showModal("LoadExtensions", { urls, unwanted, onChoose, ...sandboxing });
    if (!isAllowed)
      for (const refused of new Set(wishes.map(({ asker }) => asker?.refused))) if (refused) refused.count++;
    if (isAllowed && sandboxing.onChangeUnsandboxed) {
      writePersistedUnsandboxed(unsandboxed);
      if (unsandboxed) for (const url of urls) if (isDataAddress(url) && !unwanted.has(url)) approveUnsandboxedURL(url);
    }
    for (const { answer, url } of all) answer(isAllowed && urls.includes(url) && !unwanted.has(url));
  }

  return (url: string, asker?: Asker): Promise<boolean> =>
    new Promise((answer) => {
      if (waiting.push({ url, asker, answer }) === 1) void askTogether();
    });
}
