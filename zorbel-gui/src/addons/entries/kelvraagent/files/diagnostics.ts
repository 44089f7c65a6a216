/*
 * Checks the edited text of a target's scripts, or of one costume, and tells by line what is wrong
 * with it. Script text is split into sections; each changed one is turned into blocks, and those
 * are held against the menus, slots and extensions known for the target. Calls of custom blocks
 * are only gathered on the way and judged after the last section, because a definition may stand
 * in any of them. Unchanged sections are not read again, but the blocks they have in the target
 * still count as calls and definitions. Errors make the result invalid, while warnings never do.
 * Costume text takes a shorter path of its own, with checks of the markup, the former format and
 * the size on the stage.
 */
import { valueShadowFields } from "#runtime/blocks/catalog.ts";
import { keyNames } from "#runtime/io/keyboard.ts";
import { readList } from "#runtime/model/blocks.ts";
import type { Target } from "#runtime/model/target.ts";
import type { BlockKnowledge } from "../blocks/metadata.ts";
import { argumentIdsOf } from "../edit/scripts.ts";
import { idOfMark, stripBlockIdComments } from "../ucf/comments.ts";
import { UcfError } from "../ucf/error.ts";
import { _isInternalShadowOpcode } from "../ucf/names.ts";
import { unnamedProccode } from "../ucf/proccode.ts";
import { ucfToBlocks } from "../ucf/read.ts";
import type { FieldMeta, UcfBlock } from "../ucf/types.ts";
import { isSameScript, type ScriptSection, splitLines, splitScriptSections, withoutFileHead } from "./sections.ts";
import { parseSvgSize, validateSvgMarkup } from "./svg.ts";
import type { VirtualFile } from "./virtual-file.ts";

/**
 * One finding. What concerns a whole section has no block, and what concerns the whole file, such
 * as code before the first marker, has no script either.
 */
export interface DiagnosticEntry {
  /** From 1, in the file. */
  line: number;
  scriptId?: string;
  /**
   * The block that the finding is about. For a wrong Boolean input this is the block with the
   * slot, though the line is that of the reporter inside it.
   */
  blockId?: string;
  opcode?: string;
  /** The slot that the block does not fit. */
  inputName?: string;
  message: string;
}

export interface FileDiagnostics {
  path: string;
  valid: boolean;
  errors: DiagnosticEntry[];
  warnings: DiagnosticEntry[];
  /**
   * Each validator adds its own details here: script counts and summaries for scripts, the kind
   * and the costume's index and name for costumes.
   */
  [more: string]: unknown;
}

/**
 * The most blocks a script may have without a warning: 80 pass, 81 do not.
 */
const LARGE = 80;
/** Longer menus are not told whole. */
const MOST_CHOICES = 20;

/** The line of an offset in a section's code. */
const lineAt = ({ codeLine, code }: ScriptSection, offset = 0): number =>
  codeLine + code.slice(0, offset).split("\n").length - 1;

/** The place is another block when that one stands closer to the mistake. */
type Report = (block: UcfBlock, message: string, inputName?: string, place?: UcfBlock) => void;

/** What is chosen in a menu of a block; nothing where a reporter stands. */
function choiceIn(block: UcfBlock, name: string, { shadow }: FieldMeta, byId: ReadonlyMap<string, UcfBlock>): unknown {
  // Without a shadow the menu is a field of the block itself.
  if (!shadow) return block.fields[name]?.value;
  // With one, the choice is kept in a block inside the slot. A reporter put there lacks that
  // field, so the result is undefined and the choice goes unjudged.
  return byId.get(block.inputs[name]?.block ?? "")?.fields[shadow.field]?.value;
}

/** A choice that the menu does not have. Costumes, backdrops and sounds go by their numbers too, and keys by their letters or names. */
function isUnknownChoice(name: string, value: unknown, { menuOptions, type }: FieldMeta): boolean {
  // Variables, lists and broadcasts are left out, and so is a menu without options, which gives
  // nothing to compare with.
  if (value === undefined || !menuOptions?.length || /^(variable|list|broadcast)$/.test(type)) return false;
  const text = String(value);
  // Spreading the text counts code points, so a letter outside the basic plane is still one
  // character.
  if (name === "KEY_OPTION" && ([...text].length === 1 || keyNames.has(text))) return false;
  // This lets any finite number through for every menu, without a look at how many entries there
  // are. Blank text passes too, since Number makes 0 of it.
  if (Number.isFinite(Number(text))) return false;
  // The blocks understand these words, though no menu offers them.
  if (/^(next|previous|random) (costume|backdrop)$/.test(text)) return false;
  // Both sides are compared as text, so an option kept as a number matches the same digits in a
  // string.
  return !menuOptions.some((option) => String(option.value) === text);
}

/** A plain value that is no colour. */
function isOtherThanColour({ fields, opcode }: UcfBlock): boolean {
  // Asking for an own property keeps an opcode such as "constructor" from finding something
  // inherited. An opcode without an entry is no plain value and is not judged.
  const name = Object.hasOwn(valueShadowFields, opcode) ? valueShadowFields[opcode]! : undefined;
  // Three or six hex digits after # are taken: "#4a9" and "#4a90d9" pass, "#4a90" and "120" do
  // not. A missing value becomes the text "undefined" and fails as well.
  return name !== undefined && !/^#([\da-f]{3}|[\da-f]{6})$/i.test(String(fields[name]?.value).trim());
}

/** What the reader cannot know: whether the blocks are there, and whether values make sense. */
function checkBlocks(
  blocks: readonly UcfBlock[],
  target: Target | undefined,
  knowledge: BlockKnowledge,
  isNewVariable: (name: unknown) => boolean,
  error: Report,
  warning: Report,
): void {
  // Names from all prototypes in this one section; they decide below whether a variable of the
  // same name was meant as a parameter.
  const parameters = new Set(
    blocks.flatMap(({ opcode, mutation }) =>
      opcode === "procedures_prototype" ? readList(mutation?.argumentnames) : [],
    ),
  );
  const byId = new Map(blocks.map((block) => [block.id, block]));
  // The prototype holds argument reporters of its own that merely declare the parameters. Only
  // those with another parent count as reading one.
  const readsParameters = blocks.some(
    ({ opcode, parent }) =>
      opcode.startsWith("argument_reporter_") && byId.get(parent ?? "")?.opcode !== "procedures_prototype",
  );
  if (parameters.size > 0 && !readsParameters) {
    // There is a first block for certain here, as a parameter can only come from a prototype among
    // the blocks.
    warning(
      blocks[0]!,
      'This custom block declares parameters but does not use argument.reporter_* reporters. Inside define(...), read parameters with argument.reporter_string_number({ $field_VALUE: "name" }).',
    );
  }
  for (const block of blocks) {
    const { opcode, fields, inputs } = block;
    const info = knowledge.describe(opcode, target);
    for (const [name, menu] of Object.entries(info.fields)) {
      const value = choiceIn(block, name, menu, byId);
      // PROPERTY may name a variable that this same text is about to create, which the menu cannot
      // list yet.
      if (!isUnknownChoice(name, value, menu) || (name === "PROPERTY" && isNewVariable(value))) continue;
      const known = menu.menuOptions!.slice(0, MOST_CHOICES).map((option) => JSON.stringify(option.value));
      warning(block, `The menu ${name} has no ${JSON.stringify(value)} here. It has ${known.join(", ")}.`);
    }
    if (target?.isStage && opcode.startsWith("motion_")) {
      warning(block, `The stage cannot move, so ${opcode} does nothing here. Put it into the file of a sprite.`);
    }
    for (const { block: id, name } of Object.values(inputs)) {
      const inner = byId.get(id ?? "");
      // Only a plain value can be judged before the script runs; a reporter in a colour slot is
      // let through.
      if (inner && info.inputs[name]?.type === "color" && isOtherThanColour(inner)) {
        const call = opcode === "pen_setPenColorToColor" ? "pen.setPenColorToColor" : "A colour slot";
        error(
          block,
          `${call} expects a hex color like "#4a90d9". For hue/brightness numbers, use pen.setPenColorParamTo({ $field_COLOR_PARAM: "color", VALUE: 50 }).`,
        );
      }
      // The kind of a custom block is not looked up, so its call is accepted in a Boolean slot.
      if (!inner || inner.opcode === "procedures_call" || info.inputs[name]?.type !== "boolean") continue;
      const { blockType, found } = knowledge.describe(inner.opcode);
      // Of a block that nobody knows, its name is the mistake.
      if (!found || blockType === "boolean") continue;
      const advice = "Wrap reporters with operator.equals/operator.gt/operator.lt.";
      const message = `Input ${name} expects a Boolean block, but got ${inner.opcode}. ${advice}`;
      // The outer block and its slot are named, but the line is taken from the inner block, where
      // the text has to change.
      error(block, message, name, inner);
    }
    const extension = knowledge.missingExtension(opcode);
    // A missing extension is told first and alone, since its blocks would be unusable for that
    // very reason.
    if (extension) error(block, `The extension "${extension}" is not loaded. Install it before you use ${opcode}.`);
    else if (!_isInternalShadowOpcode(opcode) && !knowledge.isUsable(opcode)) {
      error(block, `getBlockInfo: 未找到积木 opcode "${opcode}"`);
    }
    if (opcode.startsWith("argument_reporter_") && !fields.VALUE) {
      error(
        block,
        'Custom block arguments must be read with argument.reporter_string_number({ $field_VALUE: "argName" }) or argument.reporter_boolean({ $field_VALUE: "argName" }). VALUE is a field, not an input.',
      );
    }
    const name = fields.VARIABLE?.value;
    // The name reaches the block as an ordinary variable here, so it would not read the value
    // given to the custom block.
    if (opcode === "data_variable" && parameters.has(name)) {
      // Where there is such a variable too, it may be meant.
      const report = target?.lookupVariableByNameAndType(String(name)) ? warning : error;
      report(
        block,
        `Custom block parameter "${name}" is being read as a global variable. Use argument.reporter_string_number({ $field_VALUE: "${name}" }) inside the define body.`,
      );
    }
  }
}

/** The custom blocks that some scripts of a target define and call. */
function* customBlocksIn(target: Target | undefined, scripts: ReadonlyMap<string, ScriptSection>) {
  // Without scripts this is undefined, and a for...in loop over undefined simply does nothing, so
  // the target's blocks are not walked in vain.
  const blocks = scripts.size ? target?.blocks : undefined;
  for (const id in blocks?._blocks) {
    const { mutation, opcode } = blocks!._blocks[id]!;
    if (opcode !== "procedures_prototype" && opcode !== "procedures_call") continue;
    // The keys of the map have to be ids as the runtime has them, which is why the caller puts
    // them through idOfMark. Blocks of other scripts find no section and are passed over.
    const section = scripts.get(blocks!.getTopLevelScript(id) ?? "");
    const proccode = withSingleBlanks(mutation?.proccode ?? "");
    if (section) yield { isCall: opcode === "procedures_call", proccode, section };
  }
}

/** The last line with code before the first script; 0 if there is none. */
function strayLine(text: string, [first]: readonly ScriptSection[]): number {
  const head = splitLines(withoutFileHead(text)).slice(0, first && first.markerLine - 1);
  const comments = /\/\*[\s\S]*?\*\/|\/\/.*/g;
  const code = head.join("\n").replace(comments, "");
  return code.trim() === "" ? 0 : 1 + head.findLastIndex((line) => line.trim() !== "");
}

/**
 * Definitions and calls are matched by this form, so every proccode has to go through it before it
 * is stored or compared: "draw  frame %n " becomes "draw frame %n".
 */
const withSingleBlanks = (proccode: unknown): string => String(proccode).replace(/\s+/g, " ").trim();

/** As the text of a call has it, which may name the values: whoever wrote it will look for that. */
function writtenProccode(call: string, proccode: string): string {
  // The text begins at the call, so the first proccode found is normally its own.
  const written = /\bproccode["']?\s*:\s*(["'`])(.*?)\1/.exec(call)?.[2];
  // The comparison guards against having found the proccode of some other call; then the block's
  // own form is shown instead.
  return written && withSingleBlanks(unnamedProccode(written)) === proccode ? written : proccode;
}

/**
 * Which script sections of a text can become scripts, and what is wrong with the others. Those that are the same as in
 * `known` are passed over: old mistakes do not stand in the way of a new script. Variables that only `written` names are
 * there once all of it is.
 */
export function validateTargetText(
  file: VirtualFile,
  text: string,
  knowledge: BlockKnowledge,
  known?: ReadonlyMap<string, ScriptSection>,
  written = text,
): FileDiagnostics {
  const errors: DiagnosticEntry[] = [];
  const warnings: DiagnosticEntry[] = [];
  const scripts: Record<string, unknown>[] = [];
  const seen = new Set<string>();
  const { target } = file;
  // Handed to the reader so that calls and definitions in the new text get the argument ids
  // already used in the target.
  const argumentIds = argumentIdsOf(target);
  const defined = new Set<string>();
  const calls: { line: number; scriptId: string; proccode: string; written?: string }[] = [];
  // Sections that did not change, by runtime id. Their blocks are looked up in the target later
  // instead of being read from the text.
  const kept = new Map<string, ScriptSection>();
  const sections = splitScriptSections(text);
  const line = strayLine(text, sections);
  if (line > 0) {
    const message = "Every script needs a marker line, such as // @script new-score-loop.";
    // With at least one section the rest can still be used, so this is a mere warning. Without one
    // there is nothing to write, and it becomes an error.
    if (sections.length) warnings.push({ line, message: `${message} What stands before the first one was left out.` });
    else errors.push({ line, message });
  }
  for (const section of sections) {
    const { code, markerLine, scriptId, startLine } = section;
    if (seen.has(scriptId)) {
      // The second section is still checked after this, so that its other mistakes show up in the
      // same run.
      errors.push({
        line: markerLine,
        scriptId,
        message: `Duplicate script marker "${scriptId}". Use unique // @script ids.`,
      });
    }
    seen.add(scriptId);
    if (isSameScript(known?.get(scriptId), section)) {
      kept.set(idOfMark(scriptId), section);
      continue;
    }
    if (code === "") {
      errors.push({ line: startLine, scriptId, message: "Script marker has no JavaScript block code." });
      continue;
    }
    // Starts empty and is filled by the reader with the place of each block in the code. The
    // reports below look into it when they are made, not when they are set up.
    const offsets = new Map<string, number>();
    const reportTo =
      (list: DiagnosticEntry[]): Report =>
      (block, message, inputName, place = block) => {
        const line = lineAt(section, offsets.get(place.id) ?? offsets.get(place.parent ?? ""));
        const { id: blockId, opcode } = block;
        list.push({ line, scriptId, blockId, opcode, ...(inputName && { inputName }), message });
      };
    // The reader calls this while it is still at work, so these errors come before those of
    // checkBlocks.
    const onMissingMenu = reportTo(errors);
    try {
      const settings = { isOneScript: true, includeComments: true, onMissingMenu, target, argumentIds, offsets };
      const plainCode = stripBlockIdComments(code);
      const blocks = ucfToBlocks(plainCode, settings);
      const tops = blocks.filter(({ topLevel }) => topLevel).length;
      if (tops !== 1) {
        const message = `Each // @script section must produce exactly one top-level script; got ${tops}.`;
        errors.push({ line: startLine, scriptId, message });
      }
      // Looks for the literal text, for example VARIABLE: "score", in all that is to be written
      // and not just in this section.
      const isNewVariable = (name: unknown) => written.includes(`VARIABLE: ${JSON.stringify(name)}`);
      checkBlocks(blocks, target, knowledge, isNewVariable, reportTo(errors), reportTo(warnings));
      for (const { id, mutation, opcode } of blocks) {
        const proccode = withSingleBlanks(mutation?.proccode ?? "");
        if (opcode === "procedures_prototype") defined.add(proccode);
        if (opcode !== "procedures_call") continue;
        const offset = offsets.get(id);
        const written = writtenProccode(plainCode.slice(offset), proccode);
        // Not judged yet, as the definition may stand in a later section.
        calls.push({ line: lineAt(section, offset), scriptId, proccode, written });
      }
      if (blocks.length > LARGE) {
        const message = `Large script (${blocks.length} blocks). Prefer splitting into smaller broadcast or custom-block scripts for easier patching and debugging.`;
        warnings.push({ line: startLine, scriptId, message });
      }
      const commentCount = blocks.filter(({ commentText }) => commentText?.trim()).length;
      // Sections with errors are summed up too, but not those that could not be read or did not
      // change.
      scripts.push({ scriptId, line: startLine, blockCount: blocks.length, commentCount, topLevelBlockCount: tops });
    } catch (error) {
      const { message, pos } = error as Error & { pos?: number };
      // The two kinds of error keep their offset under different names. Where there is none, the
      // line falls back to the first one of the code.
      const offset = error instanceof UcfError ? error.position : pos;
      // The parser counts lines from the beginning of the script.
      const text = message.replace(/ \(\d+:\d+\)$/, "") || "Failed to parse script section.";
      // The place at the end of the message is cut off, so "Unexpected token (3:14)" becomes
      // "Unexpected token" beside a line that counts from the top of the file.
      errors.push({ line: lineAt(section, offset), scriptId, message: text });
    }
  }
  // Former sections that were changed or removed. If one of them had a definition, calls in
  // scripts that stay may have lost it.
  const changed = [...(known?.values() ?? [])].filter(({ scriptId }) => !kept.has(idOfMark(scriptId)));
  // What a script that stays calls may be gone with another one.
  if (calls.length || changed.some(({ code }) => code.includes("define("))) {
    for (const { isCall, proccode, section } of customBlocksIn(target, kept)) {
      if (isCall) calls.push({ line: section.markerLine, scriptId: section.scriptId, proccode });
      else defined.add(proccode);
    }
  }
  for (const { proccode, written = proccode, ...place } of defined.size ? calls : []) {
    // Add-on blocks are called like custom blocks but have no definition among the target's
    // scripts.
    if (defined.has(proccode) || target?.runtime.getAddonBlock(proccode)) continue;
    const message = `No matching define(...) found in this target for procedures.call proccode "${written}". Define proccodes may name arguments like %n[value], but calls should use the same placeholder shape, e.g. "%n".`;
    warnings.push({ ...place, message });
  }
  warnings.push(...adviceFor(text));
  return { path: file.path, valid: errors.length === 0, scriptCount: sections.length, scripts, errors, warnings };
}

/**
 * General hints on style, drawn from the text alone. One define(...) anywhere is enough to silence
 * them all.
 */
function adviceFor(text: string): DiagnosticEntry[] {
  if (/\bdefine\s*\(/.test(text)) return [];
  const advice: DiagnosticEntry[] = [];
  if ((text.match(/\bevent\.broadcast(andwait)?\s*\(/g) ?? []).length >= 4) {
    const message =
      'This file uses many broadcasts but no custom blocks. Prefer define({ proccode: "...", info: ["warp"] }, () => { ... }) for local parameterized logic; keep broadcasts for cross-target events.';
    advice.push({ line: 1, message });
  }
  // There is no word boundary after "repeat", so control.repeat_until counts as well.
  if (/\bpen\./.test(text) && /\bcontrol\.repeat/.test(text)) {
    const message =
      'Pen rendering loops should usually live in a warp custom block so the full frame draws without screen refresh. Example: define({ proccode: "draw frame %n[left] %n[right]", info: ["warp"] }, () => { ... }).';
    advice.push({ line: 1, message });
  }
  return advice;
}

export function validateCostumeText(file: VirtualFile, text: string): FileDiagnostics {
  const { costumeIndex, costumeName, dataFormat, path, target, targetId } = file;
  const errors: DiagnosticEntry[] = validateSvgMarkup(text);
  const warnings: DiagnosticEntry[] = [];
  if (dataFormat && dataFormat !== "svg") {
    const message = `Original costume format was ${dataFormat}; successful writeback will convert it to SVG with embedded image data.`;
    warnings.push({ line: 1, message });
  }
  // Only backdrops have to fill a given area; a sprite's costume may have any size. When no size
  // can be read, the comparison is left out.
  const size = target?.isStage ? parseSvgSize(text) : null;
  if (size && target) {
    const { stageWidth: width, stageHeight: height } = target.runtime;
    // The small tolerance lets rounded sizes pass: on a stage 480 wide, 480.005 is accepted and
    // 481 gets the warning.
    if (Math.abs(size.width - width) > 0.01 || Math.abs(size.height - height) > 0.01) {
      const message = `Stage backdrop SVG canvas is ${size.width}x${size.height}; Zorbel stage is ${width}x${height}. Use width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" for full-stage backdrops.`;
      warnings.push({ line: 1, message });
    }
  }
  return { path, valid: errors.length === 0, kind: "costume", targetId, costumeIndex, costumeName, errors, warnings };
}
