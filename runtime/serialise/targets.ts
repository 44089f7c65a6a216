import { Blocks } from "../model/blocks.ts";
import { Comment } from "../model/comment.ts";
import type { RuntimeHost } from "../model/host.ts";
import type { Costume, Sound } from "../model/records.ts";
import { Sprite } from "../model/sprite.ts";
import type { Target } from "../model/target.ts";
import { BROADCAST, LIST, SCALAR, Variable } from "../model/variable.ts";
import { AssetType, toBytes } from "../storage/asset.ts";
import { clamp } from "../util/numbers.ts";
import { finishInTurns, pause } from "../util/steps.ts";
import { type AssetFinder, assetTypeOf, currentFileName, toAsset } from "./assets.ts";
import { readBlocks, writeBlocks } from "./blocks.ts";
import { PictureBounds } from "./bounds.ts";
import { loadCostume } from "./costumes.ts";
import { keepMembers, keptMembers } from "./kept.ts";
import type { OldAsset } from "./old/project.ts";
import { loadSound, type SoundsReady } from "./sounds.ts";
import type { More, StoredComment, StoredCostume, StoredSound, StoredTarget } from "./stored.ts";

/** What a file keeps of the stage alone, of sprites alone, and of both. */
export const stageFields = ["tempo", "videoTransparency", "videoState", "textToSpeechLanguage"] as const;
const spriteFields = ["visible", "x", "y", "size", "direction", "draggable", "rotationStyle"] as const;
const commonMembers =
  "id isStage name variables lists broadcasts blocks comments currentCostume costumes sounds volume layerOrder".split(
    " ",
  );
const targetMembers = new Set([...commonMembers, ...stageFields, ...spriteFields]);
const commentMembers = new Set(["blockId", "x", "y", "width", "height", "minimized", "text"]);

// Reading

export interface TargetSource {
  runtime: RuntimeHost;
  findAsset: AssetFinder;
  /** 2 for projects of the second generation. */
  version: number;
  soundsReady: SoundsReady;
  /** Called as each costume and sound has loaded, or failed to. */
  onAsset?: () => void;
}

const emptyDrawing = `<svg xmlns="http://www.w3.org/2000/svg" width="0" height="0" viewBox="0 0 0 0"></svg>`;

/** Makes a target with all its costumes and sounds. It joins no list, so the open project does not notice. */
export async function readTarget(stored: StoredTarget, source: TargetSource): Promise<Target> {
  const { runtime, onAsset } = source;
  await pause();
  const blocks = new Blocks(runtime);
  blocks._blocks = await finishInTurns(readBlocks(stored.blocks ?? {}));
  blocks._scripts = Object.values(blocks._blocks)
    .filter((block) => block.topLevel)
    .map(({ id }) => id);
  const sprite = new Sprite(blocks, runtime);
  sprite.name = stored.name;
  const target = sprite.createClone();
  if (stored.id) {
    target.id = stored.id;
    target.originalTargetId = stored.id;
  }
  target.isStage = stored.isStage === true;
  readVariables(target, stored);
  for (const [id, comment] of Object.entries(stored.comments ?? {})) target.comments[id] = readComment(id, comment);

  const counted = <T>(work: Promise<T>): Promise<T> => work.finally(onAsset);
  const costumes = Promise.all(stored.costumes.map((costume) => counted(readCostume(costume, source))));
  const sounds = Promise.all(stored.sounds.map((sound) => counted(readSound(sound, source, sprite))));
  sprite.costumes_ = await costumes;
  sprite.sounds = await sounds;
  if (sprite.costumes_.length === 0) sprite.costumes_ = [await emptyCostume(target.isStage, source)];

  const costume = Number(stored.currentCostume) || 0;
  target.currentCostume = Math.max(0, Math.min(Math.trunc(costume), sprite.costumes_.length - 1));
  const fields: readonly string[] = ["volume", ...(target.isStage ? stageFields : spriteFields)];
  for (const name of fields) {
    const value = stored[name];
    const initial = (target as unknown as More)[name];
    // A value of another kind, such as a text where a number belongs, leaves the start value.
    const fits = initial === null ? value === null || typeof value === "string" : typeof value === typeof initial;
    if (fits) Object.assign(target, { [name]: value });
  }
  // Louder ones hurt.
  target.volume = clamp(target.volume, 0, 100);
  target.applySoundSettings();
  keepMembers(target, stored, targetMembers);
  return target;
}

function readVariables(target: Target, stored: StoredTarget): void {
  const add = (variable: Variable) => {
    target.variables[variable.id] = variable;
  };
  for (const [id, [name, value, isCloud]] of Object.entries(stored.variables ?? {})) {
    const variable = new Variable(id, String(name), SCALAR, isCloud === true);
    variable.value = value;
    add(variable);
  }
  for (const [id, [name, items]] of Object.entries(stored.lists ?? {})) {
    const variable = new Variable(id, String(name), LIST);
    // The record may be loaded again, so its list must not grow with this one.
    variable.value = Array.isArray(items) ? [...items] : [];
    add(variable);
  }
  for (const [id, name] of Object.entries(stored.broadcasts ?? {})) add(new Variable(id, String(name), BROADCAST));
}

function readComment(id: string, stored: StoredComment): Comment {
  const { blockId, text, x, y, width, height, minimized } = stored;
  const size = (value: unknown) => (Number(value) > 0 ? Number(value) : 200);
  const place = (value: unknown) => (typeof value === "number" ? value : null);
  const comment = new Comment(
    id,
    blockId ?? null,
    text,
    place(x),
    place(y),
    size(width),
    size(height),
    minimized === true,
  );
  keepMembers(comment, stored, commentMembers);
  return comment;
}

const fileOf = ({ md5ext, assetId, dataFormat }: StoredCostume): string => md5ext || `${assetId}.${dataFormat}`;

/** The costume's file from the archive, or the one that the record brings along, and what it is called now. */
async function findPicture(stored: StoredCostume & OldAsset, { findAsset }: TargetSource) {
  const type = assetTypeOf(stored.dataFormat);
  const found = await findAsset(type, fileOf(stored), stored.fileName);
  // A record may bring a stand-in, and still names its own file.
  return {
    asset: found ?? toAsset(stored.asset, type, fileOf(stored)),
    md5ext: currentFileName(fileOf(stored), found),
  };
}

/** Throws when the pictures are too much for any machine, before the first is decoded. */
export async function checkPictures(targets: readonly StoredTarget[], source: TargetSource): Promise<void> {
  const bounds = new PictureBounds();
  const checked = new Set<Uint8Array>();
  const check = async (costume: StoredCostume) => {
    const data = (await findPicture(costume, source)).asset?.data;
    if (!data || checked.has(data)) return;
    checked.add(data);
    bounds.add(costume.name, data);
  };
  await Promise.all(targets.flatMap(({ costumes }) => costumes).map(check));
}

async function readCostume(stored: StoredCostume & OldAsset, source: TargetSource): Promise<Costume> {
  const { fileName, textLayerFile, ...record } = stored;
  const costume = { bitmapResolution: 1, ...record } as Costume;
  const { asset, md5ext } = await findPicture(stored, source);
  costume.asset = asset;
  // The text layer must be in the storage before the costume is put together.
  if (textLayerFile) await source.findAsset(AssetType.ImageBitmap, String(stored.textLayerMD5), textLayerFile);
  // Packages with compiled scripts hold costumes of old projects in a record of today.
  const version = fileName ? 2 : source.version;
  return loadCostume(md5ext, costume, source.runtime, version);
}

async function readSound(stored: StoredSound & OldAsset, source: TargetSource, sprite: Sprite): Promise<Sound> {
  const { fileName, ...record } = stored;
  const md5ext = stored.md5ext || `${stored.assetId}.${stored.dataFormat}`;
  const sound = { ...record, md5ext, soundId: "" } as Sound;
  const found = await source.findAsset(AssetType.Sound, md5ext, fileName);
  sound.asset = found ?? sound.asset;
  sound.md5ext = currentFileName(md5ext, found);
  return loadSound(sound, source.runtime, sprite.soundBank, source.soundsReady);
}

/** Every target wears something. */
async function emptyCostume(isStage: boolean, { runtime }: TargetSource): Promise<Costume> {
  const name = isStage ? "backdrop1" : "costume1";
  const asset = runtime.storage?.createAsset(AssetType.ImageVector, "svg", toBytes(emptyDrawing), null, true) ?? null;
  const costume = { name, asset, bitmapResolution: 1, rotationCenterX: 0, rotationCenterY: 0 } as Costume;
  return asset ? loadCostume(`${asset.assetId}.svg`, costume, runtime) : costume;
}

/** Frees what `readTarget` made, when the load fails after it. */
export function discardTarget(target: Target): void {
  for (const { skinId } of target.getCostumes()) {
    if (skinId !== null && skinId !== undefined) target.runtime.renderer?.removeSkin(skinId);
  }
  target.soundChannel?.dispose();
}

// Writing

/** Extensions may leave any value, and one that JSON cannot hold must not keep the project from being saved. */
export function isStorable(value: unknown): boolean {
  try {
    return JSON.stringify(value) !== undefined;
  } catch {
    return false;
  }
}

const toText = (value: unknown): string =>
  typeof value === "object" ? Object.prototype.toString.call(value) : String(value);

/** JSON has neither infinity nor NaN; blocks read their names as the same numbers. */
function storable(value: unknown): unknown {
  if (typeof value === "number") return Number.isFinite(value) ? value : String(value);
  return typeof value === "string" || typeof value === "boolean" || value == null || isStorable(value)
    ? value
    : toText(value);
}

/** What a record is at run time and no file holds. */
const costumeState = new Set(["asset", "md5", "skinId", "size", "textLayerMD5", "undrawn"]);
const soundState = new Set(["asset", "md5", "soundId"]);

function writeAsset(record: object, order: readonly string[], state: ReadonlySet<string>): More {
  const source = record as More;
  const stored: More = {};
  for (const name of order) if (source[name] !== undefined) stored[name] = source[name];
  for (const [name, value] of Object.entries(source)) {
    if (!(name in stored) && !state.has(name) && typeof value !== "function") stored[name] = value;
  }
  return stored;
}

const costumeOrder = "assetId name bitmapResolution md5ext dataFormat rotationCenterX rotationCenterY".split(" ");
const soundOrder = "assetId name dataFormat format rate sampleCount md5ext".split(" ");

export const writeCostume = (costume: Costume) => writeAsset(costume, costumeOrder, costumeState) as StoredCostume;
export const writeSound = (sound: Sound) => writeAsset(sound, soundOrder, soundState) as StoredSound;

/** One target as it stands in a project file. `keepsIds`: see `writeBlocks`. */
export function writeTarget(target: Target, layerOrder = target.getLayerOrder(), keepsIds = false): StoredTarget {
  const stored: StoredTarget = {
    id: target.id,
    isStage: target.isStage,
    name: target.getName(),
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: writeBlocks(target.blocks._blocks, keepsIds),
    comments: {},
    currentCostume: target.currentCostume,
    costumes: target.getCostumes().map(writeCostume),
    sounds: target.getSounds().map(writeSound),
    volume: target.volume,
    layerOrder,
  };
  for (const { id, name, type, value, isCloud } of Object.values(target.variables)) {
    if (type === BROADCAST) stored.broadcasts![id] = name;
    else if (type === LIST) stored.lists![id] = [name, Array.isArray(value) ? value.map(storable) : []];
    else stored.variables![id] = isCloud ? [name, storable(value), true] : [name, storable(value)];
  }
  for (const comment of Object.values(target.comments)) {
    const { id, blockId, x, y, width, height, minimized, text } = comment;
    stored.comments![id] = { blockId, x, y, width, height, minimized, text, ...keptMembers(comment) };
  }
  for (const name of target.isStage ? stageFields : spriteFields) stored[name] = target[name];
  return Object.assign(stored, keptMembers(target));
}
