/*
 * Keeps the state of working together: the connection, its room and members, the progress of
 * loading and who edits which sprite. Most fields are set directly by an action of their own. Two
 * rules tie fields together: connecting or opening the dialog clears the last error, and the end
 * of loading resets the progress. The editors of a sprite go through two helpers, which copy the
 * lists instead of changing them.
 */
import { action, slice } from "#widgets/slice.ts";
import type { Member, RoomPrivacy } from "../collaboration/messages.ts";

export interface SpriteEditor {
  userId: string;
  username: string;
  timestamp: number;
}
export interface CollaborationState {
  modalVisible: boolean;
  isConnected: boolean;
  roomId: string | null;
  roomPrivacy: RoomPrivacy;
  connectedUsers: Member[];
  connectionError: string | null;
  isCollabLoading: boolean;
  collabLoadingMessage: string | null;
  /**
   * Back to 0 whenever loading ends; starting to load leaves it alone.
   */
  hostLoadingProgress: number;
  /** Sprite id to the people who are editing that sprite. */
  spriteEditors: Record<string, SpriteEditor[]>;
}
const initialState: CollaborationState = {
  modalVisible: false,
  isConnected: false,
  roomId: null,
  roomPrivacy: "public",
  connectedUsers: [],
  connectionError: null,
  isCollabLoading: false,
  collabLoadingMessage: null,
  hostLoadingProgress: 0,
  spriteEditors: {},
};

const PREFIX = "zorbel-gui/collaboration/";

export const openCollaborationModal = action(`${PREFIX}OPEN_COLLABORATION_MODAL`);
export const closeCollaborationModal = action(`${PREFIX}CLOSE_COLLABORATION_MODAL`);
/**
 * Connecting clears the error. Disconnecting keeps it, and leaves room, members and sprite editors
 * as they were: those need actions of their own.
 */
export const setCollaborationConnected = action(`${PREFIX}SET_COLLABORATION_CONNECTED`, (connected: boolean) => ({
  connected,
}));
/**
 * Replaces the whole list; without users it becomes empty.
 */
export const setCollaborationUsers = action(
  `${PREFIX}SET_COLLABORATION_USERS`,
  (users?: Member[]): { users?: Member[] } => ({ users }),
);
export const setCollaborationError = action(`${PREFIX}SET_COLLABORATION_ERROR`, (error: string | null) => ({ error }));
export const setCollaborationRoomId = action(`${PREFIX}SET_COLLABORATION_ROOM_ID`, (roomId: string | null) => ({
  roomId,
}));
export const setCollaborationRoomPrivacy = action(
  `${PREFIX}SET_COLLABORATION_ROOM_PRIVACY`,
  (privacy: RoomPrivacy) => ({ privacy }),
);
/**
 * A call without a message also removes the one before.
 */
export const setCollaborationLoading = action(
  `${PREFIX}SET_COLLABORATION_LOADING`,
  (isLoading: boolean, message: string | null = null) => ({ isLoading, message }),
);
export const setHostLoadingProgress = action(`${PREFIX}SET_HOST_LOADING_PROGRESS`, (progress: number) => ({
  progress,
}));
/**
 * The editor's fields lie beside spriteId in the action; the reducer picks them out again, so that
 * nothing else gets into the state.
 */
export const setSpriteEditor = action(`${PREFIX}SET_SPRITE_EDITOR`, (spriteId: string, editor: SpriteEditor) => ({
  spriteId,
  ...editor,
}));
export const removeSpriteEditor = action(`${PREFIX}REMOVE_SPRITE_EDITOR`, (spriteId: string, userId: string) => ({
  spriteId,
  userId,
}));

/** The ids come from other members, who may call a sprite "constructor". */
const editorsOf = ({ spriteEditors }: CollaborationState, spriteId: string): SpriteEditor[] =>
  Object.hasOwn(spriteEditors, spriteId) ? spriteEditors[spriteId]! : [];

/**
 * Adds the editor, or replaces the entry with the same userId where it stands, so nobody is listed
 * twice for a sprite and the order holds.
 */
function withSpriteEditor(state: CollaborationState, spriteId: string, editor: SpriteEditor): CollaborationState {
  const editors = [...editorsOf(state, spriteId)];
  const known = editors.findIndex(({ userId }) => userId === editor.userId);
  // An index equal to the length appends: with two others known, a new one goes to index 2.
  editors[known === -1 ? editors.length : known] = editor;
  return { ...state, spriteEditors: { ...state.spriteEditors, [spriteId]: editors } };
}

/**
 * Removes one user from one sprite; asking for a sprite or user that is not listed removes nobody.
 */
function withoutSpriteEditor(state: CollaborationState, spriteId: string, userId: string): CollaborationState {
  // Copies all sprites but this one, which comes back below only if somebody is left.
  const { [spriteId]: _former, ...others } = state.spriteEditors;
  const left = editorsOf(state, spriteId).filter((editor) => editor.userId !== userId);
  // The last one to leave takes the key along, so no sprite is kept with an empty list.
  return { ...state, spriteEditors: left.length > 0 ? { ...others, [spriteId]: left } : others };
}

export const collaborationReducer = slice(initialState)
  .on(openCollaborationModal, (state) => ({ ...state, modalVisible: true, connectionError: null }))
  .on(closeCollaborationModal, (state) => ({ ...state, modalVisible: false }))
  .on(setCollaborationConnected, (state, { connected }) => ({
    ...state,
    isConnected: connected,
    connectionError: connected ? null : state.connectionError,
  }))
  .on(setCollaborationUsers, (state, { users }) => ({ ...state, connectedUsers: users ?? [] }))
  .on(setCollaborationError, (state, { error }) => ({ ...state, connectionError: error }))
  .on(setCollaborationRoomId, (state, { roomId }) => ({ ...state, roomId }))
  .on(setCollaborationRoomPrivacy, (state, { privacy }) => ({ ...state, roomPrivacy: privacy }))
  .on(setCollaborationLoading, (state, { isLoading, message }) => ({
    ...state,
    isCollabLoading: isLoading,
    collabLoadingMessage: message ?? null,
    hostLoadingProgress: isLoading ? state.hostLoadingProgress : 0,
  }))
  .on(setHostLoadingProgress, (state, { progress }) => ({ ...state, hostLoadingProgress: progress }))
  .on(setSpriteEditor, (state, { spriteId, userId, username, timestamp }) =>
    withSpriteEditor(state, spriteId, { userId, username, timestamp }),
  )
  .on(removeSpriteEditor, (state, { spriteId, userId }) => withoutSpriteEditor(state, spriteId, userId));
