/*
 * Checks the way from typed text to finished blocks on a small palette written as plain lines.
 * paletteOf turns each line into a block type, a shared querier indexes them once, and write turns
 * a found plan back into a line whose brackets tell what stands in each slot. The largest table
 * compares lists of such lines in the order of their ranking; the other tests cover completion,
 * reporters that don't fit, nameless blocks, the search limit and English wording.
 */
import { expect, test } from "vitest";
import {
  type BlockPart,
  type BlockSlot,
  type MenuSlot,
  type PaletteBlockType,
  shapes,
  slotsOf,
} from "../model/block-types.ts";
import { type BlockPlan, isPlan } from "../model/plan.ts";
import { PaletteQuerier } from "./querier.ts";

const place = {};
const category = { name: "", colorPrimary: "", colorSecondary: "", colorTertiary: "" };
const menuOf = (text: string, isRound: boolean): BlockSlot => {
  // Each entry has the same text as name and value, and the first is the default, so "random
  // position" is what an untouched "go to" holds.
  const values = text.split("|").map((string) => ({ string, value: string }));
  return { kind: "menu", place, values, defaultValue: values[0]!, isRound };
};
/** How the slots of the palette below are written. */
const slots: Record<string, (inside: string) => BlockSlot> = {
  "(": (inside) => ({ kind: "number", place, defaultValue: inside }),
  '"': (inside) => ({ kind: "text", place, defaultValue: inside }),
  "[": (inside) => menuOf(inside, false),
  "{": (inside) => menuOf(inside, true),
  "<": () => ({ kind: "boolean", place, defaultValue: null }),
  "#": () => ({ kind: "colour", place, defaultValue: null, shown: "#ff0000" }),
  "=": () => ({ kind: "stack", place, defaultValue: null }),
};

const readParts = (text: string): BlockPart[] =>
  text.split(/\s*(\([^)]*\)|"[^"]*"|\[[^\]]*\]|\{[^}]*\}|<>|##|==)\s*/).flatMap((part): BlockPart[] => {
    // The group in the pattern makes split keep the slots between the words, but it also leaves
    // empty strings around them, as before "()" in "() + ()".
    if (!part) return [];
    // The length keeps the lone "=" of operator_equals a word, although it both begins and ends
    // like a stack slot.
    return [
      slots[part[0]!] && /[)"\]}>#=]$/.test(part) && part.length > 1 ? slots[part[0]!]!(part.slice(1, -1)) : part,
    ];
  });

/** Each line: id, shape, and the block as it reads. */
function paletteOf(lines: string): PaletteBlockType[] {
  return lines
    .trim()
    .split("\n")
    .map((line) => {
      const [, id, shape, text] = /^\s*(\S+) (\w+) (.*)$/.exec(line)!;
      const parts = readParts(text!);
      const readXml = () => null as never;
      const kind = shapes[shape as keyof typeof shapes];
      // The inputs are taken from the same parts, so their order is that of the slots in the line.
      // write relies on this when it counts slots.
      return { id: id!, shape: kind, hat: "none", category, parts, inputs: slotsOf(parts), readXml };
    });
}

const palette = `
  motion_movesteps Stack move (10) steps
  motion_turnright Stack turn clockwise (15) degrees
  motion_goto Stack go to {random position|mouse-pointer}
  motion_gotoxy Stack go to x: (0) y: (0)
  motion_setx Stack set x to (0)
  motion_xposition Round x position
  looks_sayforsecs Stack say "Hello!" for (2) seconds
  looks_say Stack say "Hello!"
  german_if Stack falls <> , dann ==
  chinese_move Stack 移动 (10) 步
  chinese_say Stack 说 "你好！" (2) 秒
  event_whenflagclicked Hat when flag clicked
  control_repeat Stack repeat (10) ==
  control_if Stack if <> then ==
  control_stop End stop [all|this script]
  control_stop Stack stop [other scripts in sprite]
  sensing_touchingcolor Boolean touching color ## ?
  sensing_of Round [backdrop #|volume] of {Stage}
  sensing_of Round [x position|y position|size] of [Pip]
  operator_add Round () + ()
  operator_subtract Round () - ()
  operator_multiply Round () * ()
  operator_divide Round () / ()
  operator_gt Boolean "" > "50"
  operator_lt Boolean "" < "50"
  operator_equals Boolean "" = "50"
  operator_and Boolean <> and <>
  operator_or Boolean <> or <>
  operator_not Boolean not <>
  operator_join Round join "apple " "banana"
  operator_length Round length of "apple"
  operator_mathop Round [abs|floor] of (9)
  data_variable Round score
  data_setvariableto Stack set [score|lives] to "0"
  data_changevariableby Stack change [score|lives] by (1)
  data_listcontents Round high scores
  procedures_call Stack jump "" over ""
  red Boolean red
  green Boolean green
  blue Boolean blue
`;

/** As above, with what stands in the slots. */
function write({ inputs, typeInfo }: BlockPlan): string {
  // Counts slots only, since words have no entry in inputs.
  let slot = 0;
  const written = typeInfo.parts.map((part) => {
    if (typeof part === "string") return part;
    const value = inputs[slot++]!;
    const inside =
      value === null ? "" : isPlan(value) ? write(value) : typeof value === "object" ? value.string : value;
    // Boolean and stack slots keep their own marks even around a block, so they must come before
    // the check for plans. An empty repeat within another block reads "=repeat (10) ===": its own
    // two signs, then the closing one of the outer slot.
    if (part.kind === "boolean") return `<${inside}>`;
    if (part.kind === "stack") return `=${inside}=`;
    // Braces tell a reporter from typed text: "say {score}" holds the variable, while 'say
    // "score"' holds the word.
    if (value !== null && isPlan(value)) return `{${inside}}`;
    if (part.kind === "colour") return inside;
    return part.kind === "menu" ? `[${inside}]` : part.kind === "text" ? `"${inside}"` : `(${inside})`;
  });
  return written.join(" ");
}

const querier = new PaletteQuerier();
// Queries fail before this call. Afterwards the tests can share the index, because each query
// keeps its findings in a QueryRun of its own.
querier.indexWorkspace(paletteOf(palette));
const find = (text: string) => querier.queryWorkspace(text).results.map((match) => write(match.getBlock()));

// Each row has the typed text, then all expected blocks, best first; a row without any expects no
// result. Shorter blocks lead: for "go to" the lengths are 15 with x and y (8 + 2 letters, two
// zeros, 3 gaps), 19 with "mouse-pointer" and 21 with "random position". "x p" may stay a text
// because "x position" is only begun there, whereas "score" is a complete name and drops the text
// reading.
test.each([
  ["move 10 steps", "move (10) steps"],
  ["Move\u00a025", "move (25) steps"],
  ["mov ste", "move (10) steps"],
  ["say hello", 'say "hello"', 'say "hello" for (2) seconds'],
  ["say hi for 2", 'say "hi" for (2) seconds', "say {high scores} for (2) seconds"],
  ["set score to x p", "set [score] to {x position}", "set [score] to {[x position] of [Pip]}", 'set [score] to "x p"'],
  // What the palette knows is no typed text, unless it stands in quotation marks.
  ["say score", "say {score}", "say {score} for (2) seconds"],
  ['say "score"', 'say "score"', 'say "score" for (2) seconds'],
  ["say -5", 'say "-5"', 'say "-5" for (2) seconds'],
  ["if x position > 3", 'if <{x position} > "3"> then =='],
  ["repeat 3 move 5", "repeat (3) =move (5) steps="],
  ["touching color #00fF00", "touching color #00fF00 ?"],
  ["go to", "go to x: (0) y: (0)", "go to [mouse-pointer]", "go to [random position]"],
  ["go to x p", "go to {x position}", "go to {[x position] of [Pip]}"],
  ["stop", "stop [all]", "stop [this script]", "stop [other scripts in sprite]"],
  ["x pos", "x position", "[x position] of [Pip]"],
  ["high", "high scores"],
  ["clockwise", "turn clockwise (15) degrees"],
  ["pip", "[size] of [Pip]", "[x position] of [Pip]", "[y position] of [Pip]"],
  // Other languages
  ["falls red dann say", 'falls <red> , dann =say "Hello!"=', 'falls <red> , dann =say "Hello!" for (2) seconds='],
  ["falls red, dann repeat", "falls <red> , dann =repeat (10) ==="],
  ["移动25步", "移动 (25) 步"],
  ["说再见3秒", '说 "再见" (3) 秒'],
  // Operators
  ["1 + 2 * 3", "(1) + {(2) * (3)}"],
  ["(1 + 2) * 3", "{(1) + (2)} * (3)"],
  ["1 + 2 + 3", "{(1) + (2)} + (3)"],
  ["8/4-2", "{(8) / (4)} - (2)"],
  ["red or green and blue", "<<red> or <green>> and <blue>"],
  ["not not red", "not <not <red>>"],
  ["red and not blue", "<red> and <not <blue>>"],
  // Small words may be missing.
  ["set score 5", 'set [score] to "5"'],
  ["set score -5", 'set [score] to "-5"'],
  ["set x 5", "set x to (5)"],
  ["go to 10 20", "go to x: (10) y: (20)"],
  ["go to x 10 y 20", "go to x: (10) y: (20)"],
  ["turn 90", "turn clockwise (90) degrees"],
  ["jump the gun over it", 'jump "the gun" over "it"'],
  // Nothing at all
  ["mov 10 steps"],
  ["5"],
  [" "],
])("%s", (text, ...expected) => {
  expect(find(text)).toEqual(expected);
});

// The columns are the typed text, its completion and the whole block. Completion adds only what is
// missing at the end: "turn 90" gains "degrees", but "clockwise", left out in the middle, appears
// in the whole block alone. "mov ste" was found by beginnings of words, so its completion stays as
// typed.
test.each([
  ["mo", "move ", "move "],
  ["move 5", "move 5 steps", "move 5 steps"],
  ["mov ste", "mov ste", "move steps"],
  ["say (x pos", "say (x position)", "say (x position)"],
  ["set score 5", "set score 5", "set score to 5"],
  ["turn 90", "turn 90 degrees", "turn clockwise 90 degrees"],
])("%s is completed to %s", (text, completed, whole) => {
  const [match] = querier.queryWorkspace(text).results;
  expect([match!.toText(true), match!.toText(false)]).toEqual([completed, whole]);
});

test("a reporter in a wrong slot is shown while it is typed, and never made", () => {
  // The boolean slot takes round reporters only as illegal tokens, which makes the whole "not"
  // block illegal. The second, brief search finds no results either and leaves the illegal one of
  // the first in place.
  const { illegalResult, results } = querier.queryWorkspace("not x pos");
  expect(results).toEqual([]);
  expect(illegalResult!.toText(true)).toBe("not x position");
  // The call is wrapped in a function so that expect can catch what it throws.
  expect(() => illegalResult!.getBlock()).toThrow("Cannot create a block from an illegal token.");
});

test("a block without a name hides no others", () => {
  const [say] = paletteOf('looks_say Stack say "Hello!"');
  const odd = new PaletteQuerier();
  // The nameless block stands first, where it would be asked before the other if indexing didn't
  // leave it out.
  odd.indexWorkspace([{ ...say!, id: "procedures_call", inputs: [], parts: [] }, say!]);
  expect(odd.queryWorkspace("say hi").results.map((match) => write(match.getBlock()))).toEqual(['say "hi"']);
});

test("a search that takes too long gives what it has found", () => {
  // Three nested joins take four texts, and the 16 letters alone can be cut into four in 455 ways
  // (3 of 15 gaps), besides the readings that end too early.
  const { limited, results } = querier.queryWorkspace("join join join a b c d e f g h i j k l m n o p");
  expect(limited).toBe(true);
  // Reaching a limit ends the loop but keeps the matches so far, which are still filtered and
  // ranked.
  expect(results.length).toBeGreaterThan(0);
});

test("blocks are found by their English words too, and stand there once", () => {
  const [say] = paletteOf('looks_say Stack sage "Hallo!"');
  const [goTo] = paletteOf("motion_goto Stack gehe zu {Zufallsposition|Mauszeiger}");
  // Only the second entry gets an English name; for the first the search falls back on its own
  // string.
  (goTo!.parts[1] as MenuSlot).values[1]!.english = "mouse-pointer";
  const german = new PaletteQuerier();
  german.indexWorkspace([
    { ...say!, englishParts: ["say", say!.parts[1]!] },
    { ...goTo!, englishParts: ["go to", goTo!.parts[1]!] },
  ]);
  const findGerman = (text: string) => german.queryWorkspace(text).results.map((match) => write(match.getBlock()));
  // write reads the block's own parts, so the German wording comes out although the English one
  // was typed.
  expect(findGerman("say hi")).toEqual(['sage "hi"']);
  expect(findGerman("go to mouse")).toEqual(["gehe zu [Mauszeiger]"]);
  // "sa" begins both "sage" and "say". Both readings give the same block with the same key, so the
  // ranking keeps one.
  expect(findGerman("sa")).toEqual(['sage "Hallo!"']);
});
