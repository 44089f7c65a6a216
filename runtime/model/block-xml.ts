/*
 * Turns block records and comments into XML text, and reads such XML back into records. On the way
 * out, `blockToXml` starts `writeBlock`, which appends pieces to one shared list and marks visited
 * ids in one shared set. On the way in, `blocksFromXml` hands one result object through
 * `readBlock` and `readComment`, which append to it. Both ways follow a stack in a loop and
 * recurse for what sits in slots, so call depth grows with nesting and not with the length of a
 * stack.
 */
import { isMouth } from "../blocks/catalog.ts";
import { newId } from "../util/ids.ts";
import { escapeXml, isXmlName, parseXml, type XmlElement } from "../util/xml.ts";
import { Comment } from "./comment.ts";
import type { BlockRecord, Mutation } from "./records.ts";
import type { Variable } from "./variable.ts";

type BlockMap = Readonly<Record<string, BlockRecord>>;
type CommentMap = Readonly<Record<string, Comment>>;

/**
 * The leading space lets calls be strung together right behind a tag name.
 */
const attribute = (name: string, value: unknown): string => ` ${name}="${escapeXml(String(value))}"`;

/** Its names come from files; what XML cannot carry stays with the block only. */
export function mutationToXml({ tagName, children, ...attributes }: Mutation): string {
  const tag = isXmlName(tagName) ? tagName : "mutation";
  let xml = `<${tag}`;
  for (const [name, value] of Object.entries(attributes)) {
    // Names are written unescaped, so one that is no XML name would break the markup. Null would
    // come back as the text "null".
    if (!isXmlName(name) || value === undefined || value === null) continue;
    // Objects and lists go out as JSON. `mutationFromXml` parses just `blockInfo` back; other
    // attributes return as text.
    xml += attribute(name, typeof value === "object" ? JSON.stringify(value) : value);
  }
  return `${xml}>${(children ?? []).map(mutationToXml).join("")}</${tag}>`;
}

export function commentToXml(comment: Comment): string {
  // A place needs both coordinates: x = 0 with y = 0 is written, x = 0 with y = null leaves out
  // both.
  const place = comment.x === null || comment.y === null ? "" : attribute("x", comment.x) + attribute("y", comment.y);
  const size = attribute("w", comment.width) + attribute("h", comment.height);
  return `<comment${attribute("id", comment.id)}${place}${size}${attribute("minimized", comment.minimized)}>${escapeXml(comment.text)}</comment>`;
}

/**
 * Written whenever defined, so `false` goes out too, and `toFlag` makes it a boolean again.
 */
const marks = ["collapsed", "disabled", "hidden", "locked"];

/** A block with all inside and below it. */
export function blockToXml(blocks: BlockMap, id: string, comments?: CommentMap): string {
  const parts: string[] = [];
  writeBlock(blocks, id, comments, parts, new Set());
  return parts.join("");
}

/** Long stacks are walked in a loop. A block that is met twice, as damaged files have it, is left out. */
function writeBlock(
  blocks: BlockMap,
  id: string,
  comments: CommentMap | undefined,
  parts: string[],
  seen: Set<string>,
): void {
  // The next block nests inside the current one, so end tags wait until the stack is done. For A
  // above B this holds `</block>`, `</block></next>` and is emptied from the back, closing B
  // first.
  const closing: string[] = [];
  for (let next: string | null = id; next !== null && blocks[next] && !seen.has(next); ) {
    const block: BlockRecord = blocks[next]!;
    seen.add(next);
    const tag = block.shadow ? "shadow" : "block";
    // The first block gets no `<next>`, because its surroundings are written by the caller.
    parts.push(next === id ? "<" : "<next><", tag, attribute("id", block.id), attribute("type", block.opcode));
    if (block.topLevel) parts.push(attribute("x", block.x ?? 0), attribute("y", block.y ?? 0));
    for (const mark of marks) if (block[mark] !== undefined) parts.push(attribute(mark, block[mark]));
    parts.push(">");
    if (block.mutation) parts.push(mutationToXml(block.mutation));
    const comment = block.comment === undefined ? undefined : comments?.[block.comment];
    if (comment) parts.push(commentToXml(comment));
    for (const { name, id: variableId, variableType, isLocal, value } of Object.values(block.fields)) {
      parts.push("<field", attribute("name", name));
      if (variableId) parts.push(attribute("id", variableId));
      if (variableType !== undefined) parts.push(attribute("variabletype", variableType));
      // On their way out of a project, scripts know their variables by name only.
      if (isLocal) parts.push(attribute("islocal", true));
      parts.push(">", escapeXml(String(value ?? "")), "</field>");
    }
    for (const { name, block: inner, shadow } of Object.values(block.inputs)) {
      // An uncovered shadow stands in both places of the input. It counts as covered only if
      // another block, or none, is in front; otherwise it is written once, as `inner`.
      const covered = shadow !== inner ? shadow : null;
      // A slot for which neither record exists gets no element at all.
      if (!blocks[inner ?? ""] && !blocks[covered ?? ""]) continue;
      const slot = isMouth(block.opcode, name) ? "statement" : "value";
      parts.push("<", slot, attribute("name", name), ">");
      if (covered) writeBlock(blocks, covered, comments, parts, seen);
      if (inner) writeBlock(blocks, inner, comments, parts, seen);
      parts.push("</", slot, ">");
    }
    closing.push(next === id ? `</${tag}>` : `</${tag}></next>`);
    next = block.next;
  }
  while (closing.length > 0) parts.push(closing.pop()!);
}

export const variableToXml = (variable: Variable, isLocal: boolean): string =>
  `<variable${attribute("type", variable.type)}${attribute("id", variable.id)}${attribute("islocal", isLocal)}${attribute("iscloud", variable.isCloud)}>${escapeXml(variable.name)}</variable>`;

/** Comments that hang at no block. */
export const freeCommentsToXml = (comments: CommentMap): string =>
  Object.values(comments)
    .filter((comment) => comment.blockId === null)
    .map(commentToXml)
    .join("");

/** Reads text or an element of the page. The way through text needs no recursion, however long a stack is. */
export const toXmlElement = (source: string | Element): XmlElement =>
  parseXml(typeof source === "string" ? source : source.outerHTML);

export function mutationFromXml(element: XmlElement): Mutation {
  // Both keys must be set before the attributes are copied: the `in` test below then keeps an
  // attribute called `children` from replacing the list. That test also refuses names every object
  // inherits, such as `__proto__`.
  const mutation: Mutation = {
    tagName: element.name.toLowerCase(),
    children: element.children.map(mutationFromXml),
  };
  for (const [name, value] of Object.entries(element.attributes)) {
    if (name === "xmlns" || name in mutation) continue;
    if (name === "blockInfo") {
      try {
        mutation.blockInfo = JSON.parse(value);
        continue;
      } catch {
        // Kept as text below.
      }
    }
    mutation[name] = value;
  }
  return mutation;
}

export interface ReadBlocks {
  /** Parents before their children. */
  blocks: BlockRecord[];
  comments: Comment[];
}

/**
 * Without this, "false" would be a non-empty text and count as true. Other spellings, such as
 * "TRUE", stay text.
 */
const toFlag = (text: string): unknown => (text === "true" ? true : text === "false" ? false : text);

const isBlockElement = ({ name }: XmlElement): boolean => /^(block|shadow)$/i.test(name);

/** Block records out of a `block`, a `shadow` or an `xml` element that holds several. */
export function blocksFromXml(source: string | Element): ReadBlocks {
  const root = toXmlElement(source);
  const result: ReadBlocks = { blocks: [], comments: [] };
  // A root that is itself a block is treated as a list of one. Children other than blocks and
  // comments are skipped.
  for (const element of isBlockElement(root) ? [root] : root.children) {
    if (isBlockElement(element)) readBlock(element, null, result);
    else if (element.name.toLowerCase() === "comment") readComment(element, null, result);
  }
  return result;
}

function readComment({ attributes, text }: XmlElement, blockId: string | null, result: ReadBlocks): Comment {
  // A missing attribute gives null, so the size falls back to 200 and the place stays open.
  // Unreadable text gives 0.
  const number = (name: string): number | null =>
    attributes[name] === undefined ? null : Number(attributes[name]) || 0;
  // Either attribute is enough: `pinned="false"` also counts as minimized.
  const minimized = attributes.minimized === "true" || attributes.pinned === "false";
  const width = number("w") ?? 200;
  const height = number("h") ?? 200;
  const comment = new Comment(attributes.id ?? null, blockId, text, number("x"), number("y"), width, height, minimized);
  result.comments.push(comment);
  return comment;
}

function readBlock(start: XmlElement, startParent: string | null, result: ReadBlocks): string {
  // Settled ahead of the loop because the caller needs it for its slot. An empty id is replaced
  // like a missing one.
  const firstId = start.attributes.id || newId();
  let parent = startParent;
  let previous: BlockRecord | null = null;
  // A stack is a chain of nested elements; it is read in a loop, since it may be thousands of blocks long.
  for (let element: XmlElement | undefined = start; element; ) {
    // `x` and `y` are taken out here so that they don't land among the marks; a block with a
    // parent drops them.
    const { type = "", id = "", x, y, ...marks } = element.attributes;
    const block: BlockRecord = {
      id: element === start ? firstId : id || newId(),
      opcode: type,
      inputs: {},
      fields: {},
      next: null,
      parent,
      topLevel: parent === null,
      shadow: element.name.toLowerCase() === "shadow",
    };
    if (block.topLevel) {
      block.x = Number(x) || 0;
      block.y = Number(y) || 0;
    }
    for (const [name, value] of Object.entries(marks)) {
      // The text may come from anywhere, and what the block is must not change by it.
      if (name !== "xmlns" && !(name in block)) block[name] = toFlag(value);
    }
    if (previous) previous.next = block.id;
    // Must come before the children are read, which keeps parents ahead of them in the list. The
    // record is still filled in afterwards.
    result.blocks.push(block);
    let following: XmlElement | undefined;
    for (const child of element.children) {
      const name = child.attributes.name ?? "";
      // It would change the record itself.
      if (name === "__proto__") continue;
      switch (child.name.toLowerCase()) {
        case "mutation":
          block.mutation = mutationFromXml(child);
          break;
        case "comment":
          block.comment = readComment(child, block.id, result).id;
          break;
        case "field":
          // Values stay text, numbers too. If a name occurs twice, the later field wins.
          block.fields[name] = { name, value: child.text };
          if (child.attributes.id !== undefined) block.fields[name].id = child.attributes.id;
          if (child.attributes.variabletype !== undefined)
            block.fields[name].variableType = child.attributes.variabletype;
          break;
        case "value":
        case "statement": {
          const input = { name, block: null as string | null, shadow: null as string | null };
          for (const inner of child.children.filter(isBlockElement)) {
            const innerId = readBlock(inner, block.id, result);
            if (inner.name.toLowerCase() === "shadow") input.shadow = innerId;
            else input.block = innerId;
          }
          // A lone shadow `s` becomes `{ block: s, shadow: s }`, the form `writeBlock` takes as
          // uncovered. With a block `b` in front it stays `{ block: b, shadow: s }`.
          input.block ??= input.shadow;
          block.inputs[name] = input;
          break;
        }
        case "next":
          // Only remembered here, so the slots of this block are read first: A with V in a slot
          // and B below gives A, V, B.
          following = child.children.find(isBlockElement);
      }
    }
    // Within a stack the parent is the block directly above; `startParent` holds for the first
    // block alone.
    parent = block.id;
    previous = block;
    element = following;
  }
  return firstId;
}
