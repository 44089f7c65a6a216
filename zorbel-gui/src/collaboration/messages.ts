// What the members of a room tell each other. Every message is one value on a connection, whole and in order.

/** One person in a room. */
export interface Member {
  /** The peer's id. A member that comes back after its connection was lost has another one. */
  id: string;
  username: string;
  isHost: boolean;
}

export type RoomPrivacy = "public" | "private";

/** Bytes go over the wire as they are; lists of numbers are read as well. */
export type Bytes = Uint8Array | number[];

/** Names a sprite or the stage. All members know a target by the same id; the name helps where an id is missing. */
export interface TargetName {
  targetId: string | null;
  targetName: string | null;
  isStage?: boolean;
}

// ---- scripts, comments and variables ----

/** One event of the code area, in its written form. */
export interface BlockEvent extends TargetName {
  event: WrittenEvent;
  /** What else belongs to the same act of the user, in order. */
  more?: WrittenEvent[];
}
export type WrittenEvent = Record<string, unknown> & { type: string };

// ---- sprites, costumes, sounds, order of the extensions ----

/** A costume or sound by its place. Others may just have moved it, so name and file say which one is meant. */
export interface ItemPlace {
  index: number;
  name?: string;
  md5?: string;
}

export interface CostumeFields {
  name: string;
  md5: string;
  dataFormat: string;
  rotationCenterX: number;
  rotationCenterY: number;
  bitmapResolution: number;
  assetId: string;
}
export interface SoundFields {
  name: string;
  md5: string;
  dataFormat: string;
  assetId: string;
  rate: number;
  sampleCount: number;
}
export interface Samples {
  numberOfChannels: number;
  sampleRate: number;
  length: number;
  channels: (Float32Array | number[])[];
}

/** The fields of each kind of asset event. */
export interface AssetEventKinds {
  "sprite-create": TargetName & {
    /** The sprite as the project file holds it. */
    jsonData: Record<string, unknown>;
    /** One file per costume and per sound, in their order. Null where the project has that file already. */
    costumesData: (Bytes | null)[];
    soundsData: (Bytes | null)[];
  };
  "sprite-delete": TargetName;
  "sprite-rename": TargetName & { newName: string };
  "sprite-reorder": { targetIndex: number; newIndex: number; targetId?: string };
  "extension-remove": { extensionId: string };
  "extension-reorder": { extensionId: string; newIndex: number };
  "costume-add": TargetName & { costume: CostumeFields; assetData: Bytes | null };
  "costume-delete": TargetName & ItemPlace;
  "costume-rename": TargetName & ItemPlace & { newName: string };
  "costume-reorder": TargetName & ItemPlace & { newIndex: number };
  "costume-duplicate": TargetName & ItemPlace & { newName?: string };
  "costume-update-svg": TargetName & {
    costumeIndex: number;
    /** The file that was drawn on, and its place: the same picture elsewhere has the same file. */
    md5?: string;
    look?: string;
    svg: string;
    rotationCenterX: number;
    rotationCenterY: number;
    costumeName?: string;
  };
  "costume-update-bitmap": TargetName & {
    costumeIndex: number;
    md5?: string;
    look?: string;
    /** A PNG image as a data URL. */
    bitmapData: string;
    rotationCenterX: number;
    rotationCenterY: number;
    bitmapResolution: number;
    costumeName?: string;
  };
  /** Read, but never sent. */
  "costume-update-during-edit": TargetName & {
    costumeIndex: number;
    isVector: boolean;
    svg?: string;
    bitmapData?: string;
    rotationCenterX: number;
    rotationCenterY: number;
  };
  "sound-add": TargetName & { sound: SoundFields; assetData: Bytes | null };
  "sound-delete": TargetName & ItemPlace;
  "sound-rename": TargetName & ItemPlace & { newName: string };
  "sound-reorder": TargetName & ItemPlace & { newIndex: number };
  "sound-duplicate": TargetName & ItemPlace & { newName?: string };
  "sound-update-buffer": TargetName & {
    soundIndex: number;
    md5?: string;
    soundName: string;
    /** The sound as the project keeps it. It holds the samples as well, so these are read but not sent beside it. */
    assetData?: Bytes | null;
    rate?: number;
    sampleCount?: number;
    audioData?: Samples;
  };
}
export type AssetKind = keyof AssetEventKinds;
export type AssetEvent = { [Kind in AssetKind]: { kind: Kind } & AssetEventKinds[Kind] }[AssetKind];

// ---- where the targets stand ----

export interface TargetState {
  targetId: string;
  x: number;
  y: number;
  direction: number;
  size: number;
  visible: boolean;
  /** A running script did it. Whoever runs scripts as well leaves it to these. */
  byScripts?: boolean;
}

/** What a target wears. */
interface WornCostume {
  targetId: string;
  currentCostume: number;
  /** Of the costume, should it have another place there. */
  name?: string;
  md5?: string;
  byScripts?: boolean;
}

/** Every change of the project that one member makes and all others carry out. */
export interface EditPayloads {
  "block-event": BlockEvent;
  "asset-event": AssetEvent;
  "targets-update": {
    updates: TargetState[];
    /** Ids of all sprites from back to front, when that order has changed. */
    layers?: string[];
    timestamp: number;
  };
  "sprite-info-changed": {
    targetName: string;
    targetId?: string;
    changedProps: Record<string, unknown>;
    timestamp: number;
  };
  "costume-change": WornCostume & { isStage: false };
  "stage-costume-change": WornCostume & { isStage: true };
  /** `isUpdate`: it takes the place of another version. */
  "extension-load": {
    extensionURL?: string;
    extensionId?: string;
    isBuiltin?: true;
    isUpdate?: true;
    timestamp: number;
  };
  /** What stands in a variable or list now; computed by scripts, or written by hand where a list `was` like that before. */
  "value-change": { targetId?: string; variableId: string; value: unknown; was?: unknown; byScripts?: true };
  /** Entries of a setting that belongs to the project, such as its fonts. Null stands for one that is gone. */
  "setting-change": { setting: string; entries: [name: string, value: unknown][] };
}
export type EditType = keyof EditPayloads;

/** What comes with every edit, whatever its type. */
export interface EditMark {
  /** Unlike that of any other edit. */
  eventId: string;
  /** The member who made it. The host's word holds, not the sender's. */
  eventOrigin: string;
  /** Which of the projects that the host has opened in this room it belongs to. Another room of that name has others. */
  project: string;
  /** Counts the edits that this member has made in that project, from 1. */
  number: number;
  /**
   * Written by the host: of every member's edits the last one that it had carried out before this one. It tells a client
   * which of its own edits come later in the host's order.
   */
  after?: Record<string, number>;
}
export type Edit<Type extends EditType = EditType> = {
  [T in Type]: { type: T; payload: EditPayloads[T] & EditMark };
}[Type];

// ---- the project as a whole, and whether all have the same ----

export interface StreamStart {
  totalSize: number;
  /** CRC-32, signed. */
  checksum: number;
  targetInfo: {
    id: string;
    name: string;
    isOriginal: boolean;
    visible: boolean;
    x: number;
    y: number;
    isStage: boolean;
    layerOrder: number;
    direction: number;
    size: number;
    currentCostume: number;
  }[];
  currentEditingTarget: string | null;
  /** In the order in which they were loaded. */
  loadedExtensions: string[];
  extensionURLs: Record<string, string>;
  stageWidth: number;
  stageHeight: number;
  syncTimestamp: number;
  /** Grows with every transfer, from 1. */
  syncSequence: number;
  format: "zb3";
  includeChunking: true;
  /** See `EditMark`. */
  project: string;
  /** Those of the asker's unconfirmed edits that the project holds already. */
  confirmed: string[];
  title?: string;
}
export interface StreamData {
  sequence: number;
  data: Bytes;
  syncTimestamp: number;
  syncSequence: number;
  isLastChunk: boolean;
}

/** Payloads of all types. What a receiver gets also has the `sender`. */
export interface Payloads extends EditPayloads {
  "user-join": Member;
  "user-leave": { id: string; username?: string };
  "users-list": { users: Member[] };
  "username-change": { id: string; username: string };
  "kick-user": { targetId: string };
  "join-request": { requester: { username: string } };
  "join-approved": { roomId: string; hostUsername: string };
  "join-denied": { reason?: string };
  "join-cancelled": { id: string; username: string };
  "room-privacy": { privacy: RoomPrivacy };

  "sync-request": {
    reason?: string;
    lastKnownSequence?: number;
    /** The one that this client has, after a lost connection; see `EditMark`. */
    project?: string;
    /** Ids of the edits that the host may have missed while the connection was lost. */
    unconfirmed?: string[];
  };
  /** The asker has the project and goes on with it. What it lacks comes part by part. */
  "project-kept": { project: string; confirmed: string[] };
  /** The copy for this client has just been taken: all edits that follow belong on top of it. */
  "project-copied": { timestamp: number };
  /** The host calls the project so from now on. */
  "project-title": { title: string };
  "project-stream-start": StreamStart;
  "project-stream-data": StreamData;
  "project-stream-end": { totalSent: number; checksum: number; syncTimestamp: number; syncSequence: number };
  "project-sync-start": StreamStart;
  "project-sync-chunk": StreamData;
  /** With `failed`, the client could not load the project; the host does not wait for it any longer. */
  "client-sync-complete": { timestamp: number; syncSequence: number; failed?: boolean };
  "session-ready": { timestamp: number };
  "host-loading-start": { timestamp: number };
  "host-loading-progress": { progress: number; finished: number; total: number };
  "host-loading-complete": { timestamp: number };

  /**
   * From the host: how parts of its project look (`edits/agreement.ts`), and the last edit of this client, by its number,
   * that it had carried out by then.
   */
  "state-digest": { project: string; received: number; parts: Record<string, number> };
  /**
   * From a client whose parts look different. Without parts it asks to be told again how they look; with `isBack` also those
   * that scripts are moving: it was away.
   */
  "state-request": { project: string; parts: string[]; isBack?: true };
  /** The host's parts as they are; null for one that is gone. */
  "state-repair": { project: string; received: number; parts: Record<string, unknown> };

  /** For the file of a costume, sound or font that is missing here, by its name in the project. */
  "file-request": { name: string };
  "file-data": { name: string; data: Bytes | null };

  "cursor-move": { x: number; y: number; targetName: string | null; isStage: boolean };
  /** From the host, where the pointers of all have moved to. They would make too many messages one by one. */
  "cursor-moves": { moves: (Payloads["cursor-move"] & { id: string })[] };
  "cursor-leave": Record<never, never>;
  "cursor-chat": { text: string | null };
  "target-switch": { targetId: string | null; userId: string; username: string; timestamp: number };
  "target-created": Record<never, never>;
  "target-deleted": { targetId: string; timestamp: number };
}
export type MessageType = keyof Payloads;

export interface CollaborationMessage<Type extends MessageType = MessageType> {
  type: Type;
  payload: Payloads[Type];
  /** Peer id of the member whom it comes from; of a message that the host passes on, its first sender. */
  sender: string;
  timestamp: number;
}

interface MessageRule {
  /** The only side that may send it; any member without this. */
  from?: "host" | "client";
  /** The host passes it on to the other members once it has been handled here. */
  isForwarded?: true;
  /** Changes the project, so it goes through the edit stream, which also passes it on. */
  isEdit?: true;
  /** Taken from a newcomer that is no member yet. */
  isFromNewcomers?: true;
}
const edit = { isEdit: true } as const;

/** Every type that is taken. All others are passed over. */
export const messageRules: Record<MessageType, MessageRule> = {
  "user-join": { isFromNewcomers: true },
  "user-leave": {},
  "users-list": { from: "host" },
  "username-change": {},
  "kick-user": { from: "host" },
  "join-request": { from: "client", isFromNewcomers: true },
  "join-approved": { from: "host" },
  "join-denied": { from: "host" },
  "join-cancelled": { from: "client", isFromNewcomers: true },
  "room-privacy": { from: "host" },

  "sync-request": { from: "client" },
  "project-kept": { from: "host" },
  "project-copied": { from: "host" },
  "project-title": { from: "host" },
  "project-stream-start": { from: "host" },
  "project-stream-data": { from: "host" },
  "project-stream-end": { from: "host" },
  "project-sync-start": { from: "host" },
  "project-sync-chunk": { from: "host" },
  "client-sync-complete": { from: "client" },
  "session-ready": { from: "host" },
  "host-loading-start": { from: "host" },
  "host-loading-progress": { from: "host" },
  "host-loading-complete": { from: "host" },
  "state-digest": { from: "host" },
  "state-request": { from: "client" },
  "state-repair": { from: "host" },
  "file-request": {},
  "file-data": {},

  "block-event": edit,
  "asset-event": edit,
  "targets-update": edit,
  "sprite-info-changed": edit,
  "costume-change": edit,
  "stage-costume-change": edit,
  "extension-load": edit,
  "value-change": edit,
  "setting-change": edit,

  "cursor-move": {},
  "cursor-moves": { from: "host" },
  "cursor-leave": { isForwarded: true },
  "cursor-chat": { isForwarded: true },
  "target-switch": { isForwarded: true },
  "target-created": {},
  "target-deleted": {},
};
