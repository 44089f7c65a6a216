export interface MessageDescriptor {
  id: string;
  default?: string;
  description?: string;
}

export type Messages = Record<string, string>;

let currentLocale = "en";

/** The language in which texts are given at the moment. */
export const textLocale = (): string => currentLocale;
const catalogues = new Map<string, Messages>();

/** The texts of a language, by message id; they stay known when another language is set. */
export function setMessages(locale: string, messages: Messages): void {
  currentLocale = locale;
  catalogues.set(locale, messages);
}

/** Runs `act` while all messages are English. */
export function inEnglish<T>(act: () => T): T {
  const own = currentLocale;
  currentLocale = "en";
  try {
    return act();
  } finally {
    currentLocale = own;
  }
}

const isDescriptor = (value: unknown): value is MessageDescriptor =>
  typeof value === "object" &&
  value !== null &&
  typeof (value as MessageDescriptor).id === "string" &&
  "default" in value;

/** The text of a message record with `id` and `default`, its `{name}` marks filled in; all else comes back unchanged. */
export function maybeFormatMessage<T>(
  message: T,
  args: Record<string, unknown> = {},
  locale: string = currentLocale,
): T | string {
  if (!isDescriptor(message)) return message;
  const text = catalogues.get(locale)?.[message.id] ?? message.default ?? message.id;
  return text.replace(/\{\s*([\w.-]+)\s*\}/g, (mark, name: string) =>
    Object.hasOwn(args, name) ? String(args[name]) : mark,
  );
}
