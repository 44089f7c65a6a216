/*
 * Holds the texts of the collaboration window as react-intl descriptors, which the window's
 * components format in the current language. Formatting looks up the `id` among the loaded
 * translations and falls back to `defaultMessage` if there is none. Each `id` is
 * "gui.collaboration." followed by the entry's key, so renaming a key means deciding about the
 * `id` too: a changed `id` no longer finds the translations stored under the old one.
 */
import type { MessageDescriptor } from "react-intl";

/**
 * A note for translators that the entries share through the shorthand property. It has no effect
 * on the text that users see.
 */
const description = "Collaboration window";

/**
 * Names in braces must match the `values` passed where the message is rendered: `username`,
 * `roomId`, `userCount` and `count`. Such entries need `FormattedMessage` with values, as the
 * window's `Text` helper passes none. In `status` the number appears once as it is and once to
 * choose the word: 1 gives "Connected - 1 user online" and 3 gives "Connected - 3 users online".
 * Translations have to keep the same placeholder names. `satisfies` checks the shape of each entry
 * but keeps the exact keys, so a misspelt `messages.something` fails to compile.
 */
export const messages = {
  title: { id: "gui.collaboration.title", defaultMessage: "Live Collaboration", description },
  noServer: {
    id: "gui.collaboration.noServer",
    defaultMessage: "No collaboration server is set up, so there is no way to find other people.",
    description,
  },
  currentUsername: {
    id: "gui.collaboration.currentUsername",
    defaultMessage: "You will be known as: {username}",
    description,
  },
  changeUsername: { id: "gui.collaboration.changeUsername", defaultMessage: "Change username", description },
  joinTitle: { id: "gui.collaboration.joinTitle", defaultMessage: "Join an Existing Room", description },
  roomId: { id: "gui.collaboration.roomId", defaultMessage: "Room ID", description },
  enterRoomId: { id: "gui.collaboration.enterRoomId", defaultMessage: "Enter room ID...", description },
  joinRoom: { id: "gui.collaboration.joinRoom", defaultMessage: "Join Room", description },
  createTitle: { id: "gui.collaboration.createTitle", defaultMessage: "Create a New Room", description },
  createDescription: {
    id: "gui.collaboration.createDescription",
    defaultMessage: "Generate a new room ID to start collaborating with others. Share the room URL to invite people.",
    description,
  },
  /** Where a room has no address to share. */
  createDescriptionById: {
    id: "gui.collaboration.createDescriptionById",
    defaultMessage: "Generate a new room ID to start collaborating with others. Share the room ID to invite people.",
    description,
  },
  createRoom: { id: "gui.collaboration.createRoom", defaultMessage: "Create New Room", description },
  connecting: { id: "gui.collaboration.connecting", defaultMessage: "Connecting to room...", description },
  cancel: { id: "gui.collaboration.cancel", defaultMessage: "Cancel", description },
  connectedRoom: { id: "gui.collaboration.connectedRoom", defaultMessage: "Room: {roomId}", description },
  status: {
    id: "gui.collaboration.status",
    defaultMessage: "Connected - {userCount} {userCount, plural, one {user} other {users}} online",
    description,
  },
  connectedUsers: { id: "gui.collaboration.connectedUsers", defaultMessage: "Connected Users", description },
  host: { id: "gui.collaboration.host", defaultMessage: "Host", description },
  you: { id: "gui.collaboration.you", defaultMessage: "You", description },
  kick: { id: "gui.collaboration.kick", defaultMessage: "Kick", description },
  pendingRequests: {
    id: "gui.collaboration.pendingRequests",
    defaultMessage: "Pending Join Requests ({count})",
    description,
  },
  approve: { id: "gui.collaboration.approve", defaultMessage: "Approve", description },
  deny: { id: "gui.collaboration.deny", defaultMessage: "Deny", description },
  roomPrivacySettings: { id: "gui.collaboration.roomPrivacySettings", defaultMessage: "Room Privacy", description },
  publicRoom: { id: "gui.collaboration.publicRoom", defaultMessage: "Public Room", description },
  publicRoomDesc: {
    id: "gui.collaboration.publicRoomDesc",
    defaultMessage: "Anyone can join this room without approval",
    description,
  },
  privateRoom: { id: "gui.collaboration.privateRoom", defaultMessage: "Private Room", description },
  privateRoomDesc: {
    id: "gui.collaboration.privateRoomDesc",
    defaultMessage: "Users must request approval to join this room",
    description,
  },
  makePublic: { id: "gui.collaboration.makePublic", defaultMessage: "Make Public", description },
  makePrivate: { id: "gui.collaboration.makePrivate", defaultMessage: "Make Private", description },
  copyRoomUrl: { id: "gui.collaboration.copyRoomUrl", defaultMessage: "Copy Room URL to Share", description },
  copyRoomId: { id: "gui.collaboration.copyRoomId", defaultMessage: "Copy Room ID to Share", description },
  copied: { id: "gui.collaboration.copied", defaultMessage: "Copied", description },
  leaveRoom: { id: "gui.collaboration.leaveRoom", defaultMessage: "Leave Room", description },
  waitingApproval: {
    id: "gui.collaboration.waitingApproval",
    defaultMessage: "Waiting for Host Approval",
    description,
  },
  pendingApprovalDescription: {
    id: "gui.collaboration.pendingApprovalDescription",
    defaultMessage: "Your request to join this private room has been sent to the host. Please wait for approval.",
    description,
  },
  cancelRequest: { id: "gui.collaboration.cancelRequest", defaultMessage: "Cancel Request", description },
} satisfies Record<string, MessageDescriptor>;
