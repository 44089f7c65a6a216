import type { UcfBlockType } from "../ucf/types.ts";

/** Blocks without slots, of an extension that projects may name and that is not offered here. */
export const speechInput: Readonly<Record<string, { blockType: UcfBlockType; text: string }>> = {
  speech2text_listenAndWait: { blockType: "command", text: "listen and wait" },
  speech2text_getSpeech: { blockType: "reporter", text: "speech" },
};
