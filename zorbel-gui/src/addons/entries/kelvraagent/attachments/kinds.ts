import type { ChatAttachment } from "../chat/types.ts";

/** Blocks of the project, which can be shown in the code area. */
export const isBlockAttachment = ({ kind }: ChatAttachment): boolean =>
  kind === "workspace-ucf" || kind === "workspace-ucf-range";
