/*
 * Converts the parsed JSON of a second-generation project or sprite into the stored form of today.
 * Names go into tables first, one for the stage and one for each sprite that falls back on it,
 * since scripts refer to variables and lists by name. Scripts, costumes, sounds and monitors are
 * converted next and may add names to these tables. Only then are the tables written into the
 * targets, so any new step that asks for an id belongs before that.
 */
import { catalogEntry } from "../../blocks/catalog.ts";
import {
  isRecord,
  type More,
  type StoredCostume,
  type StoredMonitor,
  type StoredProject,
  type StoredSound,
  type StoredTarget,
} from "../stored.ts";
import { oldCommands } from "./commands.ts";
import { NameTable } from "./names.ts";
import { ScriptConverter } from "./scripts.ts";

/** Assets stand in old archives under numbers; the reader finds them by this member and drops it. */
export type OldAsset = { fileName?: string; textLayerFile?: string };

/**
 * Anything that is no array gives an empty list, and members that are no records are dropped, so
 * damaged entries cost only themselves.
 */
const records = (list: unknown): More[] => (Array.isArray(list) ? list.filter(isRecord) : []);

/**
 * "abc.PNG" gives ["abc", "png"]. Without a dot the fallback is the format, and a missing name
 * gives an empty id.
 */
const splitName = (name: unknown, fallback: string): [id: string, format: string] => {
  const [id = "", format = fallback] = String(name ?? "").split(".");
  return [id, format.toLowerCase()];
};

function convertCostume(source: More): StoredCostume & OldAsset {
  const [assetId, dataFormat] = splitName(source.baseLayerMD5, "png");
  // Number(...) || 1 turns a missing, unreadable or zero resolution into 1; the centre falls back
  // to 0 in the same way.
  const costume: StoredCostume & OldAsset = {
    assetId,
    name: String(source.costumeName ?? ""),
    bitmapResolution: Number(source.bitmapResolution) || 1,
    md5ext: `${assetId}.${dataFormat}`,
    dataFormat,
    rotationCenterX: Number(source.rotationCenterX) || 0,
    rotationCenterY: Number(source.rotationCenterY) || 0,
    fileName: `${source.baseLayerID}.${dataFormat}`,
  };
  // Text drawn on a bitmap costume is a second picture, with a number of its own in the archive
  // and a format of its own.
  if (typeof source.textLayerMD5 === "string" && source.textLayerMD5 !== "") {
    costume.textLayerMD5 = source.textLayerMD5;
    costume.textLayerFile = `${source.textLayerID}.${splitName(source.textLayerMD5, "png")[1]}`;
  }
  return costume;
}

/**
 * The archive number comes from soundID and the ending from the hash name: soundID 3 with
 * "abc.wav" is looked for as 3.wav.
 */
function convertSound(source: More): StoredSound & OldAsset {
  const [assetId, dataFormat] = splitName(source.md5, "wav");
  return {
    assetId,
    name: String(source.soundName ?? ""),
    dataFormat,
    format: String(source.format ?? ""),
    rate: Number(source.rate) || 22050,
    sampleCount: Number(source.sampleCount) || 0,
    md5ext: `${assetId}.${dataFormat}`,
    fileName: `${source.soundID}.${dataFormat}`,
  };
}

/** Names of variables and lists, which scripts of all sprites may refer to. */
function readNames(source: More, stage: NameTable | null): NameTable {
  const names = new NameTable(stage);
  for (const { name, value, isPersistent } of records(source.variables)) {
    names.idOf("variables", String(name));
    Object.assign(names.variables.get(String(name))!, { value, isCloud: isPersistent === true });
  }
  // Contents that are no array leave the list empty, but its name and id exist all the same.
  for (const { listName, contents } of records(source.lists)) {
    names.idOf("lists", String(listName));
    names.lists.get(String(listName))!.items = Array.isArray(contents) ? contents : [];
  }
  return names;
}

/**
 * A style that is missing here becomes "all around".
 */
const rotationStyles: Readonly<Record<string, string>> = {
  normal: "all around",
  leftRight: "left-right",
  none: "don't rotate",
};

/** Positions stand in members whose names end alike but begin differently from writer to writer. */
const memberEndingIn = (source: More, ending: string): number =>
  Number(Object.entries(source).find(([name]) => name.endsWith(ending) && name !== ending)?.[1]) || 0;

function convertTarget(source: More, names: NameTable, isStage: boolean, layerOrder: number): StoredTarget {
  const scripts = new ScriptConverter(names, isStage);
  for (const script of Array.isArray(source.scripts) ? source.scripts : []) {
    if (Array.isArray(script)) scripts.addScript(script as [number, number, unknown]);
  }
  // Comments have to follow the scripts: they name blocks by place in an order that addScript
  // builds up. Added first, they would all come out free.
  for (const comment of Array.isArray(source.scriptComments) ? source.scriptComments : []) {
    if (Array.isArray(comment)) scripts.addComment(comment);
  }
  // Variables, lists and broadcasts stay empty until writeNames fills them from the name tables.
  const target: StoredTarget = {
    isStage,
    name: isStage ? "Stage" : String(source.objName ?? ""),
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: scripts.blocks,
    comments: scripts.comments,
    currentCostume: Number(source.currentCostumeIndex) || 0,
    costumes: records(source.costumes).map(convertCostume),
    sounds: records(source.sounds).map(convertSound),
    volume: 100,
    layerOrder,
  };
  if (isStage) {
    const info = isRecord(source.info) ? source.info : {};
    // Opacity from 0 to 1 becomes transparency from 100 to 0. A missing videoAlpha counts as 0.5
    // and gives 50.
    return Object.assign(target, {
      tempo: Number(source.tempoBPM) || 60,
      videoTransparency: 100 - 100 * (Number(source.videoAlpha ?? 0.5) || 0),
      videoState: info.videoOn ? "on" : "off",
      textToSpeechLanguage: null,
    });
  }
  // Size is in percent with two decimals: a scale of 0.33333 gives 3333 / 100 = 33.33. A missing
  // or zero scale counts as 1. Sprites are visible unless told otherwise, but draggable only when
  // told so.
  return Object.assign(target, {
    visible: source.visible !== false,
    x: memberEndingIn(source, "X"),
    y: memberEndingIn(source, "Y"),
    size: Math.round((Number(source.scale ?? 1) || 1) * 10_000) / 100,
    direction: Number(source.direction ?? 90),
    draggable: source.isDraggable === true,
    rotationStyle: rotationStyles[String(source.rotationStyle)] ?? "all around",
  });
}

/** Scripts may have made further variables, so these are written last. */
function writeNames(target: StoredTarget, names: NameTable): void {
  // A third member marks a cloud variable; others have just name and value.
  for (const [name, { id, value, isCloud }] of names.variables) {
    target.variables![id] = isCloud ? [name, value, true] : [name, value];
  }
  for (const [name, { id, items }] of names.lists) target.lists![id] = [name, items];
  // Sprites share the message table of their stage, so it is written there alone. A sprite
  // converted by itself has no stage and keeps its own messages.
  if (!names.stage) for (const { id, name } of names.messages.values()) target.broadcasts![id] = name;
}

/**
 * The index is the old mode. Both 0 and 1 are the plain display, and a mode outside the table
 * falls back to it too.
 */
const monitorModes = ["default", "default", "large", "slider"];

/**
 * Returns null for a command that has no current opcode, or one whose opcode cannot be shown as a
 * monitor; the caller leaves these out.
 */
function convertWatcher(source: More, owner: NameTable, isStage: boolean): StoredMonitor | null {
  const command = String(source.cmd);
  const param = String(source.param ?? "");
  const row = command === "getVar:" ? "data_variable f:VARIABLE" : oldCommands[command];
  if (!row) return null;
  // A row is an opcode followed by its slots, parted by spaces. Only the first slot matters to a
  // monitor.
  const [opcode, slot] = row.split(" ") as [string, string?];
  if (!catalogEntry(opcode)?.monitor) return null;
  // "f:NAME" is a field that takes the watcher's param, "f:NAME=value" one with a fixed value. A
  // row without such a slot leaves both undefined, and params stays empty.
  const [, field, fixed] = /^f:(\w+)(?:=(.+))?$/.exec(slot ?? "") ?? [];
  const isVariable = opcode === "data_variable";
  // "day of week" turns into "DAYOFWEEK" here, as menuValue does for the same field in scripts.
  const value = fixed ?? (field === "CURRENTMENU" ? param.replaceAll(" ", "").toUpperCase() : param);
  // For a variable, idOf looks in the owner's table, then in the stage's, and makes a name that
  // neither has. The monitor thus shares its id with the variable.
  return {
    id: isVariable ? owner.idOf("variables", param) : "",
    mode: monitorModes[Number(source.mode)] ?? "default",
    opcode,
    params: field ? { [field]: value } : {},
    spriteName: isStage ? null : String(source.target),
    value: 0,
    width: 0,
    height: 0,
    x: Number(source.x) || 0,
    y: Number(source.y) || 0,
    visible: source.visible !== false,
    sliderMin: Number(source.sliderMin ?? 0),
    sliderMax: Number(source.sliderMax ?? 100),
    isDiscrete: source.isDiscrete !== false,
  };
}

/**
 * Unlike a watcher, a list is shown only if visible is true; a missing member hides it.
 */
const listMonitor = (source: More, names: NameTable, spriteName: string | null): StoredMonitor => ({
  id: names.idOf("lists", String(source.listName)),
  mode: "list",
  opcode: "data_listcontents",
  params: { LIST: String(source.listName) },
  spriteName,
  value: [],
  width: Number(source.width) || 0,
  height: Number(source.height) || 0,
  x: Number(source.x) || 0,
  y: Number(source.y) || 0,
  visible: source.visible === true,
});

/** A second-generation project in the current form. */
export function convertOldProject(stage: More): StoredProject {
  // Sprites and watchers stand mixed in one list. A member objName marks a sprite, cmd a watcher.
  const children = records(stage.children);
  const sprites = children.filter((child) => "objName" in child);
  // The stage's table comes first because those of the sprites look names up in it.
  const stageNames = readNames(stage, null);
  const namesOf = new Map(sprites.map((sprite) => [sprite, readNames(sprite, stageNames)]));
  // The stage takes layer 0 and the sprites 1 and up. These are given out before the sort, which
  // therefore changes the order of the targets but not their layers.
  const stageTarget = convertTarget(stage, stageNames, true, 0);
  // Children stand in drawing order; the sprite pane has an order of its own.
  const spriteTargets = sprites
    .map((sprite, i) => ({ sprite, target: convertTarget(sprite, namesOf.get(sprite)!, false, i + 1) }))
    .sort((a, b) => Number(a.sprite.indexInLibrary ?? 0) - Number(b.sprite.indexInLibrary ?? 0));

  const monitors: StoredMonitor[] = [];
  for (const child of children) {
    if (!("cmd" in child)) continue;
    const sprite = sprites.find(({ objName }) => objName === child.target);
    // A target that matches no sprite counts as the stage: its names are looked up there and
    // spriteName becomes null.
    const monitor = convertWatcher(child, (sprite && namesOf.get(sprite)) ?? stageNames, !sprite);
    if (monitor) monitors.push(monitor);
  }
  for (const list of records(stage.lists)) monitors.push(listMonitor(list, stageNames, null));
  for (const sprite of sprites) {
    for (const list of records(sprite.lists)) {
      monitors.push(listMonitor(list, namesOf.get(sprite)!, String(sprite.objName)));
    }
  }
  // Monitors can add names as well as scripts, so this waits for both.
  writeNames(stageTarget, stageNames);
  for (const { sprite, target } of spriteTargets) writeNames(target, namesOf.get(sprite)!);
  return { targets: [stageTarget, ...spriteTargets.map(({ target }) => target)], monitors, meta: { semver: "3.0.0" } };
}

/** A second-generation sprite; the variables of its old stage that it used become its own. */
export function convertOldSprite(sprite: More): StoredTarget {
  // With no stage to fall back on, each name the scripts use and the sprite lacks is made in this
  // table, variables with the value 0 and lists empty.
  const names = readNames(sprite, null);
  const target = convertTarget(sprite, names, false, 1);
  writeNames(target, names);
  return target;
}
