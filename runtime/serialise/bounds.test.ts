/*
 * Runs small made-up pictures through `PictureBounds`, and one archive through a whole
 * `VirtualMachine`, to show what is refused and what still passes. The helpers build files of a
 * few kilobytes whose content multiplies when drawn. The table then pairs pictures with the
 * message they must raise, or with null where they must pass, so that tighter bounds cannot shut
 * out large but ordinary projects unnoticed.
 */
import { expect, test } from "vitest";
import { VirtualMachine } from "../vm.ts";
import { PictureBounds } from "./bounds.ts";
import { joinPieces, packArchive } from "./pack.ts";

const bytes = (text: string) => new TextEncoder().encode(text);

/** The beginning of a PNG, which tells its size. */
function png(width: number, height: number, length = 1000): Uint8Array {
  // The length counts too: all pictures together may have 100 pixels per byte once that exceeds 2
  // ** 30.
  const data = new Uint8Array(length);
  data.set([0x89, 0x50, 0x4e, 0x47]);
  // PNG stores numbers with the high byte first, which is what `setUint32` writes by default.
  new DataView(data.buffer).setUint32(16, width);
  new DataView(data.buffer).setUint32(20, height);
  return data;
}

const svg = (content: string, before = "") =>
  bytes(`${before}<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`);
const levels = (count: number, level: (number: number) => string) =>
  Array.from({ length: count }, (_, i) => level(i)).join("");
/**
 * Each level refers ten times to the one before, so "a9" stands for 10 ** 9 paths.
 */
const nested = (tag: string, element: (id: string) => string) =>
  svg(
    `<${tag} id="a0"><path/></${tag}>` +
      levels(9, (i) => `<${tag} id="a${i + 1}">${element(`a${i}`).repeat(10)}</${tag}>`),
  );
const embedded = `<image href="data:image/png;base64,${btoa(String.fromCharCode(...png(20_000, 20_000)))}"/>`;
/**
 * "e0" is left to the document type that includes these; "e9" then unfolds to 10 ** 9 copies of
 * it.
 */
const entities = levels(9, (i) => `<!ENTITY e${i + 1} "${`&e${i};`.repeat(10)}">`);

/**
 * Each merge takes the previous result twice, so the last one holds the source 2 ** 40 times.
 */
const merged = levels(40, (i) => {
  const node = `<feMergeNode in="${i ? `r${i - 1}` : "SourceGraphic"}"/>`;
  return `<feMerge result="r${i}">${node}${node}</feMerge>`;
});
const shadow =
  '<feGaussianBlur in="SourceAlpha" stdDeviation="3"/><feOffset dy="2" result="b"/>' +
  '<feMorphology radius="2"/><feMerge><feMergeNode in="b"/><feMergeNode in="SourceGraphic"/></feMerge>';

// The 100 bitmaps have 64 million pixels each, which one picture may have, but the seventeenth
// takes the sum past 2 ** 30. The 1000 photographs come to 16.8 billion and pass, because their
// 200 million bytes allow 20 billion.
test.each<[string, Uint8Array[], RegExp | null]>([
  ["a bitmap beyond all measure", [png(20_000, 20_000)], /"0" is too large: it has 20,000 × 20,000 pixels/],
  ["the same inside a drawing", [svg(embedded)], /20,000 × 20,000/],
  ["many small files with large bitmaps", Array(100).fill(png(8000, 8000)), /too large together/],
  ["uses of uses", [nested("g", (id) => `<use href="#${id}"/>`)], /repeats its parts/],
  ["masks of masks", [nested("mask", (id) => `<path style="mask: url(#${id})"/>`)], /repeats its parts/],
  ["results of results", [svg(`<filter id="f">${merged}</filter><path filter="url(#f)"/>`)], /repeats its parts/],
  ["shapes that grow", [svg(`<filter id="f">${'<feMorphology radius="500"/>'.repeat(60)}</filter>`)], /repeats its/],
  ["shadows", [svg(`<filter id="f">${shadow}</filter>${'<path filter="url(#f)"/>'.repeat(2000)}`)], null],
  ["entities of entities", [svg("&e9;", `<!DOCTYPE svg [<!ENTITY e0 "<path/>">${entities}]>`)], /repeats its parts/],
  ["a long entity often", [svg("&e;".repeat(1e4), `<!DOCTYPE svg [<!ENTITY e "${"x".repeat(1e5)}">]>`)], /repeats its/],
  ["500 costumes of the stage's size", Array(500).fill(png(960, 720)), null],
  ["1000 photographs", Array(1000).fill(png(4096, 4096, 200_000)), null],
  ["a drawing of 20,000 elements", [svg('<path d="M0 0"/>'.repeat(20_000))], null],
  [
    "a map that repeats its signs",
    [svg(`<g id="a">${"<path/>".repeat(20)}</g>${'<use href="#a"/>'.repeat(5000)}`)],
    null,
  ],
  ["a drawing that uses itself", [svg('<g id="a"><use href="#a"/></g>')], null],
])("of pictures, %s", (_name, pictures, message) => {
  // The sums grow with each picture, so every case needs its own.
  const bounds = new PictureBounds();
  const add = () => {
    for (const [i, data] of pictures.entries()) bounds.add(String(i), data);
  };
  if (message) expect(add).toThrow(message);
  else expect(add).not.toThrow();
});

// Zeros pack so well that the fixed bound of 128 MB applies, not thirty times the packed size. The
// 150 MB stay below the bound for all files together, so the message is that of the main file.
test("a small archive that unpacks to hundreds of megabytes is refused, and the open project stays", async () => {
  const vm = new VirtualMachine();
  await vm.loadProject({ targets: [{ isStage: true, name: "Stage", costumes: [], sounds: [] }] });
  const before = vm.toJSON();
  const zeros = new Uint8Array(150 * 2 ** 20);
  const archive = joinPieces(await packArchive([["project.json", zeros]]));
  await expect(vm.loadProject(archive)).rejects.toThrow("its scripts and lists alone have 150 MB");
  expect(vm.toJSON()).toBe(before);
});
