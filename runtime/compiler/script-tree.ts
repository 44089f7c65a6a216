/*
 * Reads the blocks of a script from the thread's container and builds the tree that the optimizer
 * then refines. `generate` picks the form of the top block, `stack` follows the chain of blocks,
 * and `stackedBlock` and `input` turn each into a node, calling each other for mouths and slots.
 * On the way they set flags on the shared `script`, such as `yields` and `canBeStuck`.
 * `setProcedureVariant` and `enableWarp` must come before `generate`, since loops, calls and
 * arguments are read according to them. What cannot be translated throws and ends the whole
 * attempt.
 */
import { catalogEntry, isMouth, variableFieldTypes } from "../blocks/catalog.ts";
import { constantOf, fieldArguments, isConstant, valueSlots } from "../engine/plan.ts";
import type { Runtime } from "../engine/runtime.ts";
import type { ScriptPiece } from "../engine/scripts.ts";
import type { Thread } from "../engine/thread.ts";
import type { Blocks } from "../model/blocks.ts";
import type { BlockRecord } from "../model/records.ts";
import type { Target } from "../model/target.ts";
import { LIST, SCALAR } from "../model/variable.ts";
import { reviewCode } from "./custom-code.ts";
import { commentOf, readDirectives } from "./directives.ts";
import { InputType, typeOfValue, UNKNOWN } from "./input-type.ts";
import {
  type BlockCall,
  type Call,
  type ConstantInput,
  type Input,
  IntermediateScript,
  type Reference,
  type RoundEnd,
  type StackedBlock,
} from "./intermediate.ts";
import { translationOf } from "./operations/index.ts";

/**
 * Numbers and booleans keep their kind, and anything else becomes text. Null and undefined turn
 * into the empty text, which is how an empty slot gets its value.
 */
const constant = (value: unknown): ConstantInput => {
  const plain = typeof value === "number" || typeof value === "boolean" ? value : String(value ?? "");
  return { opcode: "CONSTANT", value: plain, type: typeOfValue(plain) };
};

/** Blocks of the core that may wait, start the running script anew, or end it. */
const waitingBlocks = new Set([
  "motion_glideto",
  "motion_glidesecstoxy",
  "looks_sayforsecs",
  "looks_thinkforsecs",
  "looks_switchbackdropto",
  "looks_switchbackdroptoandwait",
  "looks_nextbackdrop",
  "sound_playuntildone",
  "sound_changeeffectby",
  "sound_seteffectto",
  "sound_changevolumeby",
  "sound_setvolumeto",
  "event_broadcast",
  "event_broadcastandwait",
  "control_stop",
  "control_delete_this_clone",
  "sensing_askandwait",
]);
/** Built-in extensions whose blocks never wait; scripts that draw use them a lot. */
const swiftExtensions = /^(pen|pq)_/;

/**
 * Marks the calls after which the custom block has nothing left to do. Both branches of a final IF
 * are followed, but no loop is, since its body may run again after the call.
 */
function markLastCalls(stack: readonly StackedBlock[]): void {
  const last = stack.at(-1);
  if (last?.opcode === "PROCEDURE_CALL") last.isLast = true;
  if (last?.opcode !== "IF") return;
  markLastCalls(last.whenTrue);
  markLastCalls(last.whenFalse);
}

/** Turns the blocks of one script, or of one custom block, into a tree that can be analysed. */
export class ScriptTreeGenerator {
  /**
   * Filled step by step while the blocks are read, so it is complete only once `generate` has
   * returned.
   */
  readonly script = new IntermediateScript();
  private readonly blocks: Blocks;
  private readonly target: Target;
  private readonly runtime: Runtime;
  /** Blocks met so far: a circle in a damaged file ends where it closes. */
  private readonly met = new Set<string>();
  /**
   * By key, so that all nodes for one variable share one object within this script.
   */
  private readonly references = new Map<string, Reference>();

  constructor(
    private readonly thread: Thread,
    /** Type of what foreign reporters give. */
    private readonly foreignType: number = InputType.ADVANCED,
  ) {
    this.blocks = thread.blockContainer;
    this.target = thread.target;
    this.runtime = thread.util.runtime;
    // Only the starting value: a comment on the script can still turn the timer on, but not off.
    this.script.warpTimer = this.runtime.compilerOptions.warpTimer;
  }

  /** The script is the body of this custom block. */
  setProcedureVariant(variant: string): void {
    const { script } = this;
    // The first letter tells whether the block runs in warp, and the rest is its code: "Wjump %s"
    // becomes "jump %s".
    const code = variant.slice(1);
    const parameters = this.blocks.getProcedureParameters(code);
    if (!parameters) throw new Error(`IR: cannot find procedure: ${variant}`);
    script.procedureVariant = variant;
    script.procedureCode = code;
    script.isProcedure = true;
    // Holds until a wait, a loop that gives up its turn or a call that may wait sets it to true.
    script.yields = false;
    // Argument reporters are matched with these names by position, so they must be there before
    // the body is read.
    script.arguments = parameters.names;
  }

  /**
   * Loops read after this no longer yield at the end of a round, unless the warp timer is on, and
   * custom blocks are called in their warp variant.
   */
  enableWarp(): void {
    this.script.isWarp = true;
  }

  /** `more` pieces run after this one. */
  generate(topBlockId: string, more: readonly ScriptPiece[] = []): IntermediateScript {
    const { script } = this;
    script.topBlockId = topBlockId;
    const top = this.blocks.getBlock(topBlockId);
    if (!top) {
      // A custom block without a top block simply stays without a stack, while any other script
      // cannot go on.
      if (script.isProcedure) return script;
      throw new Error("Cannot find top block");
    }
    this.readComment(script.isProcedure ? topBlockId : this.thread.topBlock);
    // Custom code takes the place of the blocks, so no tree is built for them.
    if (script.customCode !== null) return script;
    script.stack = this.generateTop(top);
    for (const { first, isNextRound } of more) {
      // Loops stand in the pieces behind them once more.
      this.met.clear();
      // Keeps the pieces in separate rounds. The optimizer forgets all types at this node, as
      // other scripts may run in between.
      if (isNextRound) script.stack.push({ opcode: "END_ROUND", blockId: first });
      script.stack.push(...this.stack(first));
    }
    return script;
  }

  /**
   * Applies the directives from the comment at the top block. Custom code is taken over only if
   * `reviewCode` has an entry for it that holds; otherwise the blocks are compiled as usual.
   */
  private readComment(topBlockId: string): void {
    const { isDisabled, warpTimer, code } = readDirectives(commentOf(this.thread, topBlockId));
    if (isDisabled) throw new Error("Script explicitly disables compilation");
    if (warpTimer) this.script.warpTimer = true;
    if (code !== null && reviewCode(this.runtime).get(code)) this.script.customCode = code;
  }

  /**
   * The top block decides the form: a definition or plain hat is left out itself, a hat with a
   * function comes first as a condition, and a lone reporter becomes a REPORT. Any other block is
   * the first of its own stack.
   */
  private generateTop(top: BlockRecord): StackedBlock[] {
    if (top.opcode === "procedures_definition") {
      const stack = this.stack(top.next);
      if (this.script.isProcedure) markLastCalls(stack);
      return stack;
    }
    if (Object.hasOwn(this.runtime._hats, top.opcode)) {
      const stack = this.stack(top.next);
      // Without a function of its own, the hat has nothing to check, and what stands below it is
      // the whole script.
      if (!Object.hasOwn(this.runtime._primitives, top.opcode)) return stack;
      this.script.executableHat = true;
      return [{ opcode: "HAT", block: top.opcode, condition: this.call(top) }, ...stack];
    }
    const kind = catalogEntry(top.opcode)?.kind;
    if (kind === "reporter" || kind === "boolean") {
      return [{ opcode: "REPORT", blockId: top.id, value: this.input(top) }];
    }
    const [first, ...rest] = this.stack(top.id);
    // Only nodes that run through a function or a custom block can be of unknown kind; the others
    // are kept as they are.
    const isCall = first?.opcode === "BLOCK" || first?.opcode === "PROCEDURE_CALL" || first?.opcode === "ADDON_CALL";
    // A block that nobody knows the kind of may give a value too.
    return isCall ? [{ opcode: "REPORT", blockId: top.id, value: first }, ...rest] : first ? [first, ...rest] : rest;
  }

  // ---- stacked blocks ----

  private stack(firstId: string | null): StackedBlock[] {
    const stack: StackedBlock[] = [];
    // Blocks A and B that lead back to A give A and B once, and the chain ends there.
    for (let id = firstId; id !== null && !this.met.has(id); ) {
      const block = this.blocks.getBlock(id);
      if (!block) break;
      // Noted before its inputs and mouths are read, so that a mouth leading back to this block
      // ends too.
      this.met.add(id);
      // One block may give no node, as a hidden one does, or several, as a mouth that runs all at
      // once.
      stack.push(...this.stackedBlock(block));
      id = block.next;
    }
    return stack;
  }

  /**
   * Branches count from 1; the second is the "else" of a condition.
   */
  private mouth(block: BlockRecord, branch = 1): StackedBlock[] {
    return this.stack(this.blocks.getBranch(block.id, branch));
  }

  /** What ends a loop's round; a loop that yields makes its script yield. */
  private roundEnd(): RoundEnd {
    const { script } = this;
    // In warp without the timer the loop never gives up its turn, so no flag is needed.
    if (script.isWarp && !script.warpTimer) return "go on";
    // In warp with the timer, a round yields only when the script is stuck, and `canBeStuck`
    // records that this can happen.
    if (script.isWarp) script.canBeStuck = true;
    else script.yields = true;
    return script.isWarp ? "yield when stuck" : "yield";
  }

  private stackedBlock(block: BlockRecord): StackedBlock[] {
    const { script } = this;
    switch (block.opcode) {
      case "control_if":
      case "control_if_else": {
        const condition = this.slot(block, "CONDITION");
        const whenTrue = this.mouth(block);
        const whenFalse = block.opcode === "control_if" ? [] : this.mouth(block, 2);
        return [{ opcode: "IF", condition, whenTrue, whenFalse }];
      }
      case "control_repeat":
        return [{ opcode: "REPEAT", times: this.slot(block, "TIMES"), ...this.loop(block) }];
      case "control_for_each": {
        const variable = this.variable(block, "VARIABLE");
        return [{ opcode: "FOR_EACH", times: this.slot(block, "VALUE"), variable, ...this.loop(block) }];
      }
      case "control_forever":
        // A loop without end is a WHILE whose condition is constantly true, so it needs no node of
        // its own.
        return [{ opcode: "WHILE", condition: constant(true), isUntil: false, ...this.loop(block) }];
      case "control_while":
      case "control_repeat_until": {
        const isUntil = block.opcode === "control_repeat_until";
        return [{ opcode: "WHILE", condition: this.slot(block, "CONDITION"), isUntil, ...this.loop(block) }];
      }
      case "control_wait":
        // Waiting gives up the turn even in warp, unlike the end of a loop's round.
        script.yields = true;
        return [{ opcode: "WAIT", seconds: this.slot(block, "DURATION"), isWarp: script.isWarp, blockId: block.id }];
      case "control_wait_until":
        script.yields = true;
        return [{ opcode: "WAIT_UNTIL", condition: this.slot(block, "CONDITION"), blockId: block.id }];
      case "control_all_at_once":
        return this.allAtOnce(block);
      case "control_stop":
        // Only this option ends the script by a plain RETURN. The others leave the switch and run
        // through the block's function.
        if (block.fields.STOP_OPTION?.value === "this script") return [{ opcode: "RETURN", value: null }];
        break;
      case "procedures_return":
        return [{ opcode: "RETURN", value: this.slot(block, "VALUE") }];
      case "data_setvariableto":
        return [
          { opcode: "SET_VARIABLE", variable: this.variable(block, "VARIABLE"), value: this.slot(block, "VALUE") },
        ];
      case "data_changevariableby":
        return [this.changeVariable(block)];
      case "procedures_call":
      case "procedures_call_with_return":
        return [this.getProcedureInfo(block)];
    }
    // A translation comes first, then the block's function. Only a block with neither is dropped
    // if hidden, or else stops the compilation.
    const operation = this.operation(block);
    if (operation) return [operation];
    if (Object.hasOwn(this.runtime._primitives, block.opcode)) return [this.call(block)];
    // Of old projects; they never did anything here.
    if (catalogEntry(block.opcode)?.hidden) return [];
    throw new Error(`IR: Unknown stacked block: ${block.opcode}`);
  }

  /**
   * `roundEnd` also sets flags on the script, so it has to be called once for each loop, while
   * `isWarp` still fits the place.
   */
  private loop(block: BlockRecord): { body: StackedBlock[]; roundEnd: RoundEnd; blockId: string } {
    return { body: this.mouth(block), roundEnd: this.roundEnd(), blockId: block.id };
  }

  /** The mouth runs without screen refresh. */
  private allAtOnce(block: BlockRecord): StackedBlock[] {
    const { script } = this;
    const wasWarp = script.isWarp;
    // Loops and calls in the mouth read this flag while they are built. It is put back afterwards,
    // so blocks behind the mouth keep their own mode, also when such mouths are nested.
    script.isWarp = true;
    const body = this.mouth(block);
    script.isWarp = wasWarp;
    return body;
  }

  /**
   * Written as setting the variable to the input plus its old value. With a constant of -1 in
   * front, the translation of the addition makes a subtraction of it.
   */
  private changeVariable(block: BlockRecord): StackedBlock {
    const variable = this.variable(block, "VARIABLE");
    // The old value is read last, since the input may change it.
    const inputs: Input[] = [this.slot(block, "VALUE"), { opcode: "VARIABLE", variable, type: UNKNOWN }];
    const value: Input = {
      opcode: "OPERATION",
      block: "operator_add",
      inputs,
      fields: {},
      variable: null,
      type: InputType.NUMBER,
    };
    return { opcode: "SET_VARIABLE", variable, value };
  }

  // ---- inputs ----

  /** What stands in a slot; an empty one counts as the empty text. */
  private slot(block: BlockRecord, name: string): Input {
    const id = block.inputs[name]?.block;
    // A block met before counts as absent, which ends a circle through inputs. The slot then falls
    // back to its field, or to the empty text.
    const inner = id && !this.met.has(id) ? this.blocks.getBlock(id) : undefined;
    // Old files hold some menus as fields.
    return inner ? this.input(inner) : constant(block.fields[name]?.value);
  }

  private input(block: BlockRecord): Input {
    // Constants are not noted as met, so one that several slots refer to is read each time.
    if (isConstant(block)) return constant(constantOf(block));
    // Must come before the block's own slots are read, or a reporter inside itself would never
    // end.
    this.met.add(block.id);
    const input = this.reporter(block);
    input.blockId = block.id;
    return input;
  }

  private reporter(block: BlockRecord): Input {
    switch (block.opcode) {
      case "data_variable":
        return { opcode: "VARIABLE", variable: this.variable(block, "VARIABLE"), type: UNKNOWN };
      case "argument_reporter_string_number":
      case "argument_reporter_boolean": {
        // With the names a, b, a, a reporter of "a" gets index 2.
        const isBoolean = block.opcode === "argument_reporter_boolean";
        // Of arguments with the same name the last counts.
        const index = this.script.arguments.lastIndexOf(String(block.fields.VALUE?.value));
        // Outside the custom block that has this argument there is no value, so a constant stands
        // in for it.
        if (index < 0) return constant(isBoolean ? false : 0);
        return { opcode: "ARGUMENT", index, isBoolean, type: isBoolean ? InputType.BOOLEAN : UNKNOWN };
      }
      case "procedures_call":
      case "procedures_call_with_return":
        return this.getProcedureInfo(block);
    }
    const operation = this.operation(block);
    if (operation) return operation;
    if (Object.hasOwn(this.runtime._primitives, block.opcode)) return this.call(block);
    throw new Error(`IR: Unknown input: ${block.opcode}`);
  }

  /** A block with a translation, unless someone has put another function in its place. */
  private operation(block: BlockRecord): (Input & { opcode: "OPERATION" }) | null {
    const translation = translationOf(block.opcode);
    const run = this.runtime._primitives[block.opcode];
    // The function registered now must be one of the core's. If it was replaced, null makes the
    // caller use that function instead.
    if (!translation || !run || !this.runtime.coreFunctions.has(run)) return null;
    const hasList = catalogEntry(block.opcode)?.fields.some(({ name }) => name === "LIST");
    const variable = hasList ? this.variable(block, "LIST") : null;
    // The order of `slots` gives the inputs their numbers, which the translation later uses to ask
    // for their code.
    const inputs = translation.slots.map((name) => this.slot(block, name));
    const fields = fieldArguments(block);
    // A type that depends on the inputs cannot be told yet; NUMBER stands there until the
    // optimizer refines it.
    const type = typeof translation.type === "number" ? translation.type : InputType.NUMBER;
    return { opcode: "OPERATION", block: block.opcode, inputs, fields, variable, type };
  }

  /** Any other block runs through its function. */
  private call(block: BlockRecord): BlockCall {
    const { script, runtime } = this;
    // Without a prototype, a slot's name cannot run into an inherited member.
    const args: Record<string, Input> = Object.create(null);
    for (const name of valueSlots(block)) args[name] = this.slot(block, name);
    const mouths = new Map<number, StackedBlock[]>();
    for (const name of Object.keys(block.inputs)) {
      if (!isMouth(block.opcode, name)) continue;
      // "SUBSTACK" leaves an empty rest, which reads as 0 and so becomes 1, and "SUBSTACK2" gives
      // 2.
      const number = Number(name.slice("SUBSTACK".length)) || 1;
      mouths.set(number, this.mouth(block, number));
    }
    const isCore = runtime.coreFunctions.has(runtime._primitives[block.opcode]!);
    // Core blocks wait only if listed. Others are supposed to wait unless their prefix is known to
    // be swift.
    const waits = isCore ? waitingBlocks.has(block.opcode) : !swiftExtensions.test(block.opcode);
    if (waits) script.yields = true;
    // A block with mouths is treated like a loop: `roundEnd` is asked for its flags too, and even
    // "yield when stuck" makes the script yield.
    if (mouths.size > 0 && this.roundEnd() !== "go on") script.yields = true;
    return {
      opcode: "BLOCK",
      block: block.opcode,
      args,
      fields: fieldArguments(block),
      waits,
      isWarp: script.isWarp,
      mouths,
      type: isCore ? UNKNOWN : this.foreignType,
      blockId: block.id,
    };
  }

  /** What a call of a custom block comes to. */
  getProcedureInfo(block: BlockRecord): Call {
    const { script, blocks } = this;
    const code = this.procedureCode(block);
    const parameters = blocks.getProcedureParameters(code, block.mutation);
    const nothing: Call = { opcode: "NOP", type: InputType.OTHER_TEXT };
    if (!parameters) return nothing;
    // An argument without a block gets the parameter's default, or the empty text if there is
    // none.
    const values = parameters.ids.map((id, i) =>
      block.inputs[id]?.block ? this.slot(block, id) : constant(parameters.defaults[i] ?? ""),
    );
    // Asked before the custom blocks, so an addon's block wins over a definition with the same
    // code.
    if (this.runtime.getAddonBlock(code)) {
      script.yields = true;
      const args: Record<string, Input> = Object.create(null);
      parameters.names.forEach((name, i) => {
        args[name] = values[i]!;
      });
      const { isWarp } = script;
      return { opcode: "ADDON_CALL", code, arguments: args, blockId: block.id, isWarp, type: UNKNOWN };
    }
    const procedure = blocks.getProcedure(code);
    if (!procedure) return nothing;
    // Warp is passed on to what is called: "jump %s" called from a warp script is "Wjump %s", even
    // if the block itself does not ask for it.
    const variant = `${script.isWarp || procedure.warp ? "W" : "Z"}${code}`;
    if (!script.dependedProcedures.includes(variant)) script.dependedProcedures.push(variant);
    // A block that calls itself outside warp gives up its turn first, so that deep or endless
    // recursion does not hold up everything else.
    const yieldsFirst = !script.isWarp && script.isProcedure && code === script.procedureCode;
    if (yieldsFirst) script.yields = true;
    return {
      opcode: "PROCEDURE_CALL",
      code,
      variant,
      arguments: values,
      yieldsFirst,
      type: UNKNOWN,
      blockId: block.id,
    };
  }

  /**
   * An ordinary call names its block in the mutation, the one with a return value in a slot, which
   * has to hold a constant.
   */
  private procedureCode(block: BlockRecord): string {
    if (block.opcode === "procedures_call") return String(block.mutation?.proccode ?? "");
    const name = this.slot(block, "PROCEDURE");
    // Which block is meant shows only when the script runs.
    if (name.opcode !== "CONSTANT") throw new Error(`IR: Unknown input: ${block.opcode}`);
    return String(name.value);
  }

  // ---- variables ----

  /** The variable or list that a field names. Fields that lead to the same one give the same object. */
  private variable(block: BlockRecord, fieldName: "VARIABLE" | "LIST"): Reference {
    const field = block.fields[fieldName];
    const name = String(field?.value ?? "");
    const type = variableFieldTypes[fieldName] === LIST ? LIST : SCALAR;
    // The id goes first, and name and type serve only if it is missing or leads nowhere.
    const known =
      (field?.id ? this.target.lookupVariableById(field.id) : undefined) ??
      this.target.lookupVariableByNameAndType(name, type);
    // Fields with different names but the same found variable share the key. Without one, the type
    // is part of it, so a list and a variable of one name stay apart.
    const key = known ? `id ${known.id}` : `${type} ${name}`;
    let reference = this.references.get(key);
    if (!reference) {
      // A field's id is kept even if nothing was found under it, and null means that there is only
      // the name.
      const id = known?.id ?? field?.id ?? null;
      reference = { key, id, name, isList: type === LIST, isCloud: known?.isCloud ?? false };
      this.references.set(key, reference);
    }
    return reference;
  }
}
