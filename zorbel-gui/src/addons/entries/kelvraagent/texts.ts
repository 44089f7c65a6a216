import type { MessageDescriptor } from "react-intl";
import { AddonHooks } from "../../../lib/addon-hooks.ts";
import { createTranslate, readTables } from "../../runtime/messages.ts";

/** A text in the editor's language, for dialogs that are no components. */
export function agentText({ id, defaultMessage }: MessageDescriptor, values: Record<string, string> = {}): string {
  const text = AddonHooks.appStateStore?.getState().locales.messages[id!] ?? String(defaultMessage);
  return text.replace(/\{(\w+)\}/g, (mark, name: string) => values[name] ?? mark);
}

let tables: Awaited<ReturnType<typeof readTables>> | undefined;

/** From now on the texts below are in this language. Other add-ons keep that of the start. */
export async function speak(locale: string): Promise<void> {
  tables = await readTables(locale);
}

/** A text of `messages/`, for everything that belongs to the agent's window. */
export const msg = createTranslate("kelvraagent", { getTables: () => tables });
