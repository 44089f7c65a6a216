import type { ChatMessage, ChatSession } from "../chat/types.ts";

/** Of what a tool has read and of what was attached, in chats that are made smaller. */
const LONGEST_TEXT = 400;

/** A message or chat never changes, so that in a long list only what is new has to be written. */
class Texts<Item extends object> {
  private readonly known = new WeakMap<Item, string>();

  constructor(private readonly write: (item: Item) => string) {}

  readonly of = (item: Item): string => {
    let text = this.known.get(item);
    if (text === undefined) this.known.set(item, (text = this.write(item)));
    return text;
  };
}

const messageTexts = new Texts((message: ChatMessage) => JSON.stringify(message));

function sessionText({ messages, ...rest }: ChatSession, textOf: (message: ChatMessage) => string): string {
  return `${JSON.stringify(rest).slice(0, -1)},"messages":[${messages.map(textOf).join()}]}`;
}

const wholeTexts = new Texts((session: ChatSession) => sessionText(session, messageTexts.of));

const shorten = (text: string): string => (text.length > LONGEST_TEXT ? `${text.slice(0, LONGEST_TEXT)}...` : text);

/** Whether a tool did its work is all that is shown of most results. */
function shortenResult(content: string): string {
  if (content.length <= LONGEST_TEXT) return content;
  const success = /^\{"success":(true|false)/.exec(content)?.[1];
  return success ? `{"success":${success}}` : shorten(content);
}

/** What was said stays; what tools have read and what was attached is cut, and pictures are left out. */
function lighten(message: ChatMessage): ChatMessage {
  const { attachments, content, role } = message;
  if (role === "tool") return { ...message, content: shortenResult(content) };
  if (!attachments?.length) return message;
  return {
    ...message,
    attachments: attachments.map(({ content: text, image: _image, preview, ...attachment }) => ({
      ...attachment,
      content: shorten(text),
      preview: preview && shorten(preview),
    })),
  };
}

const lightTexts = new Texts((session: ChatSession) =>
  sessionText(session, (message) => JSON.stringify(lighten(message))),
);

/**
 * The list as JSON of so many letters at most. When it is too long, older chats are made smaller; when that is not enough,
 * the oldest are left out.
 */
export function storedSessions(sessions: readonly ChatSession[], most: number): { text: string; isWhole: boolean } {
  const texts = sessions.map(wholeTexts.of);
  // A comma or bracket goes with each, and one with them all.
  let length = texts.reduce((sum, text) => sum + text.length + 1, 1);
  for (let i = texts.length - 1; i >= 0 && length > most; i--) {
    const light = lightTexts.of(sessions[i]!);
    length += light.length - texts[i]!.length;
    texts[i] = light;
  }
  while (length > most) length -= texts.pop()!.length + 1;
  return { text: `[${texts.join()}]`, isWhole: texts.length === sessions.length };
}
