import { toText } from "../util/cast.ts";
import { VirtualMachine } from "../vm.ts";
import { variableId } from "./build.ts";

export interface Run {
  vm: VirtualMachine;
  /** Frames until nothing ran any more. */
  frames: number;
  /** A variable's value as text; lists as arrays of texts. */
  read(name: string, spriteName?: string): string | string[];
  /** What was said, in order. */
  said: string[];
  errors: unknown[];
}

const FRAME = 1000 / 30;

/** A runtime whose clock moves one frame per step, so that waits take no time. */
export async function openProject(
  project: unknown,
  { compiled = false } = {},
): Promise<Run & { step(): Promise<void> }> {
  const vm = new VirtualMachine();
  const { runtime } = vm;
  let time = 1_000_000;
  runtime.now = () => time;
  runtime.ioDevices.clock.resetProjectTimer();
  vm.setCompilerOptions({ enabled: compiled });
  const said: string[] = [];
  const errors: unknown[] = [];
  vm.on("SAY", (_target, _kind, text) => said.push(text));
  vm.on("SCRIPT_ERROR", (_thread, error) => errors.push(error));
  vm.on("COMPILE_ERROR", (_target, error) => errors.push(error));
  await vm.loadProject(project);
  const result = {
    vm,
    frames: 0,
    said,
    errors,
    read(name: string, spriteName = "Stage") {
      const targets = runtime.targets.filter((target) => target.isOriginal);
      const target = targets.find((each) => each.getName() === spriteName)!;
      const variable = target.lookupVariableById(variableId(name));
      const value = variable?.value;
      return Array.isArray(value) ? value.map(toText) : toText(value);
    },
    async step() {
      time += FRAME;
      runtime._step();
      result.frames++;
      // Promises of blocks settle between frames.
      await new Promise((resolve) => setImmediate(resolve));
    },
  };
  return result;
}

/** Presses the green flag and lets the project run until it is done. */
export async function runProject(project: unknown, options?: { compiled?: boolean; maxFrames?: number }): Promise<Run> {
  const run = await openProject(project, options);
  run.vm.greenFlag();
  do await run.step();
  while (run.vm.runtime.threads.length > 0 && run.frames < (options?.maxFrames ?? 1000));
  return run;
}

/** All variables and lists, texts told from numbers. */
export const valuesOf = (run: Run): string =>
  JSON.stringify(
    run.vm.runtime.targets.flatMap((target) =>
      Object.values(target.variables).map(({ name, value }) => [
        name,
        Array.isArray(value) ? value.map((item) => [typeof item, String(item)]) : [typeof value, String(value)],
      ]),
    ),
  );

export async function runToEnd(run: Awaited<ReturnType<typeof openProject>>): Promise<void> {
  run.vm.greenFlag();
  do await run.step();
  while (run.vm.runtime.threads.length > 0 && run.frames < 20_000);
}
