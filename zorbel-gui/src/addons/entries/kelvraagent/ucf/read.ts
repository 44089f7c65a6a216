/*
 * Parses a text with acorn and turns its calls into one flat list of blocks that refer to each
 * other by id. Reading goes down the syntax tree: a statement becomes a call, the members of its
 * argument object become mouths, slots or fields, and calls inside these are read the same way.
 * The block list, the collected comments, the argument ids and the script count belong to one
 * reader and grow while it reads, so ucfToBlocks makes a new reader for each text. Validation
 * waits until the whole list is linked. Refusals are thrown as UcfError, with an offset where one
 * is at hand.
 */
import { type Comment, type Expression, type Options, parse, type Statement } from "acorn";
import { argumentKinds } from "#block-kit/procedures/code.ts";
import { type BlockShadow, projectOpcode, variableFieldTypes } from "#runtime/blocks/catalog.ts";
import { readList } from "#runtime/model/blocks.ts";
import type { Mutation } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { blockLookup, mapOperatorInputName } from "./codec.ts";
import { commentWords, isUcfMarkerComment } from "./comments.ts";
import { UcfError } from "./error.ts";
import { isUcfHatOpcode, opcodeOfCall, stableUcfId } from "./names.ts";
import { argumentDefaultForSlot, parseProccode, spacedProccode, unnamedProccode } from "./proccode.ts";
import {
  dottedCalleeName,
  evaluateUcfLiteral,
  isCall,
  type Members,
  membersOf,
  parameterName,
  type Value,
} from "./syntax.ts";
import type { BlockMetadata, UcfBlock } from "./types.ts";
import { _validateUcfBlocks, isShadowOnly } from "./validate.ts";
import { dataField, decodeBase64Url, emptyShadow, isTyped, longColour, menuShadow, menuSpelling } from "./values.ts";

/**
 * With no options given, comments are dropped, each top-level statement is a script of its own,
 * missing menus get a default, other slots left out stay empty, and the result is validated.
 */
export interface UcfReadOptions {
  /** Comments above a statement become those of its block. */
  includeComments?: boolean;
  /** All top-level statements form one stack. */
  linkTopLevelStatements?: boolean;
  /** The text is one script: what begins no script of its own goes on below the statement before it. */
  isOneScript?: boolean;
  /** Off only when it is exactly false. */
  validate?: boolean;
  /** Takes each menu that the text leaves out. For all others, its first choice is what was meant. */
  onMissingMenu?: (block: UcfBlock, message: string) => void;
  /** Values that the text leaves out are those that the block comes with, so that people can change them. */
  fillSlots?: boolean;
  /** Where a script goes that names no place. */
  place?: { x: number; y: number };
  /** Takes the offset in the text at which each block begins, by id. */
  offsets?: Map<string, number>;
  /** Whose script it is. */
  target?: Target;
  /** Argument ids that the custom blocks of the target have, by their code. */
  argumentIds?: ReadonlyMap<string, readonly string[]>;
}

/**
 * Takes the place of the general message in fillDefaultMenuFields when the missing menu is
 * COLOR_PARAM.
 */
const NO_PEN_PARAMETER =
  'pen.setPenColorParamTo/changePenColorParamBy must include the menu field. Use { $field_COLOR_PARAM: "color", VALUE: 50 } or "brightness"/"saturation"/"transparency".';

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

/**
 * Picks 20 times out of 64 characters with no look at ids already in use. Two reads of the same
 * text therefore give different block ids, unlike argument ids, which come from stableUcfId.
 */
export function randomBlockId(): string {
  let id = "";
  for (let i = 0; i < 20; i++) id += ALPHABET[Math.floor(Math.random() * ALPHABET.length)];
  return id;
}

/**
 * Mutation attributes are held as text: true becomes "true" and ["a"] becomes '["a"]'. A null
 * would become the text "null", so both loops that use this skip null and undefined first.
 */
const attribute = (value: unknown): string => (typeof value === "object" ? JSON.stringify(value) : String(value));

/** Reads a text as blocks. Each block stands before what is inside and below it. */
class UcfReader {
  /**
   * In order of creation. Blocks are pushed before they are complete and changed in place
   * afterwards, so an entry may still lack inputs or a next block while reading goes on.
   */
  readonly blocks: UcfBlock[] = [];
  private readonly describe: (opcode: string) => BlockMetadata;
  /**
   * Filled by acorn during parse, in the order of the text; leadingUcfComment relies on that order
   * to find the nearest one.
   */
  private readonly comments: Comment[] = [];
  /**
   * Keyed by proccode and shared by definitions and calls, so it does not matter which of them the
   * text has first.
   */
  private readonly argumentIds = new Map<string, string[]>();
  /**
   * The caller's own map when one is given, so it holds the positions even if validation throws.
   * Blocks that come from calls and definitions are entered; shadows made for plain values are
   * not.
   */
  private readonly offsets: Map<string, number>;
  private scripts = 0;

  constructor(
    private readonly text: string,
    private readonly options: UcfReadOptions,
  ) {
    this.offsets = options.offsets ?? new Map();
    this.describe = blockLookup(options.target);
  }

  read(): UcfBlock[] {
    // The onComment array must be the reader's own, since statements look into it later. A syntax
    // error leaves here as acorn's SyntaxError, not as a UcfError.
    const settings: Options = { ecmaVersion: 2020, onComment: this.comments };
    const { body } = parse(this.text, settings);
    let previous: UcfBlock | null = null;
    for (const statement of body) {
      const block = this.statement(statement as Statement, null);
      if (!block) continue;
      if (previous && this.continues(block, previous)) this.link(previous, block);
      else this.placeScript(block);
      // This is the top block of the statement, not its lowest one; link walks down from it.
      previous = block;
    }
    // Runs last because links, parents and positions are set only after a statement has been read.
    // Leaving the option undefined still validates.
    if (this.options.validate !== false) _validateUcfBlocks(this.blocks, this.describe, this.offsets);
    return this.blocks;
  }

  /** Whether a top-level statement belongs below the one before it. */
  private continues(block: UcfBlock, previous: UcfBlock): boolean {
    // Comes before the other tests, so even a hat or a block with a place of its own is linked.
    // With isOneScript alone, a given x or y starts a new script, and so does a hat or definition
    // on either side, since those hold their blocks in a callback.
    if (this.options.linkTopLevelStatements) return true;
    if (!this.options.isOneScript || block.x !== undefined || block.y !== undefined) return false;
    const holdsItsBlocks = ({ opcode }: UcfBlock) => isUcfHatOpcode(opcode) || opcode === "procedures_definition";
    return !holdsItsBlocks(previous) && !holdsItsBlocks(block) && this.describe(block.opcode).blockType !== "hat";
  }

  private link(above: UcfBlock, below: UcfBlock): void {
    // The block above may already have a chain, such as a hat with its callback. If hat H holds A
    // and B, linking C walks from H over A to B, then sets B.next to C and C.parent to B.
    let last = above;
    while (last.next !== null) last = this.blocks.find(({ id }) => id === last.next)!;
    last.next = below.id;
    below.parent = last.id;
  }

  /**
   * Fills in x and y separately, so a text that gives one of them keeps it. By default the first
   * three scripts land at y 50, 250 and 450. A script with a place of its own is counted too, so
   * the one after it still moves down.
   */
  private placeScript(block: UcfBlock): void {
    const { x, y } = this.options.place ?? { x: 50, y: 50 };
    block.topLevel = true;
    block.x ??= x;
    block.y ??= y + 200 * this.scripts;
    this.scripts++;
  }

  private add(opcode: string, parent: string | null, more: Partial<UcfBlock> = {}): UcfBlock {
    const block: UcfBlock = {
      id: randomBlockId(),
      opcode,
      inputs: {},
      fields: {},
      next: null,
      parent,
      topLevel: false,
      shadow: false,
      ...more,
    };
    this.blocks.push(block);
    return block;
  }

  /** The blocks of a mouth or a body; gives the first one's id. */
  private stack(node: Value, parent: string): string | null {
    // A missing or different body means an empty stack, not an error.
    if (node?.type !== "ArrowFunctionExpression") return null;
    // An arrow without braces holds a bare expression. It is wrapped as a statement with the same
    // start and end, so comments and error positions work as they do in a block.
    const body: Statement[] =
      node.body.type === "BlockStatement"
        ? node.body.body
        : [
            {
              type: "ExpressionStatement",
              expression: node.body,
              start: node.body.start,
              end: node.body.end,
            } as Statement,
          ];
    let first: string | null = null;
    let previous: UcfBlock | null = null;
    for (const statement of body) {
      // The parent passed here is provisional: link sets it again if the previous statement
      // brought a chain of its own.
      const block = this.statement(statement, previous?.id ?? parent);
      if (!block) continue;
      if (previous) this.link(previous, block);
      else first = block.id;
      previous = block;
    }
    return first;
  }

  private statement(statement: Statement, parent: string | null): UcfBlock | null {
    // A stray semicolon gives null, which both loops over statements skip without breaking the
    // chain.
    if (statement.type === "EmptyStatement") return null;
    if (statement.type !== "ExpressionStatement") {
      throw new UcfError(
        `unsupported_statement: ${statement.type}. Zorbel virtual JS only supports block calls; use data.setvariableto/data.variable instead of JS variables or control flow.`,
        statement.start,
      );
    }
    const { expression } = statement;
    if (!isCall(expression)) {
      throw new UcfError(
        `unsupported_expression: ${expression.type}. Each statement must be one Zorbel block call.`,
        statement.start,
      );
    }
    const block = this.call(expression, parent);
    const comment = this.options.includeComments ? this.leadingUcfComment(statement.start) : "";
    if (comment) block.commentText = comment;
    return block;
  }

  /** What is written right above a statement. */
  private leadingUcfComment(start: number): string {
    const lines: string[] = [];
    // Walks upwards from the statement, one comment at a time, until something other than blanks
    // or semicolons lies between. Marker comments are left out of the result but do not end the
    // walk. Lines are found from bottom to top, hence unshift.
    for (let end = start; ; ) {
      const comment = this.comments.findLast((candidate) => candidate.end <= end);
      if (!comment || !/^[\s;]*$/.test(this.text.slice(comment.end, end))) break;
      if (!isUcfMarkerComment(comment.value.trim())) lines.unshift(commentWords(comment.value));
      end = comment.start;
    }
    return lines.join("\n").trim();
  }

  private call(node: Expression, parent: string | null): UcfBlock {
    // A node that is no CallExpression is itself the name and has no arguments.
    const callee = node.type === "CallExpression" ? (node.callee as Expression) : node;
    const values = (node.type === "CallExpression" ? node.arguments : []) as Value[];
    const name = dottedCalleeName(callee);
    if (name === undefined) throw new UcfError("A block is called by its name, like looks.say(...).", node.start);
    // The argument object counts only in first place and the callback only in last place. So
    // f({...}, () => {...}), f({...}) and f(() => {...}) pass, while f(10) or a second object is
    // refused below.
    const head = values[0]?.type === "ObjectExpression" ? values[0] : undefined;
    const last = values.at(-1);
    const body = last?.type === "ArrowFunctionExpression" ? last : undefined;
    const members = head ? membersOf(head) : [];
    if (values.some((value) => value !== head && value !== body)) {
      throw new UcfError(`${name} takes its arguments in one object, like { NAME: value }.`, node.start);
    }
    let opcode = projectOpcode(opcodeOfCall(name));
    // That of old projects names the custom block in a slot. Any other is a call like all, which may stand in a slot too.
    if (opcode === "procedures_call_with_return" && !members.some(([key]) => key === "PROCEDURE"))
      opcode = "procedures_call";
    // Must come before a block is added, because definition makes its own block together with the
    // prototype.
    if (name === "define" || opcode === "procedures_definition") {
      return this.definition(members, body ?? null, parent, node.start);
    }
    const block = this.add(opcode, parent);
    this.offsets.set(block.id, node.start);
    const info = this.describe(opcode);
    // A hat may also have its callback as a member of the argument object, under whatever key. It
    // is taken out of the members here, or it would be read as a mouth instead of the blocks below
    // the hat.
    const bodyMember =
      isUcfHatOpcode(opcode) && !body
        ? members.find(([, value]) => value?.type === "ArrowFunctionExpression")
        : undefined;
    this.members(
      block,
      info,
      members.filter((member) => member !== bodyMember),
      node.start,
    );
    // Can only be tested after the members are read, since $mutation among them sets the proccode.
    if (opcode === "procedures_call" && !String(block.mutation?.proccode ?? "").trim()) {
      const example = 'procedures.call({ $mutation: { proccode: "jump %n" }, $args: [50] })';
      throw new UcfError(`${name} needs the proccode of a custom block, such as ${example}.`, node.start);
    }
    // Defaults come after the members, so they fill only what the text left open.
    this.fillDefaultMenuFields(block, info);
    if (this.options.fillSlots) this.fillSlots(block, info);
    const below = body ?? bodyMember?.[1];
    if (below) this.body(block, info, below, head !== undefined, node.start);
    return block;
  }

  /** A callback holds the blocks under a hat. Mouths are named in the argument object instead. */
  private body(block: UcfBlock, info: BlockMetadata, body: Value, hasHead: boolean, start: number): void {
    // A callback of an unknown block is treated like that of a hat, because there is no list of
    // mouths to check it against.
    if (isUcfHatOpcode(block.opcode) || !info.found || info.blockType === "hat") {
      block.next = this.stack(body, block.id);
      return;
    }
    const details = { opcode: block.opcode, blockId: block.id };
    const expectedSubstacks = info.substacks;
    // A mouth block needs its argument object even when that is empty: control.forever({}, () =>
    // {...}) passes this test, control.forever(() => {...}) does not.
    if (expectedSubstacks.length && !hasHead) {
      throw this.refusal({ error: "invalid_cblock_call_form", ...details, expectedSubstacks, blockInfo: info }, start);
    }
    // Beside its values, models write the body of a loop like that of a function.
    const mouth = expectedSubstacks.find((name) => !block.inputs[name]);
    // Reached when the block has no mouths, or when the argument object has filled each of them
    // already. Otherwise the callback goes into the first free one: if the first of two is given
    // by name, it becomes the second.
    if (!mouth) {
      const message =
        "This block is not an event hat or C-block. Put following statements after it instead of inside a callback.";
      throw this.refusal({ error: "invalid_callback_for_command", ...details, message, blockInfo: info }, start);
    }
    block.inputs[mouth] = { name: mouth, block: this.stack(body, block.id), shadow: null };
  }

  private refusal(report: Record<string, unknown>, position?: number): UcfError {
    // The report is the message itself, as JSON, so a receiver can parse the error code, the
    // opcode and the block info out of it.
    return new UcfError(JSON.stringify(report), position);
  }

  private members(block: UcfBlock, info: BlockMetadata, members: Members, start: number): void {
    // $shadow_ entries and $args are put aside until the loop is done. $args needs the proccode
    // from $mutation, and a shadow needs to know which reporter is in its slot. Thus the order of
    // keys in the text does not matter to them.
    const shadows = new Map<string, Value>();
    let values: Value = null;
    for (const [key, value] of members) {
      if (key === "$args") values = value;
      else if (key === "$mutation") block.mutation = this.mutation(block.opcode, evaluateUcfLiteral(value));
      else if (key === "$xy") {
        const { x, y } = (evaluateUcfLiteral(value) ?? {}) as { x?: unknown; y?: unknown };
        // Each coordinate counts only if it is a finite number; a text such as "10" is ignored,
        // and placeScript fills the gap.
        if (Number.isFinite(x)) block.x = x as number;
        if (Number.isFinite(y)) block.y = y as number;
      } else if (key.startsWith("$shadow_")) shadows.set(mapOperatorInputName(block.opcode, key.slice(8)), value);
      else if (key.startsWith("$field_"))
        this.field(block, info, mapOperatorInputName(block.opcode, key.slice(7)), value);
      else {
        // A key with $input_ is taken literally; other keys go through the operator name mapping
        // first.
        const name = key.startsWith("$input_") ? key.slice(7) : mapOperatorInputName(block.opcode, key);
        this.slot(block, info, name, value, start);
      }
    }
    // Without values too, a call has the slots of its definition.
    if (values || block.opcode === "procedures_call") this.arguments(block, values, start);
    for (const [name, value] of shadows) this.coverShadow(block, name, value);
  }

  private slot(block: UcfBlock, info: BlockMetadata, name: string, value: Value, start: number): void {
    if (value?.type === "ArrowFunctionExpression") {
      const details = { opcode: block.opcode, blockId: block.id, inputKey: name };
      // A block with mouths takes callbacks only under their names. A known block without mouths
      // that belongs to no extension takes one only under a key that begins with SUBSTACK. Unknown
      // blocks and those of extensions without listed mouths pass.
      if (info.substacks.length && !info.substacks.includes(name)) {
        const expectedSubstacks = info.substacks;
        throw this.refusal({ error: "invalid_substack_key", ...details, expectedSubstacks, blockInfo: info }, start);
      }
      if (!info.substacks.length && info.found && !info.extensionId && !name.startsWith("SUBSTACK")) {
        throw this.refusal({ error: "missing_substack_info", ...details, blockInfo: info }, start);
      }
      block.inputs[name] = { name, block: this.stack(value, block.id), shadow: null };
      return;
    }
    const field = info.fields[name];
    // A call given for a field falls through to the slot handling, where the menu becomes the
    // shadow under the reporter.
    if (field && !isCall(value)) {
      this.field(block, info, name, value);
      return;
    }
    const shadow = (field && menuShadow(field)) ?? info.inputs[name]?.shadow;
    const takesBoolean = info.inputs[name]?.type === "boolean";
    if (isCall(value))
      this.reporter(block, name, value as Expression, shadow ?? (takesBoolean ? null : emptyShadow("text")));
    else {
      const constant = evaluateUcfLiteral(value);
      // Lists and objects are refused, but null passes.
      if (constant === undefined || (typeof constant === "object" && constant !== null)) {
        throw new UcfError(
          `${name} of ${block.opcode} takes a number, a text or a block call.`,
          value ? (value as Expression).start : start,
        );
      }
      // Boolean slots have no shadow to hold a constant, so even true or false is refused; only a
      // block fits.
      if (takesBoolean) {
        const details = { opcode: block.opcode, blockId: block.id, inputKey: name, value: constant };
        throw this.refusal({ error: "invalid_boolean_literal", ...details, blockInfo: info }, start);
      }
      // Where the catalog names no shadow, the type of the constant decides: 10 goes into a
      // math_number, "10" into a text.
      this.fill(block, name, shadow ?? emptyShadow(typeof constant === "number" ? "math_number" : "text"), constant);
    }
  }

  /** Puts a shadow with a value into a slot. */
  private fill(block: UcfBlock, name: string, shadow: BlockShadow, value: unknown): UcfBlock {
    const made = this.shadow(block, shadow, value);
    // The same id twice means that the shadow itself fills the slot. Two different ids mean that a
    // reporter lies over it; coverShadow tells the cases apart by this.
    block.inputs[name] = { name, block: made.id, shadow: made.id };
    return made;
  }

  private shadow(block: UcfBlock, { opcode, field }: BlockShadow, value: unknown): UcfBlock {
    const made = this.add(opcode, block.id, { shadow: true });
    // Field values are held as text, so 10 becomes "10", and a missing value becomes an empty text
    // except in a colour picker.
    const text = opcode === "colour_picker" ? longColour(String(value)) : String(value ?? "");
    made.fields[field] = dataField(field, text, variableFieldTypes[field]);
    return made;
  }

  /** Puts a reporter into a slot, over the shadow that shows when it is taken out again: an empty one if people type there. */
  private reporter(block: UcfBlock, name: string, value: Expression, below: BlockShadow | null): void {
    const reporter = this.call(value, block.id);
    // A menu or plain value written as a call is the shadow of its slot and not a reporter, so no
    // second shadow goes under it.
    if (isShadowOnly(this.describe(reporter.opcode))) {
      reporter.shadow = true;
      block.inputs[name] = { name, block: reporter.id, shadow: reporter.id };
      return;
    }
    // Typed slots get an empty shadow, menus keep their own value. For Boolean slots below is null
    // and nothing lies underneath.
    const shadow = below ? this.shadow(block, below, isTyped(below) ? "" : below.value).id : null;
    block.inputs[name] = { name, block: reporter.id, shadow };
  }

  /** A `$shadow_` entry says what lies under the slot's reporter, or fills the slot alone. */
  private coverShadow(block: UcfBlock, name: string, value: Value): void {
    const old = block.inputs[name];
    // The shadow made earlier is removed from the list, or it would stay there with no slot
    // referring to it.
    if (old?.shadow)
      this.blocks.splice(
        this.blocks.findIndex(({ id }) => id === old.shadow),
        1,
      );
    const constant = evaluateUcfLiteral(value);
    const shadow = isCall(value)
      ? this.call(value as Expression, block.id)
      : this.shadow(block, emptyShadow(typeof constant === "number" ? "math_number" : "text"), constant);
    shadow.shadow = true;
    // If reporter R lay over shadow S, the slot now holds R over the new shadow N. If S filled the
    // slot alone, or the slot was empty, N stands as both block and shadow.
    block.inputs[name] = { name, block: old && old.block !== old.shadow ? old.block : shadow.id, shadow: shadow.id };
  }

  /** A chosen value: on the block itself, or in the menu block of a slot that takes reporters too. */
  private field(block: UcfBlock, info: BlockMetadata, name: string, node: Value): void {
    const meta = info.fields[name];
    if (isCall(node)) {
      // Only a field that lives in a menu block has a slot for a reporter; one on the block itself
      // has none.
      if (!meta?.shadow)
        throw new UcfError(`${name} of ${block.opcode} takes a chosen value, no block.`, (node as Expression).start);
      this.reporter(block, name, node as Expression, menuShadow(meta)!);
      return;
    }
    let value = evaluateUcfLiteral(node);
    let id: string | undefined;
    let type: string | undefined;
    if (value && typeof value === "object" && !Array.isArray(value)) {
      const given = value as { value?: unknown; id?: unknown; id_b64?: unknown; variableType?: unknown };
      // id_b64 wins over id when it can be decoded.
      id = decodeBase64Url(given.id_b64) ?? (given.id === undefined ? undefined : String(given.id));
      if (typeof given.variableType === "string") type = given.variableType;
      // With only an id given, that id is passed on as the text, so variableMeant can look it up
      // as a name or an id.
      if (given.value !== undefined) value = given.value;
      else if (id !== undefined) [value, id] = [id, undefined];
    }
    if (value === undefined || value === null)
      throw new UcfError(`${name} of ${block.opcode} has no value.`, (node as Expression | null)?.start);
    const given = typeof value === "object" ? JSON.stringify(value) : String(value);
    const text = menuSpelling(block.opcode, name, given, meta?.menuOptions ?? []);
    if (meta?.shadow) {
      const shadow = this.shadow(block, meta.shadow, text);
      if (id) shadow.fields[meta.shadow.field]!.id = id;
      block.inputs[name] = { name, block: shadow.id, shadow: shadow.id };
      return;
    }
    // An explicit variableType wins, then the kind of the field in the catalog. The field name
    // BROADCAST_OPTION decides only where both are silent.
    const known = { list: "list", broadcast: "broadcast_msg", variable: "" }[meta?.type ?? ""];
    type ??= known ?? (name === "BROADCAST_OPTION" ? "broadcast_msg" : undefined);
    // A given id is taken as it stands; the lookup in the target happens only without one.
    const variable = id === undefined ? this.variableMeant(text, type) : { name: text, id };
    block.fields[name] = dataField(name, variable.name, type, variable.id);
  }

  /** Models also write the id of a variable or list in place of its name, or blanks around this. */
  private variableMeant(text: string, type: string | undefined): { name: string; id?: string } {
    const { target } = this.options;
    if (!target || (type !== "" && type !== "list")) return { name: text };
    // The exact spelling is tried before the trimmed one, and a name before an id. So " score "
    // finds a variable of just that name first, then "score", and then a variable whose id is
    // "score".
    const name = [text, text.trim()].find((each) => target.lookupVariableByNameAndType(each, type));
    const byId = name === undefined ? target.lookupVariableById(text.trim()) : undefined;
    // An id counts only if it belongs to the type that is wanted. Otherwise the text is kept as a
    // name, trimmed if no variable matched it.
    return byId?.type === type ? byId : { name: name ?? text.trim() };
  }

  /** A menu without a choice would make the block useless, so it gets its first one. */
  private fillDefaultMenuFields(block: UcfBlock, info: BlockMetadata): void {
    for (const [name, meta] of Object.entries(info.fields)) {
      const isData = /^(variable|list)$/.test(meta.type);
      // For variables and lists a blank name counts as missing. A field that is absent gives the
      // text "undefined" here and so looks named, which is why the next line also tests the field
      // itself.
      const isNamed = !isData || String(block.fields[name]?.value).trim() !== "";
      if (!meta.menu || (block.fields[name] && isNamed) || block.inputs[name]) continue;
      // With a callback the gap is only reported, and the menu stays empty.
      if (this.options.onMissingMenu) {
        const example = JSON.stringify(meta.defaultValue ?? meta.menuOptions?.[0]?.value ?? "name");
        const message = `Missing menu field ${name}. Use $field_${name}, for example { $field_${name}: ${example} }.`;
        this.options.onMissingMenu(block, name === "COLOR_PARAM" ? NO_PEN_PARAMETER : message);
        continue;
      }
      // No variable or list is chosen on behalf of the text; the gap stays for later checks.
      if (isData) continue;
      const value = String(meta.defaultValue ?? meta.menuOptions?.[0]?.value ?? "");
      if (meta.shadow) this.fill(block, name, meta.shadow, value);
      else block.fields[name] = dataField(name, value, meta.type === "broadcast" ? "broadcast_msg" : undefined);
    }
  }

  private fillSlots(block: UcfBlock, { inputs }: BlockMetadata): void {
    for (const [name, { shadow }] of Object.entries(inputs)) {
      if (!shadow || block.inputs[name]) continue;
      // Operands that are left out mean nothing, not the examples of the palette: "banana" or 50.
      const isOperand = block.opcode.startsWith("operator_") && shadow.opcode === "text";
      // The mark sets these values apart from those that the text states.
      this.fill(block, name, shadow, isOperand ? "" : shadow.value).isLeftOut = true;
    }
  }

  // ---- custom blocks ----

  private mutation(opcode: string, given: unknown): Mutation {
    const { children, ...attributes } = (given ?? {}) as Record<string, unknown>;
    const mutation: Mutation = { tagName: "mutation", children: (children as Mutation[]) ?? [] };
    // Defaults go in before the given attributes, so those override them, while a given null
    // leaves the default in place.
    if (opcode === "procedures_call") Object.assign(mutation, { argumentids: "[]", warp: "false" });
    for (const [name, value] of Object.entries(attributes)) {
      if (value !== null && value !== undefined) mutation[name] = name === "blockInfo" ? value : attribute(value);
    }
    const { proccode } = mutation;
    // Bracketed names are cut from the code, "jump %n[height]" to "jump %n", unless the target has
    // a custom block with exactly the code as written.
    if (opcode === "procedures_call" && typeof proccode === "string" && !this.options.argumentIds?.has(proccode)) {
      mutation.proccode = unnamedProccode(proccode);
    }
    return mutation;
  }

  /** The same for a custom block and all its calls, wherever they stand. */
  private argumentIdsForProccode(proccode: string, count: number): string[] {
    // Ids of the target are copied before the list grows, so the caller's map stays unchanged.
    const known = this.argumentIds.get(proccode) ?? [...(this.options.argumentIds?.get(proccode) ?? [])];
    // Made from code and position, so each read gives the same ones. If "jump %n %n" has one known
    // id, only the second is made, from the text "jump %n %n 1".
    for (let i = known.length; i < count; i++) known.push(`arg_${stableUcfId(`${proccode} ${i}`).slice(0, 10)}`);
    this.argumentIds.set(proccode, known);
    return known.slice(0, count);
  }

  /** The values of a call, by position. */
  private arguments(block: UcfBlock, node: Value, start: number): void {
    if (node && node.type !== "ArrayExpression")
      throw new UcfError("$args is a list of values.", (node as Expression).start);
    const elements = node?.elements ?? [];
    block.mutation ??= this.mutation(block.opcode, { proccode: "", argumentids: "[]", warp: "false" });
    let proccode = String(block.mutation.proccode ?? "");
    // More values than parameters suggests marks written right behind words: "jump%n" becomes
    // "jump %n", and the parameters are counted again.
    if (argumentKinds(proccode).length < elements.length) {
      proccode = spacedProccode(proccode);
      if (proccode) block.mutation.proccode = proccode;
    }
    const kinds = argumentKinds(proccode);
    const count = Math.max(kinds.length, elements.length);
    const given = readList(block.mutation.argumentids).map(String);
    // The text's own ids stand only if there is no code to derive them from and enough of them are
    // given.
    const ids = !proccode && given.length >= count ? given : this.argumentIdsForProccode(proccode, count);
    block.mutation.argumentids = JSON.stringify(ids);
    // Values may stand under ids of the text's own too, as projects hold them.
    const slots = Object.values(block.inputs).map((input) => ({
      ...input,
      name: ids[given.indexOf(input.name)] ?? input.name,
    }));
    // An input under one of the text's ids moves to the id at the same position: with given ["a"]
    // and ids ["arg_1"], the input "a" becomes "arg_1". Other names stay and are caught by the
    // next test when $args is missing.
    block.inputs = Object.fromEntries(slots.map((input) => [input.name, input]));
    if (!node && kinds.length && Object.keys(block.inputs).some((name) => !ids.includes(name)))
      throw new UcfError(`"${proccode}" takes its values by position, such as $args: [50].`, start);
    for (const [i, element] of elements.entries()) {
      const [name, value] = [ids[i]!, element as Value];
      if (isCall(value)) {
        this.reporter(
          block,
          name,
          value as Expression,
          kinds[i] === "b" ? null : emptyShadow(kinds[i] === "n" ? "math_number" : "text"),
        );
        continue;
      }
      const constant = evaluateUcfLiteral(value);
      // A null skips its position without moving the values after it.
      if (constant === null || constant === undefined) continue;
      if (kinds[i] === "b")
        throw new UcfError(
          `The argument ${i + 1} of "${proccode}" takes a Boolean block.`,
          (value as Expression).start,
        );
      // A %n parameter gets a number shadow even for a text value, and a number in a %s parameter
      // gets one too.
      this.fill(
        block,
        name,
        emptyShadow(typeof constant === "number" || kinds[i] === "n" ? "math_number" : "text"),
        constant,
      );
    }
  }

  private definition(members: Members, body: Value, parent: string | null, start: number): UcfBlock {
    const block = this.add("procedures_definition", parent);
    this.offsets.set(block.id, start);
    const prototype = this.add("procedures_prototype", block.id, { shadow: true });
    block.inputs.custom_block = { name: "custom_block", block: prototype.id, shadow: prototype.id };
    const head = Object.fromEntries(members.map(([name, value]) => [name, evaluateUcfLiteral(value)]));
    // $args and argumentids are taken out so that they do not end up as attributes of the
    // mutation. The ids come from argumentIdsForProccode instead, so that calls match.
    const {
      proccode: text,
      info,
      $xy,
      $args: _values,
      argumentids: _ids,
      argumentnames,
      argumentdefaults,
      ...attributes
    } = head;
    if (typeof text !== "string" || text.trim() === "") {
      throw new UcfError(
        'define(...) needs a proccode, such as define({ proccode: "jump %n[height]" }, () => { ... }).',
        start,
      );
    }
    // "jump %n[height]" gives the code "jump %n", the name "height" and the kind "n".
    const { proccode, argNames, argTypes } = parseProccode(text);
    // Names may also stand beside the code, as projects hold them, or in reporters.
    const given = readList(argumentnames);
    const values = members.find(([name]) => name === "$args")?.[1];
    const reporters = values?.type === "ArrayExpression" ? values.elements.map(parameterName) : [];
    // The name in the code comes first, then the reporter in $args, then argumentnames, and last a
    // numbered default.
    const names = argNames.map((name, i) => String(name ?? reporters[i] ?? given[i] ?? `参数${i + 1}`));
    const ids = this.argumentIdsForProccode(proccode, argTypes.length);
    const defaults = readList(argumentdefaults);
    const has = (flag: string) => String(Array.isArray(info) && info.includes(flag));
    prototype.mutation = {
      tagName: "mutation",
      children: [],
      proccode,
      argumentids: JSON.stringify(ids),
      argumentnames: JSON.stringify(names),
      argumentdefaults: JSON.stringify(argTypes.map((kind, i) => defaults[i] ?? argumentDefaultForSlot(kind))),
      warp: has("warp"),
      isreporter: has("reporter"),
      isglobal: has("global"),
    };
    // Comes after the flags from info, so a separate attribute such as warp: true overrides them.
    for (const [name, value] of Object.entries(attributes)) {
      if (value !== null && value !== undefined) prototype.mutation[name] = attribute(value);
    }
    // Tested after the loop because isreporter may also be given as an attribute.
    if (prototype.mutation.isreporter === "true") prototype.mutation.type = "procedures_prototype";
    const { x, y } = ($xy ?? {}) as { x?: number; y?: number };
    if (Number.isFinite(x)) block.x = x;
    if (Number.isFinite(y)) block.y = y;
    for (const [i, kind] of argTypes.entries()) {
      const opcode = kind === "b" ? "argument_reporter_boolean" : "argument_reporter_string_number";
      const reporter = this.add(opcode, prototype.id, { shadow: true });
      reporter.fields.VALUE = { name: "VALUE", value: names[i] };
      // Keyed by the ids that calls use for their values, which ties each parameter to its
      // argument.
      prototype.inputs[ids[i]!] = { name: ids[i]!, block: reporter.id, shadow: reporter.id };
    }
    block.next = this.stack(body, block.id);
    return block;
  }
}

/** Blocks out of a text. Throws when it is no script, and names the place where that is known. */
export const ucfToBlocks = (text: string, options: UcfReadOptions = {}): UcfBlock[] =>
  new UcfReader(text, options).read();
