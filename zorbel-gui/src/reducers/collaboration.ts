import { slice } from "#widgets/slice.ts";

export interface SpriteEditor {
  userId: string;
  username: string;
  timestamp: number;
}
export interface CollaborationState {
  modalVisible: boolean;
  isConnected: boolean;
  roomId: string | null;
  roomPrivacy: string;
  connectedUsers: unknown[];
  connectionError: string | null;
  isCollabLoading: boolean;
  collabLoadingMessage: string | null;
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

function setSpriteEditor(state: CollaborationState, spriteId: string, editor: SpriteEditor): CollaborationState {
  const editors = [...(state.spriteEditors[spriteId] ?? [])];
  const known = editors.findIndex(({ userId }) => userId === editor.userId);
  editors[known === -1 ? editors.length : known] = editor;
  return { ...state, spriteEditors: { ...state.spriteEditors, [spriteId]: editors } };
}

function removeSpriteEditor(state: CollaborationState, spriteId: string, userId: string): CollaborationState {
  const { [spriteId]: editors = [], ...others } = state.spriteEditors;
  const left = editors.filter((editor) => editor.userId !== userId);
  return { ...state, spriteEditors: left.length > 0 ? { ...others, [spriteId]: left } : others };
}

export const collaborationReducer = slice<CollaborationState>(initialState, {
  [`${PREFIX}OPEN_COLLABORATION_MODAL`]: (state) => ({ ...state, modalVisible: true, connectionError: null }),
  [`${PREFIX}CLOSE_COLLABORATION_MODAL`]: (state) => ({ ...state, modalVisible: false }),
  [`${PREFIX}SET_COLLABORATION_CONNECTED`]: (state, { connected }) => ({
    ...state,
    isConnected: connected,
    connectionError: connected ? null : state.connectionError,
  }),
  [`${PREFIX}SET_COLLABORATION_USERS`]: (state, { users }) => ({ ...state, connectedUsers: users ?? [] }),
  [`${PREFIX}SET_COLLABORATION_ERROR`]: (state, { error }) => ({ ...state, connectionError: error }),
  [`${PREFIX}SET_COLLABORATION_ROOM_ID`]: (state, { roomId }) => ({ ...state, roomId }),
  [`${PREFIX}SET_COLLABORATION_ROOM_PRIVACY`]: (state, { privacy }) => ({ ...state, roomPrivacy: privacy }),
  [`${PREFIX}SET_COLLABORATION_LOADING`]: (state, { isLoading, message }) => ({
    ...state,
    isCollabLoading: isLoading,
    collabLoadingMessage: message ?? null,
    hostLoadingProgress: isLoading ? state.hostLoadingProgress : 0,
  }),
  [`${PREFIX}SET_HOST_LOADING_PROGRESS`]: (state, { progress }) => ({ ...state, hostLoadingProgress: progress }),
  // The collaboration service dispatches these two by type.
  [`${PREFIX}SET_SPRITE_EDITOR`]: (state, { spriteId, userId, username, timestamp }) =>
    setSpriteEditor(state, spriteId, { userId, username, timestamp }),
  [`${PREFIX}REMOVE_SPRITE_EDITOR`]: (state, { spriteId, userId }) => removeSpriteEditor(state, spriteId, userId),
});

export const openCollaborationModal = () => ({ type: `${PREFIX}OPEN_COLLABORATION_MODAL` });
export const closeCollaborationModal = () => ({ type: `${PREFIX}CLOSE_COLLABORATION_MODAL` });
export const setCollaborationConnected = (connected: boolean) => ({
  type: `${PREFIX}SET_COLLABORATION_CONNECTED`,
  connected,
});
export const setCollaborationUsers = (users?: unknown[]) => ({ type: `${PREFIX}SET_COLLABORATION_USERS`, users });
export const setCollaborationError = (error: string | null) => ({ type: `${PREFIX}SET_COLLABORATION_ERROR`, error });
export const setCollaborationRoomId = (roomId: string | null) => ({
  type: `${PREFIX}SET_COLLABORATION_ROOM_ID`,
  roomId,
});
export const setCollaborationRoomPrivacy = (privacy: string) => ({
  type: `${PREFIX}SET_COLLABORATION_ROOM_PRIVACY`,
  privacy,
});
export const setCollaborationLoading = (isLoading: boolean, message: string | null = null) => ({
  type: `${PREFIX}SET_COLLABORATION_LOADING`,
  isLoading,
  message,
});
export const setHostLoadingProgress = (progress: number) => ({ type: `${PREFIX}SET_HOST_LOADING_PROGRESS`, progress });
