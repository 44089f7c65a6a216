import { Blocks, copyBlocks } from "#runtime/model/blocks.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { Conflict } from "./conflicts.ts";
import { changeCalls, definitionsOf, freeCode, missingDefinitions } from "./custom-blocks.ts";
import { mergeThings } from "./things.ts";
import { latest, mapVersions, type Versions } from "./versions.ts";

type Block = Readonly<BlockRecord>;

interface Script {
  id: string;
  /** The first one first. */
  blocks: readonly Block[];
  /** The other side's version of a script that is there already. */
  isSecond?: boolean;
}

/** Between the two versions of a script that both sides changed, and between new ones that would lie on each other. */
const BESIDE = 400;
/** Scripts whose places are nearer than this hide each other. */
const NEAR = 100;

const scriptsOf = (blocks: Blocks): Script[] =>
  blocks.getScripts().map((id) => ({ id, blocks: blocks.collectBlocks(id).map((each) => blocks.getBlock(each)!) }));

/** What a script does. Its place and its comments are looked at by themselves. */
export const workOfScript = ({ blocks }: Script) => blocks.map(({ x, y, comment, ...block }) => block);
export const workOfScripts = (blocks: Blocks) => scriptsOf(blocks).map(workOfScript);

/** What the first block says, by which people know a script. */
function describeScript({ blocks }: Script): Pick<Conflict, "name" | "details"> {
  const [first] = blocks as [Block];
  const find = (id: string | null) => blocks.find((block) => block.id === id);
  const inside = Object.values(first.inputs).map((input) => find(input.block));
  const prototype = inside.find((block) => block?.opcode === "procedures_prototype");
  if (prototype) return { name: first.opcode, details: [String(prototype.mutation?.proccode)] };
  const valuesOf = (block?: Block) => Object.values(block?.fields ?? {}).map(({ value }) => String(value));
  return { name: first.opcode, details: [...valuesOf(first), ...inside.map((block) => valuesOf(block)[0] ?? "")] };
}

/** A script comes as a whole from the side that changed it. Gives the first blocks of those that are there twice as well. */
export function mergeScripts(
  versions: Versions<Blocks>,
  onConflict: (description: Pick<Conflict, "name" | "details">) => void,
): { blocks: Blocks; seconds: string[] } {
  const lists = mapVersions(versions, scriptsOf);
  let isTold = false;
  const tell = (script: Script) => {
    isTold = true;
    onConflict(describeScript(script));
  };
  const { things } = mergeThings(lists, ({ id }) => id, {
    workOf: workOfScript,
    onConflict: tell,
    join: (ours, theirs) => [ours, { ...theirs, isSecond: true }],
  });
  const merged = new Blocks();
  const seconds: string[] = [];
  for (const script of things) {
    const { x, y } = placeOf(script, versions);
    // Each side has moved the same blocks to another place, and they would be there twice without a word.
    if (!isTold && script.blocks.some(({ id }) => merged.getBlock(id))) tell(script);
    if (script.isSecond) seconds.push(addScript(merged, script, { x: x + BESIDE, y }));
    else if (isOverOurs(script.id, versions)) addScript(merged, script, { x: x + BESIDE, y });
    else addScript(merged, script, { x, y });
  }
  bringBackDefinitions(merged, versions);
  return { blocks: merged, seconds };
}

/** People begin their scripts at the same place. Whether this new one of theirs lies where one of ours has come to be. */
function isOverOurs(id: string, { base, ours, theirs }: Versions<Blocks>): boolean {
  if (!ours || base?.getBlock(id) || ours.getBlock(id)) return false;
  const { x: left = 0, y: top = 0 } = theirs!.getBlock(id)!;
  return ours.getScripts().some((each) => {
    const { x = 0, y = 0 } = ours.getBlock(each)!;
    const before = base?.getBlock(each);
    return (before?.x !== x || before.y !== y) && Math.abs(x - left) < NEAR && Math.abs(y - top) < NEAR;
  });
}

function placeOf({ id, blocks }: Script, versions: Versions<Blocks>) {
  const places = mapVersions(versions, ({ _blocks }) => {
    const block = _blocks[id];
    return block?.topLevel ? { x: block.x ?? 0, y: block.y ?? 0 } : null;
  });
  return latest(places) ?? { x: blocks[0]!.x ?? 0, y: blocks[0]!.y ?? 0 };
}

/** A block may be there already, when each side has moved it into another script. Gives the id of the first one. */
function addScript(merged: Blocks, { blocks, isSecond }: Script, place: { x: number; y: number }): string {
  const isKnown = blocks.some(({ id }) => merged.getBlock(id));
  const own = isKnown ? copyBlocks(blocks as BlockRecord[]) : blocks;
  const first = own[0]!.id;
  for (const { comment: _comment, ...block } of own) merged._blocks[block.id] = block as BlockRecord;
  merged.update(first, place);
  merged._scripts.push(first);
  if (isKnown || isSecond) tellDefinitionsApart(merged, own);
  return first;
}

/** The second version of a custom block is one of its own. */
function tellDefinitionsApart(merged: Blocks, added: readonly Block[]): void {
  const ids = new Set(added.map(({ id }) => id));
  const definitions = definitionsOf(merged);
  const copy = definitions.find(({ id }) => ids.has(id));
  const codes = definitions.flatMap(({ id, code }) => (ids.has(id) ? [] : [code]));
  if (!copy || !codes.includes(copy.code)) return;
  const mutation = { ...copy.mutation, proccode: freeCode(copy.code, codes) };
  merged.update(copy.prototype, { mutation });
  const inside = new Blocks();
  for (const id of ids) inside._blocks[id] = merged.getBlock(id)!;
  changeCalls(inside, new Map([[copy.code, mutation]]));
  Object.assign(merged._blocks, inside._blocks);
}

/** One side deleted a custom block that the other one has come to use. */
function bringBackDefinitions(merged: Blocks, { base, ours, theirs }: Versions<Blocks>): void {
  const sides = [ours, theirs].filter((blocks) => blocks !== undefined);
  const wereMissing = new Set(sides.flatMap((blocks) => [...missingDefinitions(blocks)]));
  for (const code of missingDefinitions(merged)) {
    if (wereMissing.has(code)) continue;
    for (const blocks of [...sides, base]) {
      const definition = blocks && definitionsOf(blocks).find((each) => each.code === code);
      if (!definition) continue;
      const script = scriptsOf(blocks).find(({ id }) => id === definition.id)!;
      addScript(merged, script, placeOf(script, { base: blocks }));
      // It may use others in turn.
      bringBackDefinitions(merged, { base, ours, theirs });
      return;
    }
  }
}
