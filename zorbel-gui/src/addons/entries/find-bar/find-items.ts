import { readCode } from "#block-kit/procedures/code.ts";
import type { Blocks } from "#runtime/model/blocks.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { Variable } from "#runtime/model/variable.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { BlockRef } from "../../shared/workspace-navigator.ts";
import { EMPTY, findBlockText } from "./block-text.ts";
import type { OwnWords } from "./own-words.ts";

/** Kinds of entries, by the category whose colours they have. */
const categories = {
  define: "more",
  event: "events",
  var: "data",
  list: "data-lists",
  control: "control",
  operator: "operators",
  sensing: "sensing",
  looks: "looks",
  motion: "motion",
  sound: "sounds",
  pen: "pen",
  stack: "control",
  costume: "looks",
  sound_: "sounds",
} as const;
type Kind = keyof typeof categories;

/** An entry of the list. */
export class FindItem {
  /** The other blocks of the same text. */
  clones: string[] | null = null;
  /** It stands for a variable or list, and so for all blocks that use it. */
  isVariable = false;
  /** Gives the block's English text, where the label is in another language. */
  readEnglish: (() => string) | null = null;
  #lower: string | undefined;
  #english: string | undefined;
  #bare: string | undefined;

  constructor(
    readonly cls: Kind,
    readonly procCode: string,
    /** Of the first block, the variable, the costume or the sound. */
    readonly labelID: string,
    readonly targetId: string,
    /** Position of a costume or sound in its sprite. */
    readonly y = 0,
  ) {}

  get lower(): string {
    return (this.#lower ??= this.procCode.toLowerCase());
  }

  get category(): string {
    return categories[this.cls];
  }

  /** A costume, backdrop or sound. */
  get isAsset(): boolean {
    return this.cls === "costume" || this.cls === "sound_";
  }

  /** Without the signs of slots. */
  get bare(): string {
    return (this.#bare ??= this.lower.replace(SIGNS, ""));
  }

  /** The same of the English text; empty where that is the label. */
  get english(): string {
    return (this.#english ??= this.readEnglish?.().toLowerCase().replace(SIGNS, "") ?? "");
  }

  matchesID(id: string): boolean {
    return id === this.labelID || !!this.clones?.includes(id);
  }
}

/** Empty slots and the signs around others. Whoever looks for "set score" leaves them out. */
const SIGNS = /\( \)(?: |$)|[[\]()<>"\u2068\u2069]/g;

/** Where in a text the letter stands that has this place without the signs. */
function placeWithSigns(text: string, place: number): number {
  let found = place;
  for (const { 0: sign, index } of text.matchAll(SIGNS)) {
    if (index > found) break;
    found += sign.length;
  }
  return found;
}

/** Looks for a text, which is in small letters. */
export class Search {
  private readonly bare: string;

  constructor(private readonly text: string) {
    this.bare = text.replace(SIGNS, "");
  }

  finds(item: FindItem): boolean {
    if (!this.text || item.lower.includes(this.text)) return true;
    return this.bare !== "" && (item.bare.includes(this.bare) || item.english.includes(this.bare));
  }

  /** The part of an entry that was found, as it is written there. */
  placeIn({ bare, lower }: FindItem): [start: number, end: number] {
    const { length } = this.text;
    const start = lower.indexOf(this.text);
    if (start >= 0) return [start, start + length];
    const first = this.bare ? bare.indexOf(this.bare) : -1;
    if (first < 0) return [0, 0];
    return [placeWithSigns(lower, first), placeWithSigns(lower, first + this.bare.length - 1) + 1];
  }
}

const originals = ({ runtime }: VirtualMachine): Target[] => runtime.targets.filter(({ isOriginal }) => isOriginal);
const labelOf = (target: Target, text: string, stage = "Stage") =>
  `[${target.isStage ? stage : target.getName()}] ${text}`;

const prefixes = ["control", "operator", "sensing", "looks", "motion", "sound", "pen"] as const;

/** Null for blocks that have no entry of their own: calls are found with their definition. */
function kindOf(opcode: string): Kind | null {
  if (opcode === "procedures_definition") return "define";
  if (!opcode || opcode.startsWith("procedures_")) return null;
  if (opcode.startsWith("event_") || opcode === "control_start_as_clone") return "event";
  if (opcode.startsWith("data_")) return opcode.includes("list") ? "list" : "var";
  return prefixes.find((prefix) => opcode.startsWith(`${prefix}_`)) ?? "stack";
}

const variableIdOf = ({ fields }: Readonly<BlockRecord>): string | null =>
  fields.VARIABLE?.id ?? fields.LIST?.id ?? null;

const codeOf = (definition: Readonly<BlockRecord>, { _blocks }: Blocks): string =>
  String(_blocks[definition.inputs.custom_block?.block ?? ""]?.mutation?.proccode ?? "");

/** Below a reporter that lies over it, a shadow is not to be seen. */
function isCovered({ id, parent, shadow }: Readonly<BlockRecord>, { _blocks }: Blocks): boolean {
  const holder = shadow && _blocks[parent ?? ""];
  return !!holder && Object.values(holder.inputs).some((input) => input.shadow === id && input.block !== id);
}

/** What is there for all sprites bears no sprite's name. */
function variableItem({ id, name, type }: Variable, user: Target): FindItem {
  const isShared = user.isStage || !(id in user.variables);
  const label = isShared ? name : labelOf(user, name);
  return Object.assign(new FindItem(type === "list" ? "list" : "var", label, id, user.id), { isVariable: true });
}

/**
 * One entry for each text of a sprite's blocks, for each custom block, and for each variable and list that blocks use.
 * The texts are English ones without `own`. With it, what is typed into a slot stands in the text of its block alone.
 */
export function getZorbelBlocks(vm: VirtualMachine, own: OwnWords | null = null): FindItem[] {
  const items: FindItem[] = [];
  const variables = new Set<string>();
  for (const target of originals(vm)) {
    const byText = new Map<string, FindItem>();
    for (const block of Object.values(target.blocks._blocks)) {
      const cls = kindOf(block.opcode);
      if (!cls || (own ? block.shadow : isCovered(block, target.blocks))) continue;
      const variableId = variableIdOf(block);
      const variable = variableId !== null && !variables.has(variableId) && target.lookupVariableById(variableId);
      if (variable) {
        variables.add(variable.id);
        items.push(variableItem(variable, target));
      }
      if (cls === "define") {
        const name = readCode(codeOf(block, target.blocks), EMPTY);
        items.push(new FindItem(cls, labelOf(target, name, own?.stage), block.id, target.id));
        continue;
      }
      // The variable's own entry leads to them.
      if (block.opcode === "data_variable" || block.opcode === "data_listcontents") continue;
      const text = own ? own.textOf(block, target) : findBlockText(block, target);
      const known = byText.get(text);
      if (known) {
        known.clones ??= [];
        known.clones.push(block.id);
        continue;
      }
      const item = new FindItem(cls, labelOf(target, text, own?.stage), block.id, target.id);
      if (own) item.readEnglish = () => labelOf(target, findBlockText(block, target));
      byText.set(text, item);
      items.push(item);
    }
  }
  return items;
}

const assets = (
  vm: VirtualMachine,
  cls: Kind,
  list: (target: Target) => readonly { assetId: string; name: string }[],
) =>
  originals(vm).flatMap((target) =>
    list(target).map(({ assetId, name }, i) => {
      const label = target.isStage ? name : labelOf(target, name);
      return new FindItem(cls, label, assetId, target.id, i);
    }),
  );
export const getZorbelCostumes = (vm: VirtualMachine) => assets(vm, "costume", (target) => target.getCostumes());
export const getZorbelSounds = (vm: VirtualMachine) => assets(vm, "sound_", (target) => target.getSounds());

const refsWhere = (vm: VirtualMachine, isMeant: (block: Readonly<BlockRecord>) => boolean): BlockRef[] =>
  originals(vm).flatMap((target) =>
    Object.values(target.blocks._blocks)
      .filter(isMeant)
      .map((block) => new BlockRef(target, block)),
  );

/** A definition, given by its block, and all calls. */
export function getCallsToProcedureById(vm: VirtualMachine, id: string): BlockRef[] {
  const target = originals(vm).find(({ blocks }) => blocks.getBlock(id)?.opcode === "procedures_definition");
  const code = target && codeOf(target.blocks.getBlock(id)!, target.blocks);
  if (!code) return [];
  const calls = refsWhere(vm, ({ mutation, opcode }) => opcode === "procedures_call" && mutation?.proccode === code);
  return [new BlockRef(target, { id }), ...calls];
}

/** The blocks that an entry stands for. */
export function placesOf(vm: VirtualMachine, { clones, cls, isVariable, labelID, targetId }: FindItem): BlockRef[] {
  if (cls === "define") return getCallsToProcedureById(vm, labelID);
  if (isVariable) return refsWhere(vm, (block) => variableIdOf(block) === labelID);
  return [labelID, ...(clones ?? [])].map((id) => new BlockRef({ id: targetId }, { id }));
}
