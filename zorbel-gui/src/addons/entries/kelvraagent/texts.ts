import type { MessageDescriptor } from "react-intl";
import { AddonHooks } from "../../../lib/addon-hooks.ts";
import { createTranslate } from "../../runtime/messages.ts";

/** A text in the editor's language, for dialogs that are no components. */
export function agentText({ id, defaultMessage }: MessageDescriptor, values: Record<string, string> = {}): string {
  const text = AddonHooks.appStateStore?.getState().locales.messages[id!] ?? String(defaultMessage);
  return text.replace(/\{(\w+)\}/g, (mark, name: string) => values[name] ?? mark);
}

/** A text of `messages/`, for everything that belongs to the agent's window. */
export const msg = createTranslate("kelvraagent");
