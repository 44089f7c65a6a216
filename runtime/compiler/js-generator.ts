import type { ScriptFactory } from "../engine/compiled-data.ts";
import type { Runtime } from "../engine/runtime.ts";
import type { Target } from "../model/target.ts";
import { toNumber } from "../util/cast.ts";
import { createLogger } from "../util/logger.ts";
import { Effects, usedByCalls } from "./effects.ts";
import { inlinedBody } from "./inlining.ts";
import { INTEGER, InputType, isAlways } from "./input-type.ts";
import { Held, InputWriter } from "./input-writer.ts";
import type {
  BlockCall,
  Input,
  IntermediateRepresentation,
  IntermediateScript,
  LoopBlock,
  ProcedureCall,
  Reference,
  StackedBlock,
} from "./intermediate.ts";
import { literal, textLiteral } from "./literal.ts";
import { scopedEval } from "./scoped-eval.ts";

const log = createLogger("vm");

/** Rounds that a loop without screen refresh runs before it looks at the clock, where the warp timer is on. */
const ROUNDS = 256;
/** Custom blocks that call themselves leave the language's own stack at this depth. */
const DEEPEST = 1000;

const indent = (lines: readonly string[]): string[] => lines.map((line) => `  ${line}`);

/** Writes one script, or one custom block, as code. */
export class JSGenerator extends InputWriter {
  private lines: string[] = [];
  /** What is to be done before the present loop is left: its variables go back to where others see them. */
  private writeBack: readonly string[] = [];

  constructor(
    script: IntermediateScript,
    representation: IntermediateRepresentation,
    private readonly target: Target,
  ) {
    super(script, representation);
  }

  compile(): ScriptFactory {
    const source = this.getSourceCode();
    const { debug, testingApparatus } = this.target.runtime as Runtime;
    if (debug) log.info(source);
    testingApparatus?.report(source);
    return scopedEval(source) as ScriptFactory;
  }

  /** A function expression in brackets: thread -> the script's function, a generator function when it can yield. */
  getSourceCode(): string {
    const { script } = this;
    if (script.customCode?.includes("yield")) script.yields = true;
    return this.createScriptFactory(script.isProcedure ? this.procedure() : this.entry());
  }

  private createScriptFactory(body: readonly string[]): string {
    const name = this.script.isProcedure ? "procedure" : "script";
    const lines = ["const { target, util } = thread;", "const { runtime } = util;", ...body];
    return `(function ${name}(thread) {\n${indent(lines).join("\n")}\n})`;
  }

  private get keyword(): string {
    return this.script.yields ? "function*" : "function";
  }

  private entry(): string[] {
    const stack = this.script.stack ?? [];
    const hat = stack[0]?.opcode === "HAT" ? stack[0] : null;
    const test = hat && `if (!runtime.hatFires(thread, ${textLiteral(hat.block)}, ${this.raw(hat.condition)})) return;`;
    if (!hat || this.mayYield(hat.condition)) {
      const body = this.body(hat ? stack.slice(1) : stack, test ?? undefined);
      return [...this.setup, `return ${this.keyword} () {`, ...indent(body), "};"];
    }
    // Edge-activated hats are tested in every frame, so a test that fails must not cost the whole script's setup.
    const outer = this.setup;
    this.setup = [];
    const body = this.body(stack.slice(1));
    const inner = [test!, ...this.setup, `return (${this.keyword} () {`, ...indent(body), "})();"];
    return [...outer, "return () => {", ...indent(inner), "};"];
  }

  private procedure(): string[] {
    const { script } = this;
    const names = this.argumentNames;
    const stack = script.stack ?? [];
    const body = this.body(stack);
    if (!this.isSelfCalling(script)) {
      return [...this.setup, `return ${this.keyword} self(${names.join(", ")}) {`, ...indent(body), "};"];
    }
    this.isDeep = true;
    const deepBody = this.body(stack);
    return [
      ...this.setup,
      `const self = function (${[...names, "depth = 0"].join(", ")}) {`,
      `  if (depth > ${DEEPEST}) return runDeep(self.deep(${names.join(", ")}));`,
      ...indent(body),
      "};",
      `self.deep = function* (${names.join(", ")}) {`,
      ...indent(deepBody),
      "};",
      "return self;",
    ];
  }

  private body(stack: readonly StackedBlock[], ...first: (string | undefined)[]): string[] {
    const { customCode } = this.script;
    const written = customCode === null ? this.stack(stack) : customCode.split("\n");
    const lines = [...first.filter((line) => line !== undefined), ...written];
    const names = this.kept;
    this.kept = [];
    // Blocks that may wait leave their value here while it is looked at.
    if (lines.some((line) => line.includes("(result = "))) names.push("result");
    return names.length > 0 ? [`let ${names.join(", ")};`, ...lines] : lines;
  }

  // ---- stacked blocks ----

  private add(...lines: string[]): void {
    this.lines.push(...lines);
  }

  /** The lines that `write` adds. */
  private capture(write: () => void): string[] {
    const outer = this.lines;
    const lines: string[] = [];
    this.lines = lines;
    write();
    this.lines = outer;
    return lines;
  }

  private stack(blocks: readonly StackedBlock[]): string[] {
    return this.capture(() => {
      for (const block of blocks) this.stackedBlock(block);
    });
  }

  private stackedBlock(block: StackedBlock): void {
    switch (block.opcode) {
      case "SET_VARIABLE":
        this.add(this.setVariable(block.variable, block.value));
        break;
      case "IF":
        this.add(`if (${this.boolean(block.condition)}) {`, ...indent(this.stack(block.whenTrue)));
        if (block.whenFalse.length > 0) this.add("} else {", ...indent(this.stack(block.whenFalse)));
        this.add("}");
        break;
      case "REPEAT":
      case "FOR_EACH":
      case "WHILE":
        this.loop(block);
        break;
      case "WAIT":
        this.add(`yield wait(thread, ${this.number(block.seconds)} * 1000, ${block.isWarp});`);
        break;
      case "WAIT_UNTIL":
        this.add(`while (!${this.boolean(block.condition)}) {`, "  waitIdly(thread);", "  yield;", "}");
        break;
      case "RETURN":
        this.add(...this.writeBack);
        this.add(block.value ? `return ${this.exact(block.value)};` : "return;");
        break;
      case "REPORT":
        this.add(`report(thread, ${textLiteral(block.blockId)}, ${this.raw(block.value)});`);
        break;
      case "BLOCK":
        if (block.mouths.size > 0) this.blockWithMouths(block);
        else this.add(`${this.raw(block)};`);
        break;
      case "PROCEDURE_CALL": {
        const body = this.isBusy ? inlinedBody(block, this.representation) : null;
        if (body) this.inline(block, body);
        else this.add(`${this.raw(block)};`);
        break;
      }
      case "HAT":
      case "NOP":
        break;
      default:
        this.add(`${this.raw(block)};`);
    }
  }

  /** The custom block's body in place of its call. */
  private inline(call: ProcedureCall, body: readonly StackedBlock[]): void {
    const names = call.arguments.map((input) => {
      const name = this.newName("a");
      this.add(`const ${name} = ${this.exact(input)};`);
      return name;
    });
    const outer = this.argumentNames;
    this.argumentNames = names;
    this.add(...this.stack(body));
    this.argumentNames = outer;
  }

  /** The block is called, runs the mouth that it asks for, and comes back after a loop's mouth. */
  private blockWithMouths(block: BlockCall): void {
    const branch = this.newName("branch");
    const context = this.newName("context");
    const lines = [`thread.compatibilityStackFrame = ${context};`, `${this.call(block, "callBlockAgain")};`];
    lines.push(`${branch} = takeBranch(thread);`, `${context} = thread.compatibilityStackFrame;`);
    for (const [number, mouth] of block.mouths) {
      lines.push(`if (${branch}?.number === ${number}) {`, ...indent(this.stack(mouth)), "}");
    }
    if (!block.isWarp) lines.push(`if (${branch}?.isLoop) yield;`);
    else if (this.script.warpTimer) lines.push(`if (${branch}?.isLoop && isStuck(thread)) yield;`);
    this.add(`let ${branch}, ${context} = null;`, "do {", ...indent(lines), `} while (${branch}?.isLoop);`);
  }

  // ---- loops ----

  private loop(loop: LoopBlock): void {
    const effects = new Effects(this.representation);
    effects.add({ ...loop, roundEnd: "go on" });
    const foreign = effects.isOpen ? null : usedByCalls(effects.calls, this.representation);
    if (foreign === null || this.held.size > 0 || loop.roundEnd === "yield") this.plainLoop(loop);
    else if (loop.roundEnd === "go on") this.holdVariables(effects, foreign, () => this.plainLoop(loop));
    else this.loopInPieces(loop, effects, foreign);
  }

  private plainLoop(loop: LoopBlock): void {
    const head = this.loopHead(loop);
    const lines = this.stack(loop.body);
    if (loop.roundEnd === "yield") lines.push("yield;");
    else if (loop.roundEnd === "yield when stuck") lines.push("if (isStuck(thread)) yield;");
    this.add(...head, ...indent(lines), "}");
  }

  private loopHead(loop: LoopBlock): string[] {
    if (loop.opcode === "WHILE") return [`while (${this.condition(loop)}) {`];
    const round = this.newName("i");
    const end = this.newName("n");
    const times = loop.opcode === "REPEAT" ? this.rounds(loop.times) : this.number(loop.times);
    const head = `for (let ${round} = 0, ${end} = ${times}; ${round} < ${end}; ${round}++) {`;
    return loop.opcode === "FOR_EACH" ? [head, `  ${this.setTo(loop.variable, `${round} + 1`)}`] : [head];
  }

  private condition(loop: LoopBlock & { opcode: "WHILE" }): string {
    const code = this.boolean(loop.condition);
    return loop.isUntil ? `!${code}` : code;
  }

  private rounds(times: Input): string {
    if (times.opcode === "CONSTANT") return literal(Math.round(toNumber(times.value)));
    return isAlways(times.type, INTEGER) ? this.number(times) : `Math.round(${this.number(times)})`;
  }

  /**
   * Many rounds run as a plain loop, then the clock is asked. Loops that can yield in each round are several times
   * slower, and others could see their variables.
   */
  private loopInPieces(loop: LoopBlock, effects: Effects, foreign: ReadonlySet<string>): void {
    const left = this.newName("left");
    if (loop.opcode === "WHILE") {
      const goesOn = this.newName("goesOn");
      const piece = () => {
        this.add(`for (let ${left} = ${ROUNDS}; ${left} > 0; ${left}--) {`);
        this.add(`  ${goesOn} = ${this.condition(loop)};`, `  if (!${goesOn}) break;`);
        this.add(...indent(this.stack(loop.body)), "}");
      };
      this.add(`for (let ${goesOn} = true; ${goesOn}; ) {`);
      this.add(...indent(this.capture(() => this.holdVariables(effects, foreign, piece))));
      this.add(`  if (${goesOn} && isStuck(thread)) yield;`, "}");
      return;
    }
    const round = this.newName("i");
    const end = this.newName("n");
    const times = loop.opcode === "REPEAT" ? this.rounds(loop.times) : this.number(loop.times);
    const piece = () => {
      this.add(`for (let ${left} = ${ROUNDS}; ${left} > 0 && ${round} < ${end}; ${left}--, ${round}++) {`);
      if (loop.opcode === "FOR_EACH") this.add(`  ${this.setTo(loop.variable, `${round} + 1`)}`);
      this.add(...indent(this.stack(loop.body)), "}");
    };
    this.add(`for (let ${round} = 0, ${end} = ${times}; ${round} < ${end}; ) {`);
    this.add(...indent(this.capture(() => this.holdVariables(effects, foreign, piece))));
    this.add("  if (isStuck(thread)) yield;", "}");
  }

  /** Within `write`, variables that only this piece of the script can see stand in names of their own. */
  private holdVariables(effects: Effects, foreign: ReadonlySet<string>, write: () => void): void {
    const writeBack: string[] = [];
    for (const variable of effects.used.values()) {
      const { key, isList } = variable;
      // A list stays the same object, whoever changes its items.
      if (isList) this.holdList(variable);
      else if (!foreign.has(key)) {
        const place = `${this.variable(variable)}.value`;
        const { name, state } = this.holdVariable(variable, place, effects.readFirst.get(key));
        if (effects.written.has(key)) {
          writeBack.push(`if (${state} > 0) ${place} = ${state} > 1 ? "" + ${name} : ${name};`);
        }
      }
    }
    this.writeBack = writeBack;
    this.isBusy = true;
    write();
    this.isBusy = false;
    this.add(...writeBack);
    this.writeBack = [];
    this.held.clear();
  }

  private holdList(list: Reference): void {
    const name = this.newName("l");
    this.add(`const ${name} = ${this.items(list)};`);
    this.held.set(list.key, { name, state: "" });
  }

  private holdVariable(variable: Reference, place: string, typeRead: number | undefined) {
    const [name, state] = [this.newName("v"), this.newName("s")];
    if (typeRead === undefined) {
      // Its old value is of no interest, and a number does not disturb the numbers to come.
      this.add(`let ${name} = 0, ${state} = ${Held.NOT};`);
    } else if (isAlways(typeRead, InputType.NUMBER | InputType.NUMBER_TEXT)) {
      this.add(`let ${name} = +${place}, ${state} = typeof ${place} === "string" ? 2 : 1;`);
    } else {
      this.add(`let ${name} = ${place}, ${state} = isNumberText(${name}) ? 2 : 1;`);
      this.add(`if (${state} > 1) ${name} = +${name};`);
    }
    const held = { name, state };
    this.held.set(variable.key, held);
    return held;
  }
}
