/*
 * Finds faults in the JSON of a project or sprite, and either mends them or stops at the first, as
 * the caller chooses. The inspecting functions walk from the whole record down to its parts and
 * hand a fault to `onFault` together with a closure that mends it in place. Containers come before
 * their contents, because a mend may replace a container and the later steps read it again from
 * its owner. `fixJSON` and `mendParts` run each mend at once, `validateProject` throws instead to
 * learn whether there is a fault, and `fixZip` puts the main file of an archive through `fixJSON`.
 */
import { mainFileOf, openArchive } from "./archive.ts";
import { joinPieces, packArchive } from "./pack.ts";
import { isRecord, type More, type StoredProject, type StoredTarget } from "./stored.ts";

/** Told of a fault; calling `mend` puts it right. A caller that does not mend must stop by throwing. */
type OnFault = (message: string, mend: () => void) => void;

/**
 * Numbers pass as names, so a variable stored as `[12, 0]` is left as it is; a boolean passes only
 * as a value.
 */
const shortText = (value: unknown): boolean => typeof value === "string" || typeof value === "number";
const isScalar = (value: unknown): boolean => shortText(value) || typeof value === "boolean";

/** Makes sure that a member is a record; absent ones are fine. */
function inspectMap(owner: More, name: string, place: string, onFault: OnFault): More {
  // The empty record is not attached to the owner, so an absent member stays absent. Callers only
  // loop over it and change entries they found there, so no change gets lost.
  if (owner[name] === undefined) return {};
  if (!isRecord(owner[name])) {
    onFault(`${place}.${name} is no record`, () => {
      owner[name] = {};
    });
  }
  // Read anew, because mending puts a new record in the place of the old value.
  return owner[name] as More;
}

/**
 * An absent list counts as a fault only with `isNeeded`; otherwise the caller gets a detached
 * empty one and the owner stays as it is.
 */
function inspectList(owner: More, name: string, place: string, onFault: OnFault, isNeeded = false): unknown[] {
  if (owner[name] === undefined && !isNeeded) return [];
  if (!Array.isArray(owner[name])) {
    onFault(`${place}.${name} is no list`, () => {
      owner[name] = [];
    });
  }
  return owner[name] as unknown[];
}

const fileName = /^[0-9a-f]{32}\.[a-z0-9]+$/i;

/**
 * A well-formed `md5ext` is the source for the other two members: one of 32 hex digits and `.png`
 * gives those digits as `assetId` and `png` as `dataFormat`. Without it the id becomes empty and
 * the format falls back to `defaultFormat`.
 */
function inspectAsset(asset: More, place: string, defaultFormat: string, onFault: OnFault): void {
  if (typeof asset.name !== "string") {
    onFault(`${place} has no name`, () => {
      asset.name = shortText(asset.name) ? String(asset.name) : "";
    });
  }
  const md5ext = typeof asset.md5ext === "string" && fileName.test(asset.md5ext) ? asset.md5ext : null;
  if (typeof asset.assetId !== "string") {
    onFault(`${place} names no asset`, () => {
      asset.assetId = md5ext ? md5ext.split(".")[0] : "";
    });
  }
  if (typeof asset.dataFormat !== "string") {
    onFault(`${place} names no format`, () => {
      asset.dataFormat = md5ext ? md5ext.split(".")[1] : defaultFormat;
    });
  }
}

function inspectVariables(target: More, place: string, onFault: OnFault): void {
  const variables = inspectMap(target, "variables", place, onFault);
  for (const [id, variable] of Object.entries(variables)) {
    if (Array.isArray(variable) && shortText(variable[0]) && isScalar(variable[1])) continue;
    onFault(`${place}.variables.${id} is no variable`, () => {
      const [name, value] = Array.isArray(variable) ? variable : [];
      // Keeps as much of the value as a variable can hold: `["score", null]` becomes `["score",
      // 0]`, and `["score", {"a":1}]` keeps the object as its JSON text. An entry that is no array
      // at all ends as its own id with 0.
      const text = isScalar(value) ? value : value === null || value === undefined ? 0 : JSON.stringify(value);
      variables[id] = [shortText(name) ? name : id, text];
    });
  }
  const lists = inspectMap(target, "lists", place, onFault);
  for (const [id, list] of Object.entries(lists)) {
    if (Array.isArray(list) && shortText(list[0]) && Array.isArray(list[1]) && list[1].every(isScalar)) continue;
    onFault(`${place}.lists.${id} is no list`, () => {
      const [name, items] = Array.isArray(list) ? list : [];
      // Items are mended one by one, so the list keeps its length and the positions of its items;
      // null turns into an empty string.
      const texts = (Array.isArray(items) ? items : []).map((item) => (isScalar(item) ? item : String(item ?? "")));
      lists[id] = [shortText(name) ? name : id, texts];
    });
  }
  const broadcasts = inspectMap(target, "broadcasts", place, onFault);
  for (const [id, name] of Object.entries(broadcasts)) {
    if (typeof name === "string") continue;
    onFault(`${place}.broadcasts.${id} has no name`, () => {
      broadcasts[id] = shortText(name) ? String(name) : id;
    });
  }
}

function inspectBlocks(target: More, place: string, onFault: OnFault): void {
  const blocks = inspectMap(target, "blocks", place, onFault);
  for (const [id, block] of Object.entries(blocks)) {
    // A block is either an array that starts with a number or a record with an `opcode`. The `?.`
    // lets a null entry count as a fault instead of throwing here.
    const isBlock = Array.isArray(block) ? typeof block[0] === "number" : typeof (block as More)?.opcode === "string";
    if (!isBlock) {
      onFault(`${place}.blocks.${id} is no block`, () => {
        // The loop runs over a copy of the entries, so deleting does not disturb it. Links from
        // other blocks to this id are left as they are.
        delete blocks[id];
      });
    } else if (!Array.isArray(block)) {
      inspectMap(block as More, "inputs", `${place}.blocks.${id}`, onFault);
      inspectMap(block as More, "fields", `${place}.blocks.${id}`, onFault);
    }
  }
  const comments = inspectMap(target, "comments", place, onFault);
  for (const [id, comment] of Object.entries(comments)) {
    if (isRecord(comment) && typeof comment.text === "string") continue;
    onFault(`${place}.comments.${id} is no comment`, () => {
      delete comments[id];
    });
  }
}

function inspectTarget(target: More, place: string, onFault: OnFault): void {
  if (typeof target.name !== "string" || target.name === "") {
    onFault(`${place} has no name`, () => {
      // A number becomes its text, 7 giving "7"; an empty name or any other value becomes
      // "Sprite1".
      target.name = shortText(target.name) && target.name !== "" ? String(target.name) : "Sprite1";
    });
  }
  inspectVariables(target, place, onFault);
  inspectBlocks(target, place, onFault);
  for (const [name, format] of [
    ["costumes", "svg"],
    ["sounds", "wav"],
  ] as const) {
    const list = inspectList(target, name, place, onFault, true);
    if (!list.every(isRecord)) {
      onFault(`${place}.${name} holds something else`, () => {
        target[name] = list.filter(isRecord);
      });
    }
    // Taken from the target again, since `list` still holds the unfiltered entries after a mend.
    for (const [i, asset] of (target[name] as More[]).entries()) {
      inspectAsset(asset, `${place}.${name}[${i}]`, format, onFault);
    }
  }
}

function inspectTargetList(project: More, onFault: OnFault): void {
  const targets = inspectList(project, "targets", "project", onFault, true);
  if (targets.every(isRecord)) return;
  onFault("targets holds something else", () => {
    project.targets = targets.filter(isRecord);
  });
}

function inspectProject(project: More, onFault: OnFault): void {
  // Nothing can be made of a file without targets, so this has no mending.
  if (!Array.isArray(project.targets) || !project.targets.some(isRecord)) {
    throw new Error("there are no sprites in it");
  }
  inspectTargetList(project, onFault);
  // Must follow the filtering above, which may have replaced the array; from here on each entry is
  // a record.
  const targets = project.targets as More[];
  const stages = targets.filter(({ isStage }) => isStage === true);
  if (stages.length !== 1 || targets[0] !== stages[0]) {
    onFault("the stage is not the first target", () => {
      // The first target marked as stage wins, wherever it stands: sprite A, stage S, stage T
      // become S, A, T, with T turned into a sprite. If none is marked, an empty stage is put in
      // front and all targets stay as sprites.
      const stage = stages[0] ?? { isStage: true, name: "Stage", costumes: [], sounds: [] };
      const sprites = targets.filter((target) => target !== stage);
      for (const sprite of sprites) sprite.isStage = false;
      project.targets = [stage, ...sprites];
    });
  }
  inspectParts(project, onFault);
}

function inspectParts(project: More, onFault: OnFault): void {
  for (const [i, target] of (project.targets as More[]).entries()) inspectTarget(target, `targets[${i}]`, onFault);
  const monitors = inspectList(project, "monitors", "project", onFault);
  if (!monitors.every((monitor) => isRecord(monitor) && typeof monitor.opcode === "string")) {
    onFault("a monitor names no block", () => {
      project.monitors = monitors.filter((monitor) => isRecord(monitor) && typeof monitor.opcode === "string");
    });
  }
  const extensions = inspectList(project, "extensions", "project", onFault);
  if (!extensions.every((id) => typeof id === "string")) {
    onFault("extensions holds something else", () => {
      project.extensions = extensions.filter((id) => typeof id === "string");
    });
  }
  // Only the containers are checked here, not what they hold; the same goes for `customFonts`
  // below.
  for (const name of ["extensionURLs", "extensionStorage", "meta"]) inspectMap(project, name, "project", onFault);
  inspectList(project, "customFonts", "project", onFault);
}

const inspect = (isSprite: boolean, json: unknown, onFault: OnFault): void => {
  if (!isRecord(json)) throw new Error("it holds no record");
  if (isSprite) inspectTarget(json, "sprite", onFault);
  else inspectProject(json, onFault);
};

/** Reads JSON, also with control characters and with numbers that JSON does not know. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    // Control characters go first, whitespace ones becoming spaces, so that the last pattern can
    // match whole strings. It consumes strings unchanged, which keeps words inside them:
    // `{"a":NaN,"b":"NaN"}` becomes `{"a":0,"b":"NaN"}`.
    const mended = text
      .replace(/^\uFEFF/, "")
      // biome-ignore lint/suspicious/noControlCharactersInRegex: these make JSON unreadable
      .replace(/[\u0000-\u001F]/g, (letter) => (/\s/.test(letter) ? " " : ""))
      .replace(/"[^"\\]*(?:\\.[^"\\]*)*"|-?\b(?:NaN|Infinity|undefined)\b/g, (part) => (part[0] === '"' ? part : "0"));
    try {
      return JSON.parse(mended);
    } catch {
      // The first error is the one that speaks of the text as it was given.
      throw error;
    }
  }
}

interface RepairOptions {
  logCallback?: (message: string) => void;
}

/** Mends the project in place, all but which of its targets is the stage. */
export function mendParts(project: More): void {
  const mendAll: OnFault = (_message, mend) => mend();
  // Has to come first, as `inspectParts` loops over `targets` and expects records. Missing targets
  // become an empty list here, where `inspectProject` would throw.
  inspectTargetList(project, mendAll);
  inspectParts(project, mendAll);
}

/** The project or sprite with all known faults mended. Throws when it cannot be understood. */
export function fixJSON(data: unknown, { logCallback }: RepairOptions = {}): StoredProject | StoredTarget {
  // Parsed data is cloned, so the mends never reach the caller's object.
  const json = typeof data === "string" ? parseJson(data) : structuredClone(data);
  // Whatever record lacks `targets` is taken for a sprite, so a project without that member is
  // mended as one.
  const isSprite = isRecord(json) && !("targets" in json);
  inspect(isSprite, json, (message, mend) => {
    logCallback?.(message);
    mend();
  });
  return json as StoredProject | StoredTarget;
}

/** The archive with its project mended and its files packed anew. */
export async function fixZip(data: Uint8Array | ArrayBuffer, options: RepairOptions = {}): Promise<Uint8Array> {
  const archive = await openArchive(data instanceof Uint8Array ? data : new Uint8Array(data));
  const main = mainFileOf(archive);
  const text = main && (await archive.read(main));
  if (!text) throw new Error("Could not find project.json or sprite.json.");
  const json = JSON.stringify(fixJSON(new TextDecoder().decode(text), options));
  const files: [string, Uint8Array][] = [[main, new TextEncoder().encode(json)]];
  for (const name of archive.names) {
    // The main file is already in the list in its mended form. Another file that cannot be read is
    // left out, while a failure to read the main one rejects the whole call.
    const file = name === main ? null : await archive.read(name).catch(() => null);
    if (file) files.push([name, file]);
  }
  return joinPieces(await packArchive(files));
}

type Callback = (error: Error | null, result?: StoredProject | StoredTarget) => void;

/** Checks a project or a sprite; one with faults is repaired and checked again. */
export function validateProject(isSprite: boolean, json: unknown, callback: Callback): void {
  // Throwing from `onFault` ends the walk at the first fault before any mend has run, so the
  // candidate is not changed.
  const check = (candidate: unknown): Error | null => {
    try {
      inspect(isSprite, candidate, (message) => {
        throw new Error(message);
      });
      return null;
    } catch (error) {
      return new Error(`validationError: ${(error as Error).message}`);
    }
  };
  const firstError = check(json);
  if (!firstError) {
    callback(null, json as StoredProject);
    return;
  }
  let repaired: StoredProject | StoredTarget;
  try {
    repaired = fixJSON(json);
  } catch {
    callback(firstError);
    return;
  }
  // `fixJSON` chooses between sprite and project by itself, so its result may still not be the
  // kind that `isSprite` asks for. The caller then gets the first error, which describes its own
  // data.
  if (check(repaired)) callback(firstError);
  else callback(null, repaired);
}
