import type { ScriptFactory } from "../engine/compiled-data.ts";
import type { Runtime } from "../engine/runtime.ts";
import type { Target } from "../model/target.ts";
import { createLogger } from "../util/logger.ts";
import { inlinedBody } from "./inlining.ts";
import {
  type BlockCall,
  countBlocks,
  type Input,
  type IntermediateRepresentation,
  type IntermediateScript,
  type ProcedureCall,
  type StackedBlock,
} from "./intermediate.ts";
import { InterruptibleWriter, limits } from "./interruptible-writer.ts";
import { textLiteral } from "./literal.ts";
import { indent } from "./loop-writer.ts";
import { Places } from "./places.ts";
import { scopedEval } from "./scoped-eval.ts";

const log = createLogger("vm");

/** How much of the language's own stack a custom block may fill that calls itself; less than half of the usual size. */
const STACK_PLACES = 50_000;

/** Writes one script, or one custom block, as code. */
export class JSGenerator extends InterruptibleWriter {
  constructor(
    script: IntermediateScript,
    representation: IntermediateRepresentation,
    private readonly target: Target,
  ) {
    super(script, representation);
  }

  compile(): ScriptFactory {
    const { isProcedure, isWarp, yields } = this.script;
    const frame = isProcedure ? `args: [${this.argumentNames.join(", ")}], isWarp: ${isWarp}` : "";
    if (yields) this.places = new Places(frame);
    const source = this.getSourceCode();
    const blocks = this.places?.blocks;
    const { debug, testingApparatus } = this.target.runtime as Runtime;
    if (debug) log.info(source);
    testingApparatus?.report(source);
    const factory = scopedEval(source) as (...values: unknown[]) => ReturnType<ScriptFactory>;
    return blocks ? (thread) => factory(thread, blocks) : factory;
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
    const inputs = this.places ? "thread, blocks" : "thread";
    return `(function ${name}(${inputs}) {\n${indent(lines).join("\n")}\n})`;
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
      return [...this.setup, ...this.result("()", body)];
    }
    // Edge-activated hats are tested in every frame, so a test that fails must not cost the whole script's setup.
    const outer = this.setup;
    this.setup = [];
    const body = this.body(stack.slice(1));
    const inner = [test!, ...this.setup, `return (${this.keyword} () {`, ...indent(body), "})();"];
    return [...outer, "return () => {", ...indent(inner), "};"];
  }

  private procedure(): string[] {
    const { script, argumentNames: names } = this;
    if (script.isInterruptible) return this.withLive(names, () => this.interruptibleProcedure());
    const body = this.body(script.stack ?? []);
    return [...this.setup, ...this.result(`self(${names.join(", ")})`, body)];
  }

  private result(head: string, body: readonly string[]): string[] {
    const { customCode, yields } = this.script;
    const [start, end] = customCode !== null && yields ? ["foreign(", ")"] : ["", ""];
    return [`return ${start}${this.keyword} ${head} {`, ...indent(body), `}${end};`];
  }

  private interruptibleProcedure(): string[] {
    const { script, argumentNames: names } = this;
    const stack = script.undisturbedStack ?? script.stack ?? [];
    const functions = script.isRecursive ? this.recursiveFunctions(stack) : [{ name: "self", lines: this.body(stack) }];
    const rest = this.lines(() => this.resumed(script.stack ?? []));
    const state = [...this.everLive];
    const own = state.filter((name) => !names.includes(name));
    const declaration = own.length > 0 ? [`let ${own.map((name) => `${name} = 0`).join(", ")};`] : [];
    const depth = script.isRecursive ? ["depth = 0"] : [];
    return [
      ...this.setup,
      ...functions.flatMap(({ name, start = [], lines }) => [
        `const ${name} = function (${[...names, ...depth].join(", ")}) {`,
        ...indent([...start, ...declaration, ...lines]),
        "};",
      ]),
      "const rest = function (state, value) {",
      ...indent([`let { ${["at", ...state].join(", ")} } = state;`, ...rest]),
      "};",
      "return self;",
    ];
  }

  /**
   * A small block is written several times, each calling the next one and the last the first: only the first has to ask
   * how deep it is, and the language can join them. With numbers, most of their time would go into casts.
   */
  private recursiveFunctions(stack: readonly StackedBlock[]): { name: string; start?: string[]; lines: string[] }[] {
    const { script, argumentNames: names } = this;
    const size = countBlocks(stack);
    const copies = size > 60 ? 1 : size > 30 ? 2 : 3;
    const write = (first: string, blocks: readonly StackedBlock[], count: number) => {
      const all = Array.from({ length: count }, (_, i) => (i ? `${first}${i}` : first));
      return all.map((name, i) => {
        this.ownName = all[(i + 1) % count]!;
        const lines = this.body(blocks);
        return { name, start: i ? [] : [this.depthTest(count)], lines };
      });
    };
    const { numbers } = script;
    const general = write("self", stack, numbers ? 1 : copies);
    const quick = numbers ? write("quick", numbers.stack, copies) : [];
    this.ownName = "self";
    if (numbers) {
      const areNumbers = numbers.indexes.map((i) => `typeof ${names[i]} === "number" && ${names[i]} === ${names[i]}`);
      general[0]!.start.unshift(`if (${areNumbers.join(" && ")}) return quick(${[...names, "depth"].join(", ")});`);
    }
    return [...quick, ...general];
  }

  /** Stands in one of so many functions that call one another. */
  private depthTest(count: number): string {
    // Each name takes its place on the language's own stack.
    const deepest = Math.min(limits.depth, Math.floor(STACK_PLACES / (this.nameCount + 30)));
    // Calls that branch out make many more on the way from one of these levels to the next.
    const isLate = this.script.warpTimer ? ` || ((depth & 7) > ${7 - count} && ${this.isStuck(8)})` : "";
    return `if (depth > ${deepest}${isLate}) ${this.interrupt(0)}`;
  }

  private body(stack: readonly StackedBlock[], ...first: (string | undefined)[]): string[] {
    const { customCode } = this.script;
    return this.lines(() => {
      const written = customCode === null ? this.stack(stack) : customCode.split("\n");
      return [...first.filter((line) => line !== undefined), ...written];
    });
  }

  /** A function's lines, with the names that they use. */
  private lines(write: () => string[]): string[] {
    const lines = write();
    const names = this.kept;
    this.kept = [];
    // Blocks that may wait leave their value here while it is looked at.
    if (lines.some((line) => line.includes("(result = "))) names.push("result");
    return names.length > 0 ? [`let ${names.join(", ")};`, ...lines] : lines;
  }

  // ---- stacked blocks ----

  protected override stackedBlock(block: StackedBlock): string[] {
    switch (block.opcode) {
      case "SET_VARIABLE":
        return [this.setVariable(block.variable, block.value)];
      case "KEEP":
        return this.keepForLater(block);
      case "IF":
        return this.choice(block);
      case "REPEAT":
      case "FOR_EACH":
      case "WHILE":
        return this.loop(block);
      case "BREAK":
        return ["break;"];
      case "WAIT":
        return [this.giveTurn(block.blockId, `wait(thread, ${this.number(block.seconds)} * 1000, ${block.isWarp})`)];
      case "WAIT_UNTIL":
        return [
          `while (!${this.boolean(block.condition)}) {`,
          "  waitIdly(thread);",
          `  ${this.giveTurn(block.blockId)}`,
          "}",
        ];
      case "END_ROUND":
        return [this.giveTurn(block.blockId)];
      case "RETURN":
        return [block.value ? `return ${this.exact(block.value)};` : "return;"];
      case "REPORT":
        return [`report(thread, ${textLiteral(block.blockId)}, ${this.reported(block.value)});`];
      case "BLOCK":
        return block.mouths.size > 0 ? this.blockWithMouths(block) : [`${this.raw(block)};`];
      case "PROCEDURE_CALL":
        return this.stackedCall(block);
      case "HAT":
      case "NOP":
        return [];
      default:
        return [`${this.raw(block)};`];
    }
  }

  /** Calls may give nothing, and then nothing is shown. */
  private reported(input: Input): string {
    return input.opcode === "OPERATION" ? this.exact(input) : this.raw(input);
  }

  private stackedCall(call: ProcedureCall): string[] {
    const { script, representation } = this;
    const body = this.isBusy ? inlinedBody(call, representation) : null;
    if (body) return this.inlined(call, body);
    const callee = representation.procedures[call.variant];
    if (script.isInterruptible && callee?.isInterruptible) return this.interruptibleCall(call);
    // Without screen refresh and warp timer, endless calls come to their end only on the stack.
    if (!call.isLast || !callee?.yields || (script.isWarp && !script.warpTimer)) return [`${this.raw(call)};`];
    // A custom block that ends with a call of itself may go on forever, so the call takes its place.
    const letOthers = call.yieldsFirst ? [] : [`if (${this.isStuck()}) {`, `  ${this.giveTurn(call.blockId)}`, "}"];
    return [...letOthers, `return muteCall(${this.procedureStart(call)});`];
  }

  /** The custom block's body in place of its call. */
  private inlined(call: ProcedureCall, body: readonly StackedBlock[]): string[] {
    const names = call.arguments.map(() => this.newName("a"));
    const lines = call.arguments.map((input, i) => `const ${names[i]} = ${this.exact(input)};`);
    const outer = this.argumentNames;
    this.argumentNames = names;
    lines.push(...this.stack(body));
    this.argumentNames = outer;
    return lines;
  }

  /** The block is called, runs the mouth that it asks for, and comes back after a loop's mouth. */
  private blockWithMouths(block: BlockCall): string[] {
    const branch = this.newName("branch");
    const context = this.newName("context");
    this.places?.know(block.blockId!, `{ context: ${context}, isLoop: ${branch}?.isLoop }`);
    const lines = [`${this.call(block, context)};`];
    lines.push(`${branch} = takeBranch(thread);`, `${context} = thread.compatibilityStackFrame;`);
    for (const [number, mouth] of block.mouths) {
      lines.push(`if (${branch}?.number === ${number}) {`, ...indent(this.stack(mouth)), "}");
    }
    const ask = block.isWarp ? ` && ${this.isStuck()}` : "";
    if (!block.isWarp || this.script.warpTimer) {
      lines.push(`if (${branch}?.isLoop${ask}) {`, `  ${this.giveTurn(block.blockId)}`, "}");
    }
    return [`let ${branch}, ${context} = null;`, "do {", ...indent(lines), `} while (${branch}?.isLoop);`];
  }
}
