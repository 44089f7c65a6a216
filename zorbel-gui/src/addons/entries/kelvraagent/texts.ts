export { formatDecimals, formatText as agentText, localeNow } from "../../../lib/format-text.ts";

import { createTranslate, readTables } from "../../runtime/messages.ts";

let tables: Awaited<ReturnType<typeof readTables>> | undefined;

/** From now on the texts below are in this language. Other add-ons keep that of the start. */
export async function speak(locale: string): Promise<void> {
  tables = await readTables(locale);
}

/** A text of `messages/`, for everything that belongs to the agent's window. */
export const msg = createTranslate("kelvraagent", { getTables: () => tables });
