import type { ScriptFactory } from "../engine/compiled-data.ts";
import type { Runtime } from "../engine/runtime.ts";
import type { Target } from "../model/target.ts";
import { createLogger } from "../util/logger.ts";
import { inlinedBody } from "./inlining.ts";
import type {
  BlockCall,
  IntermediateRepresentation,
  IntermediateScript,
  ProcedureCall,
  StackedBlock,
} from "./intermediate.ts";
import { textLiteral } from "./literal.ts";
import { indent, LoopWriter } from "./loop-writer.ts";
import { scopedEval } from "./scoped-eval.ts";

const log = createLogger("vm");

/** Custom blocks that call themselves leave the language's own stack at this depth. */
const DEEPEST = 1000;

/** Writes one script, or one custom block, as code. */
export class JSGenerator extends LoopWriter {
  private lines: string[] = [];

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

  protected override stack(blocks: readonly StackedBlock[]): string[] {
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
        this.add(...this.loop(block));
        break;
      case "WAIT":
        this.add(`yield wait(thread, ${this.number(block.seconds)} * 1000, ${block.isWarp});`);
        break;
      case "WAIT_UNTIL":
        this.add(`while (!${this.boolean(block.condition)}) {`, "  waitIdly(thread);", "  yield;", "}");
        break;
      case "RETURN":
        this.add(...this.writeBack());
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
        // A custom block that ends with a call of itself may go on forever, so the call takes its place.
        else if (block.isLast && this.representation.procedures[block.variant]?.yields) {
          this.add(`return muteCall(${this.procedureStart(block)});`);
        } else this.add(`${this.raw(block)};`);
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
}
