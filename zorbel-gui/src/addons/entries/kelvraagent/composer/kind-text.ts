import type { ChatAttachment } from "../chat/types.ts";
import { msg } from "../texts.ts";

const badges: Readonly<Record<string, string>> = {
  "workspace-ucf-range": "attachment.range",
  "workspace-ucf": "attachment.blocks",
};

/** What a chip calls the kind of its attachment. */
export const kindText = ({ kind }: ChatAttachment): string => msg(badges[kind] ?? "attachment.file");
