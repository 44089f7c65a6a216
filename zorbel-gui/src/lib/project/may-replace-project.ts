import { defineMessages, type IntlShape, type MessageDescriptor } from "react-intl";
import { roomHooks } from "../editor-hooks/room.ts";
import { formatText } from "../format-text.ts";
import { sharedMessages } from "../shared-messages.ts";

const messages = defineMessages({
  leaveRoom: {
    id: "gui.collaboration.confirmLeave",
    defaultMessage: "Everybody in this room works on the host's project. Leave the room and open another project?",
    description: "Question before a guest opens a project of his own",
  },
});

/** Lets the user decide before another project takes the place of the open one. Asks only where something would be lost. */
export function mayReplaceProject(
  intl: IntlShape,
  losesWork: boolean,
  question: MessageDescriptor = sharedMessages.replaceProjectWarning,
): boolean {
  const isGuest = roomHooks.isGuest();
  // The work of a guest is safe with the host, who has to have it.
  const isSafe = !losesWork || (isGuest && !roomHooks.isAway());
  return (isSafe || confirm(intl.formatMessage(question))) && (!isGuest || mayLeaveRoom());
}

/** The room's project would take the place of any other that a guest opens, so he leaves the room first, or opens none. */
export function mayLeaveRoom(): boolean {
  const isAgreed = confirm(formatText(messages.leaveRoom));
  if (isAgreed) roomHooks.leave();
  return isAgreed;
}
