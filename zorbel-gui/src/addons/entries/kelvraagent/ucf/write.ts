import { isMouth, menuShadowFor } from "#runtime/blocks/catalog.ts";
import { readList } from "#runtime/model/blocks.ts";
import type { BlockField, BlockInput, Mutation } from "#runtime/model/records.ts";
import { blockLookup, ucfTargets } from "./codec.ts";
import { commentLines, idMark } from "./comments.ts";
import { callName, isUcfHatOpcode } from "./names.ts";
import { writeProccode } from "./proccode.ts";
import type { UcfBlock } from "./types.ts";

export interface UcfWriteOptions {
  /** Adds what lies under reporters. */
  includeShadows?: boolean;
  /** Ends each statement with the id of its block. */
  includeBlockIds?: boolean;
  /** Adds the places of top blocks. */
  includePosition?: boolean;
  commentsByBlockId?: Record<string, string | { text: string }>;
}

const INDENTATION = "    ";

/** Fields hold texts, though old files have numbers among them. */
const json = (value: unknown): string =>
  JSON.stringify(typeof value === "object" && value ? value : String(value ?? ""));

/** A key of an argument object. Slots whose names begin like our own keys say that they are slots. */
function entry(key: string, value: string, isSlot = false): string {
  const name = isSlot && (key.startsWith("$") || key === "__proto__") ? `$input_${key}` : key;
  return `${/^[A-Za-z_$][A-Za-z0-9_$]*$/.test(name) ? name : json(name)}: ${value}`;
}

/** Bare only if the number is read back as the same text. */
function numberText(value: unknown): string {
  const text = String(value ?? "").trim();
  if (text === "") return "0";
  return /^-?\d+(\.\d+)?$/.test(text) && String(Number(text)) === text ? text : json(text);
}

/** A list if it can be read, else the text itself; nothing when it is empty. */
function listOrText(value: unknown): unknown {
  if (value === undefined || value === null || value === "" || value === "[]") return undefined;
  try {
    return JSON.parse(String(value));
  } catch {
    return String(value);
  }
}

const isTrue = (value: unknown): boolean => value === true || value === "true";

/** Attributes that other parts of a call's text carry, or that are made anew from it. */
const writtenElsewhere = new Set(["tagName", "children", "argumentids", "argumentnames", "argumentdefaults"]);
const flags = ["warp", "isreporter", "isglobal"];

function mutationEntry({ children, ...mutation }: Mutation): string {
  const shown: Record<string, unknown> = {};
  if (mutation.proccode !== undefined) shown.proccode = mutation.proccode;
  for (const name of ["argumentnames", "argumentdefaults"]) {
    const list = listOrText(mutation[name]);
    if (list !== undefined) shown[name] = list;
  }
  for (const name of flags) if (isTrue(mutation[name])) shown[name] = "true";
  for (const [name, value] of Object.entries(mutation)) {
    if (writtenElsewhere.has(name) || flags.includes(name) || name === "proccode") continue;
    if (value === undefined || value === null || (name === "targetid" && value === "null")) continue;
    shown[name] = value;
  }
  if (children?.length) shown.children = children;
  // Nobody sees these around the names of add-on blocks, so they would get lost on the way through a model.
  return `$mutation: ${JSON.stringify(shown).replaceAll("\u200b", "\\u200b")}`;
}

/** Writes block records as text. It says the same for the same blocks, whatever is on screen. */
class UcfWriter {
  private readonly blocks: Map<string, UcfBlock>;
  private readonly describe = blockLookup();
  /** A damaged file may lead in circles. */
  private readonly written = new Set<string>();

  constructor(
    private readonly records: readonly UcfBlock[],
    private readonly options: UcfWriteOptions,
  ) {
    this.blocks = new Map(records.map((block) => [block.id, block]));
  }

  text(): string {
    const scripts = this.records.filter((block) => block.topLevel).map((block) => this.stack(block.id, ""));
    return scripts.filter(Boolean).join("\n").trim();
  }

  private stack(id: string | null, indentation: string): string {
    let text = "";
    for (let next = id; next !== null; ) {
      const block = this.blocks.get(next);
      if (!block || this.written.has(next)) break;
      this.written.add(next);
      const definition = this.prototypeOf(block);
      const hasBody = definition !== undefined || isUcfHatOpcode(block.opcode);
      for (const line of this.commentOf(block)) text += `${indentation}${line}\n`;
      text += indentation;
      if (hasBody) {
        const body = `() => {\n${this.stack(block.next, indentation + INDENTATION)}${indentation}}`;
        text += definition ? this.definition(definition, body) : this.call(block, indentation, body);
      } else text += this.call(block, indentation);
      if (this.options.includeBlockIds) text += ` // blockId: ${idMark(block.id)}`;
      text += ";\n";
      next = hasBody ? null : block.next;
    }
    return text;
  }

  private commentOf(block: UcfBlock): string[] {
    const comment = this.options.commentsByBlockId?.[block.id];
    const text = block.commentText ?? (typeof comment === "object" ? comment.text : comment) ?? "";
    return text.trim() === "" ? [] : commentLines(text);
  }

  private prototypeOf(block: UcfBlock): UcfBlock | undefined {
    if (block.opcode !== "procedures_definition") return undefined;
    const prototype = this.blocks.get(block.inputs.custom_block?.block ?? "");
    return prototype?.opcode === "procedures_prototype" ? prototype : undefined;
  }

  private definition({ mutation }: UcfBlock, body: string): string {
    const names = readList(mutation?.argumentnames).map(String);
    const info = [
      isTrue(mutation?.warp) && "warp",
      isTrue(mutation?.isglobal) && "global",
      isTrue(mutation?.isreporter) && "reporter",
    ].filter(Boolean);
    const head: Record<string, unknown> = { proccode: writeProccode(String(mutation?.proccode ?? ""), names) };
    if (info.length) head.info = info;
    for (const [name, value] of Object.entries(mutation ?? {})) {
      if (writtenElsewhere.has(name) || flags.includes(name) || name === "proccode" || name === "type") continue;
      if (value !== undefined && value !== null && value !== "null") head[name] = value;
    }
    return `define(${JSON.stringify(head)}, ${body})`;
  }

  private call(block: UcfBlock, indentation: string, body?: string): string {
    const entries = this.entries(block, indentation);
    const parts = [...(entries.length ? [`{ ${entries.join(", ")} }`] : []), ...(body === undefined ? [] : [body])];
    return `${callName(block.opcode)}(${parts.join(", ")})`;
  }

  private entries(block: UcfBlock, indentation: string): string[] {
    const { fields, inputs, mutation, opcode } = block;
    const entries = Object.values(fields).map((field) => entry(`$field_${field.name}`, this.fieldValue(field)));
    if (mutation) entries.push(mutationEntry(mutation));
    if (this.options.includePosition && block.topLevel && (block.x !== undefined || block.y !== undefined)) {
      entries.push(`$xy: ${JSON.stringify({ x: block.x, y: block.y })}`);
    }
    const argumentIds = readList(mutation?.argumentids).map(String);
    const values: string[] = [];
    for (const input of Object.values(inputs)) {
      const inner = this.blocks.get(input.block ?? "");
      if (!inner) continue;
      const place = argumentIds.indexOf(input.name);
      if (place >= 0) values[place] = this.value(inner, indentation);
      else entries.push(...this.slot(opcode, input, inner, indentation));
    }
    if (values.length) entries.push(`$args: [${Array.from(values, (value) => value ?? "null").join(", ")}]`);
    return entries;
  }

  private slot(opcode: string, { name, block, shadow }: BlockInput, inner: UcfBlock, indentation: string): string[] {
    if (isMouth(opcode, name)) {
      const body = this.stack(inner.id, indentation + INDENTATION);
      return body ? [entry(name, `() => {\n${body}${indentation}}`, true)] : [];
    }
    const choice = this.menuChoice(opcode, name, inner);
    if (choice !== undefined) return [entry(name === "BROADCAST_INPUT" ? name : `$field_${name}`, choice)];
    // Old files may have plain values where only Boolean blocks fit.
    const takesValue = this.describe(opcode).inputs[name]?.type !== "boolean";
    const entries = [entry(name, takesValue ? this.value(inner, indentation) : this.call(inner, indentation), true)];
    const covered = this.options.includeShadows && shadow !== block ? this.blocks.get(shadow ?? "") : undefined;
    if (covered) entries.push(entry(`$shadow_${name}`, this.value(covered, indentation)));
    return entries;
  }

  /** What a menu block in its own slot holds; nothing for all other blocks. */
  private menuChoice(opcode: string, name: string, inner: UcfBlock): string | undefined {
    if (!/menu|options$/i.test(inner.opcode) || Object.keys(inner.inputs).length > 0) return undefined;
    const shadow = menuShadowFor(opcode, name) ?? this.describe(opcode).fields[name]?.shadow;
    const field = shadow?.opcode === inner.opcode ? inner.fields[shadow.field] : undefined;
    return field && Object.keys(inner.fields).length === 1 ? this.fieldValue(field) : undefined;
  }

  private value(block: UcfBlock, indentation: string): string {
    if (block.opcode === "math_number") return numberText(block.fields.NUM?.value);
    if (block.opcode === "text") return json(block.fields.TEXT?.value);
    if (this.written.has(block.id)) return "null";
    this.written.add(block.id);
    return this.call(block, indentation);
  }

  /** Data goes by its present name, and by its id too where two of a kind share the name. */
  private fieldValue(field: BlockField): string {
    const { id, value } = field;
    if (!id) return json(value);
    const type = field.variableType ?? (/^LIST/.test(field.name) ? "list" : field.name === "VARIABLE" ? "" : undefined);
    for (const target of ucfTargets()) {
      const variable = target.variables[id];
      if (!variable || (type !== undefined && variable.type !== type)) continue;
      // In a sprite that has one of its own, the name alone means that one and not the one for all sprites.
      const isShared = (target.isStage ? ucfTargets() : [target]).some(({ variables }) =>
        Object.values(variables).some(
          (other) => other.id !== id && other.name === variable.name && other.type === variable.type,
        ),
      );
      return isShared ? JSON.stringify({ value: variable.name, id }) : json(variable.name);
    }
    return json(value);
  }
}

export const blocksToUcf = (blocks: readonly UcfBlock[], options: UcfWriteOptions = {}): string =>
  new UcfWriter(blocks, options).text();
