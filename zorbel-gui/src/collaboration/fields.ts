import { isRecord } from "#runtime/serialise/stored.ts";
import {
  type AssetEventKinds,
  type CollaborationMessage,
  type EditMark,
  type MessageType,
  messageRules,
  type Payloads,
  type StreamStart,
} from "./messages.ts";

/** Whether a value that came over the wire is what a feature can work with. */
export type Check = (value: unknown) => boolean;

/** More than any project has; whoever sends more means harm. */
const LONGEST_TEXT = 20_000_000;
const LONGEST_NAME = 1000;

export const isFlag: Check = (value) => typeof value === "boolean";
export const isText = (value: unknown): value is string => typeof value === "string" && value.length <= LONGEST_TEXT;
/** Of a sprite or setting. */
export const isName = (value: unknown): value is string =>
  isText(value) && value !== "" && value.length <= LONGEST_NAME;
/** Of a sprite, a block or anything else that the project keeps by its id. */
export const isId = (value: unknown): value is string => isName(value) && value !== "__proto__";
/** Of a costume, a sound or a variable, which may have none. */
export const isLabel = (value: unknown): value is string => value === "" || isName(value);
/** A place in a list, or how many of something there are. */
export const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;
/** Nothing in a project is larger, or further away. */
const MOST = 1e9;
export const isNumber = (value: unknown): value is number => typeof value === "number" && Math.abs(value) < MOST;
/** A file. It may be as long as a message. */
const isContent: Check = (value) => typeof value === "string";
const isBytes: Check = (value) => value instanceof Uint8Array || value instanceof ArrayBuffer || Array.isArray(value);

const listOf =
  (fits: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(fits);
const maybe =
  (fits: Check): Check =>
  (value) =>
    value === undefined || value === null || fits(value);

/** What a setting of the project consists of. */
export const isEntries = (value: unknown): value is [name: string, value: unknown][] =>
  Array.isArray(value) && value.every((entry) => Array.isArray(entry) && isText(entry[0]));

type Fields<Record> = { [Name in keyof Record]?: Check };

const editMark: Fields<EditMark> = {
  eventId: isId,
  eventOrigin: isText,
  project: isId,
  number: isCount,
  after: maybe(isRecord),
};
const target = { targetId: maybe(isId), targetName: maybe(isText) };
const item = { ...target, index: isCount, name: maybe(isText), md5: maybe(isText) };
const drawing = {
  ...target,
  costumeIndex: isCount,
  costumeName: maybe(isText),
  md5: maybe(isText),
  look: maybe(isText),
};
const worn = { targetId: isId, currentCostume: isCount, name: maybe(isText), md5: maybe(isText) };
const renaming = { ...item, newName: isName };
const move = { ...item, newIndex: isCount };

const assetFields: { [Kind in keyof AssetEventKinds]: Fields<AssetEventKinds[Kind]> } = {
  "sprite-create": { ...target, targetId: isId, jsonData: isRecord },
  "sprite-delete": target,
  "sprite-rename": { ...target, newName: isName },
  "sprite-reorder": { targetId: maybe(isId), targetIndex: isCount, newIndex: isCount },
  "extension-remove": { extensionId: isId },
  "extension-reorder": { extensionId: isId, newIndex: isCount },
  "costume-add": { ...target, costume: isRecord, assetData: maybe(isBytes) },
  "costume-delete": item,
  "costume-rename": renaming,
  "costume-reorder": move,
  "costume-duplicate": { ...item, newName: maybe(isText) },
  "costume-update-svg": { ...drawing, svg: isContent },
  "costume-update-bitmap": { ...drawing, bitmapData: isContent },
  "costume-update-during-edit": {
    ...target,
    costumeIndex: isCount,
    svg: maybe(isContent),
    bitmapData: maybe(isContent),
  },
  "sound-add": { ...target, sound: isRecord, assetData: maybe(isBytes) },
  "sound-delete": item,
  "sound-rename": renaming,
  "sound-reorder": move,
  "sound-duplicate": { ...item, newName: maybe(isText) },
  "sound-update-buffer": {
    ...target,
    soundIndex: isCount,
    soundName: maybe(isText),
    md5: maybe(isText),
    assetData: maybe(isBytes),
    audioData: maybe(isRecord),
  },
};

const start: Fields<StreamStart> = {
  totalSize: isCount,
  checksum: Number.isSafeInteger,
  syncSequence: isCount,
  project: isId,
  currentEditingTarget: maybe(isId),
  loadedExtensions: listOf(isText),
  extensionURLs: (urls) => isRecord(urls) && Object.values(urls).every(isText),
  stageWidth: isNumber,
  stageHeight: isNumber,
  confirmed: listOf(isText),
  title: maybe(isText),
};

const pointer: Fields<Payloads["cursor-move"]> = { x: Number.isFinite, y: Number.isFinite, targetName: maybe(isText) };

/** The name of a field that is not as it should be. */
const misfitIn = (record: object, fields: Record<string, Check>): string | undefined =>
  Object.keys(fields).find((name) => !fields[name]!((record as Record<string, unknown>)[name]));

/** What has to be in a message so that features can use it. Other fields are for their readers to judge. */
const messageFields: { [Type in MessageType]?: Fields<Payloads[Type]> } = {
  "block-event": { ...target, event: isRecord, more: maybe(listOf(isRecord)) },
  "targets-update": { updates: listOf(isRecord), layers: maybe(listOf(isId)) },
  "sprite-info-changed": { ...target, changedProps: isRecord },
  "costume-change": worn,
  "stage-costume-change": worn,
  "extension-load": { extensionId: maybe(isId), extensionURL: maybe(isText), isUpdate: maybe(isFlag) },
  "value-change": { targetId: maybe(isId), variableId: isId },
  "setting-change": { setting: isName, entries: isEntries },

  "sync-request": { project: maybe(isId), unconfirmed: maybe(listOf(isText)) },
  "project-kept": { project: isId, confirmed: listOf(isText) },
  "project-title": { title: isText },
  "project-stream-start": start,
  "project-sync-start": start,
  "host-loading-progress": { progress: Number.isFinite },
  "state-digest": { project: isId, received: isCount, parts: isRecord },
  "state-request": { project: isId, parts: listOf(isText), isBack: maybe(isFlag) },
  "state-repair": { project: isId, received: isCount, parts: isRecord },
  "file-request": { name: isText },
  "file-data": { name: isText, data: maybe(isBytes) },
  "cursor-move": pointer,
  "cursor-moves": { moves: listOf((value) => isRecord(value) && !misfitIn(value, { ...pointer, id: isId })) },
  "cursor-chat": { text: maybe(isText) },
  "target-switch": { targetId: maybe(isId), username: maybe(isText) },
};

/** Throws when a message lacks what its feature needs, or has something else in its place. Nobody is to get it then. */
export function checkFields({ type, payload }: CollaborationMessage): void {
  const check = (fields: Record<string, Check> = {}) => {
    const name = misfitIn(payload, fields);
    if (name !== undefined) throw new Error(`Its ${name} is not as it should be.`);
  };
  if (messageRules[type].isEdit) check(editMark);
  check(messageFields[type]);
  if (type !== "asset-event") return;
  const { kind } = payload as Payloads["asset-event"];
  if (!Object.hasOwn(assetFields, kind)) throw new Error("It tells of something that is not known here.");
  check(assetFields[kind]);
}
