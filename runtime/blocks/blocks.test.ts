/*
 * Runs small projects made of the shared cases and compares what their variables hold afterwards.
 * Each script hangs below a green flag hat, and `runProject` hands back the values, the errors and
 * what was said.
 */
import { describe, expect, test } from "vitest";
import { buildProject, set } from "../testing/build.ts";
import { runProject } from "../testing/run.ts";
import { reporterCases, scriptCases } from "../testing/script-cases.ts";

const flag = ["event_whenflagclicked"] as [string];

test("reporters give their values", async () => {
  const script = reporterCases.map(([reporter], i) => set(`r${i}`, reporter));
  const run = await runProject(buildProject({ Sprite: { scripts: [[flag, ...script]], variables: { own: 7 } } }));
  const given = reporterCases.map(([reporter], i) => [reporter, run.read(`r${i}`)]);
  // The reporter stays beside its value, so a failure shows which one went wrong.
  expect(given).toEqual(reporterCases);
});

describe("scripts", () => {
  test.each(scriptCases)("$name", async ({ script, more = [], sprites = {}, lists, expected, said }) => {
    const Sprite = { scripts: [[flag, ...script], ...more], variables: { own: 7 }, lists };
    const run = await runProject(buildProject({ Sprite, ...sprites }));
    // Comes before the values, so that an error is shown rather than its consequences.
    expect(run.errors).toEqual([]);
    expect(Object.fromEntries(Object.keys(expected).map((name) => [name, run.read(name, "Sprite")]))).toEqual(expected);
    if (said) expect(run.said).toEqual(said);
  });
});
