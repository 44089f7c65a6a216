/*
 * Describes the arranging commands for selected items as plain data, in three lists that a bar or
 * a menu can draw alike. An entry joins a title and an icon with a check for whether it applies
 * now and an action that gets the session. The actions change the items first and have the session
 * update its image afterwards, either through the restack wrapper or by a callback handed to the
 * grouping functions.
 */
import { defineMessages, type MessageDescriptor } from "react-intl";
import type { ImageSource } from "#widgets/icons/icon.ts";
import { editIcons } from "../../icons/edit-icons.ts";
import { groupSelection, shouldShowGroup, shouldShowUngroup, ungroupSelection } from "../../items/groups.ts";
import {
  bringForward,
  bringToFront,
  canBringForward,
  canSendBackward,
  sendBackward,
  sendToBack,
} from "../../items/stacking.ts";
import type { PaintSession } from "../../session/session.ts";

const messages = defineMessages({
  group: { id: "paint.paintEditor.group", defaultMessage: "Group", description: "Joins the selected shapes" },
  ungroup: { id: "paint.paintEditor.ungroup", defaultMessage: "Ungroup", description: "Parts a group into its shapes" },
  forward: {
    id: "paint.paintEditor.forward",
    defaultMessage: "Forward",
    description: "Moves the selected shapes over the next one above them",
  },
  backward: {
    id: "paint.paintEditor.backward",
    defaultMessage: "Backward",
    description: "Moves the selected shapes under the next one below them",
  },
  front: { id: "paint.paintEditor.front", defaultMessage: "Front", description: "Moves shapes over all others" },
  back: { id: "paint.paintEditor.back", defaultMessage: "Back", description: "Moves shapes under all others" },
});

/** What the bar does with the selected items of a drawing. */
export interface Command {
  title: MessageDescriptor;
  icon: ImageSource;
  /**
   * Takes no session, so the answer has to come from the drawing itself, and a caller must ask
   * again after the drawing or the selection changes.
   */
  isPossible(): boolean;
  run(session: PaintSession): void;
}

/**
 * Turns a bare stacking function into a command action. The image update has to follow the act, or
 * it would be made from the old order.
 */
const restack = (act: () => void) => (session: PaintSession) => {
  act();
  session.onUpdateImage();
};

export const groupingCommands: Command[] = [
  {
    title: messages.group,
    icon: editIcons.group,
    isPossible: shouldShowGroup,
    // Passes the update callback on instead of calling it here, which leaves it to the grouping
    // function when the image is updated.
    run: ({ clearSelectedItems, setSelectedItems, onUpdateImage }) =>
      groupSelection(clearSelectedItems, setSelectedItems, onUpdateImage),
  },
  {
    title: messages.ungroup,
    icon: editIcons.ungroup,
    isPossible: shouldShowUngroup,
    run: ({ clearSelectedItems, setSelectedItems, onUpdateImage }) =>
      ungroupSelection(clearSelectedItems, setSelectedItems, onUpdateImage),
  },
];

export const stepCommands: Command[] = [
  { title: messages.forward, icon: editIcons.forward, isPossible: canBringForward, run: restack(bringForward) },
  { title: messages.backward, icon: editIcons.backward, isPossible: canSendBackward, run: restack(sendBackward) },
];

/**
 * These share their checks with the single steps: where an item cannot go one step forward, it
 * cannot go to the front either.
 */
export const edgeCommands: Command[] = [
  { title: messages.front, icon: editIcons.front, isPossible: canBringForward, run: restack(bringToFront) },
  { title: messages.back, icon: editIcons.back, isPossible: canSendBackward, run: restack(sendToBack) },
];
