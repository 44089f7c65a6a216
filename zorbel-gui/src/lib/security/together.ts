/*
 * Collects wishes while the lock is taken and settles them with one question. The first wish in an
 * empty list starts a round, later ones join it until the lock comes, and the round then takes
 * them all.
 */
import type { Asker } from "#runtime/extensions/security-manager.ts";
import { isHeard, type ModalLock, type SecurityPrompts } from "./prompts.ts";

interface Wish {
  text: string;
  asker?: Asker;
  answer: (isAllowed: boolean) => void;
}

/** Wishes of one kind that wait for their turn together make one question. `ask` gives those that the user allows. */
export function together(
  prompts: SecurityPrompts,
  ask: (lock: ModalLock, texts: readonly string[]) => Promise<readonly string[]>,
) {
  const waiting: Wish[] = [];

  async function askTogether(): Promise<void> {
    // Without an asker the lock is never refused, so it cannot be null.
    const lock = (await prompts.acquireModalLock())!;
    const wishes = waiting.splice(0);
    const heard = wishes.filter(({ asker }) => !asker || isHeard(asker));
    const texts = [...new Set(heard.map(({ text }) => text))];
    if (texts.length === 0) lock.releaseLock();
    const allowed = new Set(texts.length > 0 ? await ask(lock, texts) : []);
    // A refusal counts only when nothing was allowed, and once for each counter, however many
    // wishes share it.
    const refused = new Set(allowed.size > 0 ? [] : heard.flatMap(({ asker }) => asker?.refused ?? []));
    for (const each of refused) each.count++;
    for (const { answer, text } of wishes) answer(allowed.has(text));
  }

  return (text: string, asker?: Asker): Promise<boolean> =>
    new Promise((answer) => {
      if (waiting.push({ text, asker, answer }) === 1) void askTogether();
    });
}
