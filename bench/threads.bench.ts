/*
 * Measures what a frame costs while 10,000 scripts do nothing but wait, once for a time and once
 * for a condition. Every script starts with the green flag, and then single steps of the runtime
 * are timed by hand.
 */
import { buildProject, get, type Stack } from "#runtime/testing/build.ts";
import { openProject } from "#runtime/testing/run.ts";
import { report } from "./run.ts";

const COUNT = 10_000;
const FRAMES = 60;

/**
 * No script here changes n, so the condition is checked without being fulfilled.
 */
const waits: Record<string, Stack[number]> = {
  "for a time": ["control_wait", { DURATION: 1000 }],
  "for a condition": ["control_wait_until", { CONDITION: ["operator_equals", { OPERAND1: get("n"), OPERAND2: 5 }] }],
};

/** Scripts that wait must leave the frame to those that work. */
export default async () => {
  for (const [name, wait] of Object.entries(waits)) {
    const scripts = Array.from({ length: COUNT }, (): Stack => [["event_whenflagclicked"], wait]);
    const { vm } = await openProject(buildProject({ Sprite: { scripts } }), { compiled: true });
    vm.greenFlag();
    const times: number[] = [];
    for (let i = 0; i < 2 * FRAMES; i++) {
      const start = performance.now();
      vm.runtime._step();
      times.push(performance.now() - start);
    }
    // Drops the first 60 steps, in which the scripts start, and takes the median of the rest.
    const ours = times.slice(FRAMES).sort((a, b) => a - b)[FRAMES / 2]!;
    report(`${COUNT} scripts that wait ${name}, against a frame`, { ours, reference: 1000 / 30, goal: 0.1 });
  }
};
