import type { VirtualMachine } from "#runtime/vm.ts";
import type { ChatAttachment } from "../chat/types.ts";

export const labelWorkspaceAttachment = (attachment: ChatAttachment, _vm?: VirtualMachine | null): string =>
  attachment.name;
