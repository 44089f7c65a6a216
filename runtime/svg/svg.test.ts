/*
 * Holds the SVG functions to exact results: size and origin read from text, cleaning, text
 * conversion, repair for other programs, decoding to UTF-8 and the embedding of fonts. Many tests
 * pass a drawing as text and compare what comes back character for character, so a mere change in
 * how a drawing is written out can fail them too. The cleaning tests need a parser, which setDom
 * hands to the module before the first of them runs. The font tests set up module state with
 * setStageFonts and setLetterFiles before they embed or load anything.
 */
import { JSDOM } from "jsdom";
import { beforeAll, describe, expect, test, vi } from "vitest";
import {
  asUtf8,
  convertTexts,
  fixForVanilla,
  getSvgOrigin,
  getSvgSize,
  inlineSvgFonts,
  loadDrawingLetters,
  loadSvgString,
  sanitizeSvg,
  setDom,
  setLetterFiles,
  setStageFonts,
} from "./index.ts";

const { sanitizeSvgText } = sanitizeSvg;
/**
 * Declares the xlink prefix that many of the contents below use. A strict XML parser would reject
 * xlink:href without it.
 */
const root = 'xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"';

// Two given sides win over the viewBox. A single one is completed by the box's proportions: width
// 60 with a box of 30 by 40 gives 60 * 40 / 30 = 80. Percentages count as not given, and so does a
// lone zero width beside a viewBox, while two zeros without a viewBox stay zero. A drawing that
// says nothing gets 300 by 150. Units become pixels at 96 to the inch, so 2.54cm is 96 as well.
test.each([
  ['<svg width="12" height="7.5px" viewBox="0 0 99 99"/>', [12, 7.5]],
  ['<svg width="1in" height="2.54cm"/>', [96, 96]],
  ['<svg width="100%" height="100%" viewBox="-5,-5 30 40"/>', [30, 40]],
  ['<svg width="60" viewBox="0 0 30 40"/>', [60, 80]],
  ['<svg width="0" height="0"/>', [0, 0]],
  ['<svg width="0" viewBox="0 0 30 40"/>', [30, 40]],
  ["<svg/>", [300, 150]],
  [
    '<?xml version="1.0"?>\n<!DOCTYPE svg [<!ENTITY a "<svg>">]><!-- <svg width="1"> --><svg:svg data-a="x > y" width=\'3\' height="4"></svg:svg>',
    [3, 4],
  ],
  ["not a picture", [0, 0]],
  // Its document type has no end.
  [`<!DOCTYPE svg ${"[a]".repeat(60)}<svg width="3" height="4"/>`, [0, 0]],
])("the size of %s", (text, size) => {
  // Unit conversion can leave tiny floating-point errors, so the sides are compared to six
  // decimals only.
  expect(getSvgSize(text).map((side) => Math.round(side * 1e6) / 1e6)).toEqual(size);
});

test("drawings tell where their own coordinates begin", () => {
  // The first two numbers of the viewBox are the origin, whether commas or spaces part them. Width
  // and height have no say in it.
  expect(getSvgOrigin('<svg width="9" height="9" viewBox="-5,-7.5 30 40"/>')).toEqual([-5, -7.5]);
  expect(getSvgOrigin('<svg width="9" height="9"/>')).toEqual([0, 0]);
});

describe("with a document handed in", () => {
  beforeAll(() => setDom(new JSDOM("").window));

  test.each([
    ["scripts", "<script>alert(1)</script>"],
    ["scripts under another prefix", '<s:script xmlns:s="http://www.w3.org/2000/svg">alert(1)</s:script>'],
    ["events", '<rect onclick="alert(1)" ONLOAD="alert(1)"/>'],
    ["script addresses", '<a xlink:href="javascript:alert(1)"><text>x</text></a>'],
    [
      "embedded HTML",
      '<foreignObject><img xmlns="http://www.w3.org/1999/xhtml" src="x" onerror="alert(1)"/></foreignObject>',
    ],
    ["foreign images", '<image href="https://evil.example/alert"/><image xlink:href="//evil.example/alert"/>'],
    ["foreign parts", '<use href="data:image/svg+xml,alert#a"/><use xlink:href="https://evil.example/alert#a"/>'],
    ["style imports", '<style>@import "https://evil.example/alert";@\\69mport url(//evil.example/alert);</style>'],
    [
      "addresses in styles",
      '<style>a{background:url( "https://evil.example/alert" )}b{background:u\\72l(//evil.example/alert</style>',
    ],
    [
      "addresses in attributes",
      '<rect fill="url(https://evil.example/alert#a)" style="filter:URL(\'//evil.example/alert\')"/>',
    ],
    ["image sets", "<rect style=\"background:image-set('https://evil.example/alert' 1x)\"/>"],
    ["animated addresses", '<a><set attributeName="href" to="javascript:alert(1)"/></a>'],
  ])("cleaning takes out %s", (_, content) => {
    // Each content carries the word alert, as does the event on the root, so one pattern serves
    // for all rows. The circle comes last and shows that cleaning goes on behind the part it took
    // out instead of dropping the rest.
    const clean = sanitizeSvgText(`<svg ${root} onload="alert(1)">${content}<circle r="5"/></svg>`);
    // What is left of a broken function has no scheme and no address function around it.
    expect(clean.replace(/none\([^)]*\)/g, "none")).not.toMatch(/alert|evil|javascript/i);
    expect(clean).toContain('<circle r="5"');
  });

  test("cleaning keeps what a drawing is made of", () => {
    // Has to come back unchanged, down to the order of attributes and the escaped quotes. It holds
    // the permitted counterparts of what the rows above lose: addresses that point into the
    // drawing itself, such as url(#g) and #g, and PNG data under both spellings of href.
    const drawing = `<svg ${root} width="9" height="9" viewBox="0 0 9 9"><defs><linearGradient id="g" gradientUnits="userSpaceOnUse" x1="1"><stop offset="0" stop-color="#f00"/></linearGradient></defs><style>.a{fill:url(#g)}</style><g id="location" data-paper-data="{&quot;isPaintingLayer&quot;:true}" fill="url(#g)" fill-rule="evenodd" style="mix-blend-mode: normal"><text xml:space="preserve" font-family="Sans Serif, serif" transform="translate(1 2) rotate(3)">a <tspan dy="1.2em">b</tspan></text><image width="5" xlink:href="data:image/png;base64,AAAA"/><image href="data:image/png;base64,AAAA"/><use href="#g"/></g></svg>`;
    expect(sanitizeSvgText(drawing)).toBe(drawing);
  });

  test("cleaning keeps large pictures as they are, and cleans what stands beside them", () => {
    const photo = (letter: string) => `data:image/png;base64,${letter.repeat(20_000)}==`;
    const drawing = (event: string) =>
      `<svg ${root}><image href="${photo("A")}"${event}/><image xlink:href="${photo("B")}"/></svg>`;
    // The event stands right behind the long address, so a shortcut for large pictures must not
    // skip the attributes that follow them.
    const cleaned = sanitizeSvgText(drawing(' onload="alert(1)"'));
    // Comparing to a boolean keeps a failure from printing tens of thousands of letters.
    expect(cleaned === drawing("")).toBe(true);
    // As many programs write them.
    const inLines = drawing("").replace(/A{76}/g, "$&\n");
    // The 20,000 letters of the first picture get 263 line breaks, one after every 76, and
    // cleaning has to take all of them out again.
    expect(sanitizeSvgText(inLines) === drawing("")).toBe(true);
  });

  test("cleaning keeps style sheets that are marked as plain text", () => {
    // The sheet comes back as ordinary escaped text, so > turns into an entity. The space that
    // stood before the import is all that is left of that rule.
    const clean = sanitizeSvgText(`<svg ${root}><style><![CDATA[g>a{fill:red} @import "x.css";]]></style></svg>`);
    expect(clean).toContain("<style>g&gt;a{fill:red} </style>");
  });

  test("cleaning brings nothing to light that browsers don't show", () => {
    // Browsers don't know flowRoot and draw nothing inside it. If cleaning dropped only the
    // unknown elements and kept their children, the rectangle would suddenly show.
    const frame = "<flowRoot><flowRegion><rect/></flowRegion><flowPara>text</flowPara></flowRoot>";
    expect(sanitizeSvgText(`<svg ${root}>${frame}<circle/></svg>`)).toBe(`<svg ${root}><circle/></svg>`);
  });

  test("the words of diagrams whose labels are embedded HTML stay, unless there is something else to show", () => {
    const words = "<p>One &amp; two</p><p><b>some words</b> that go on</p>";
    // Centred text in a box that starts at 10 and is 100 wide has its middle at x = 10 + 50 = 60.
    // The second paragraph is too long for that width and breaks in two. The three lines lie 20
    // apart around the middle of the height, 30, which gives 10, 30 and 50.
    const label = `<foreignObject x="10" width="100" height="60"><div xmlns="http://www.w3.org/1999/xhtml" style="text-align: center; color: red">${words}</div></foreignObject>`;
    const clean = sanitizeSvgText(`<svg ${root}>${label}<switch>${label}<text>else</text></switch></svg>`);
    const texts = [...loadSvgString(clean).querySelectorAll("text")];
    // The first text stands for the label and takes its colour as fill. The second is the
    // alternative in the switch, which makes words from the label beside it needless.
    expect(texts.map((text) => text.getAttribute("fill"))).toEqual(["red", null]);
    const lines = [...texts[0]!.children].map((line) => [
      line.textContent,
      ...["x", "y"].map((name) => line.getAttribute(name)),
    ]);
    expect(lines).toEqual([
      ["One & two", "60", "10"],
      ["some words", "60", "30"],
      ["that go on", "60", "50"],
    ]);
    expect(clean).not.toContain("foreignObject");
  });

  test.each(["", "hello", "<html><svg><rect/></svg></html>", "<p>"])("%j is no drawing", (text) => {
    const clean = sanitizeSvgText(text);
    // A bare svg element would count as 300 by 150, so the empty drawing has to state its size of
    // zero itself.
    expect(getSvgSize(clean)).toEqual([0, 0]);
    expect(clean).toMatch(/^<svg [^>]*\/>$/);
  });

  test("texts of the second generation hang from their upper left corner, line by line", () => {
    const drawing = loadSvgString(`<svg ${root}><text x="3" y="9" transform="translate(5 6)">One\ntwo</text></svg>`);
    // Changes the drawing in place. The text loses its own x and y, and each line becomes a tspan:
    // the first baseline is 1em below the origin, and every further one 1.2em lower.
    convertTexts(drawing);
    const lines = [...drawing.querySelectorAll("text[font-size][transform]:not([x]) tspan")];
    expect(lines.map((line) => [line.textContent, line.getAttribute("x"), line.getAttribute("y")])).toEqual([
      ["One", "0", "1em"],
      ["two", "0", "2.2em"],
    ]);
  });

  test("drawings that are not well-formed are still read", () => {
    const clean = sanitizeSvgText('<svg width=10 height=10 viewBox="0 0 10 10"><path d="M0 0h5"><g>&nbsp;<rect></svg>');
    expect(clean).toMatch(/^<svg xmlns="[^"]+" width="10"[^>]*viewBox="0 0 10 10"><path d="M0 0h5"/);
    // Browsers would show nothing for the sake of a prefix.
    const cutOut = `<svg ${root}><g tool:label="a" id="g"><image xlink:href="data:;base64,AA=="/></g></svg>`;
    // Only the attribute with the undeclared prefix goes. The image stays although its data
    // address names no type.
    expect(sanitizeSvgText(cutOut)).toBe(cutOut.replace('tool:label="a" ', ""));
  });
});

test("drawings of other programs get what browsers ask for", () => {
  const fix = (text: string) => new TextDecoder().decode(fixForVanilla(new TextEncoder().encode(text)));
  const fixed = fix('<svg viewBox="0 0 5 6"><use xlink:href="#a"/></svg>');
  for (const part of ['xmlns="', 'xmlns:xlink="', 'width="5"', 'height="6"']) expect(fixed).toContain(part);
  // The repair works both ways: a missing size comes from the viewBox, and a missing viewBox from
  // the size.
  expect(fix('<svg width="7" height="8"/>')).toContain('viewBox="0 0 7 8"');
  // Unlike sanitizeSvgText, which answers such input with an empty drawing, this one throws.
  expect(() => fix("{}")).toThrow();
});

test.each([
  ["UTF-16 with a mark", "fffe", "utf16le"],
  ["UTF-16 without one", "", "utf16le"],
  ["a declared encoding", "", "latin1"],
  ["UTF-8", "", "utf8"],
] as const)("drawings in %s are read", (_, mark, encoding) => {
  // The UTF-16 rows declare UTF-8, so there the bytes have to overrule the declaration. In the
  // Latin-1 row the declaration is what tells how to read the ü.
  const declared = encoding === "latin1" ? "ISO-8859-1" : "UTF-8";
  const text = `<?xml version="1.0" encoding="${declared}"?><svg width="7" height="8"><text>Grün</text></svg>`;
  const file = Buffer.concat([Buffer.from(mark, "hex"), Buffer.from(text, encoding)]);
  expect(new TextDecoder().decode(asUtf8(file))).toBe(text);
});

test("only the fonts that a text names are embedded", () => {
  setStageFonts(() => ({ "Sans Serif": "@font-face{sans}", Marker: "@font-face{marker}", Serif: "@font-face{serif}" }));
  const data = Uint8Array.of(1, 2, 3);
  const fonts = ["Mine", "Other"].map((name) => ({
    system: false,
    name,
    family: `"${name}", Serif`,
    data,
    format: "woff2",
  }));
  const text =
    '<svg data-a=">"><text font-family="Marker">a</text><text style="font-family: &quot;Mine&quot;, x">b</text></svg>';
  // The rules go behind the end of the root's tag, not behind the first >, which is part of an
  // attribute here. Stage fonts come before handed-in ones, and AQID is Base64 for the bytes 1, 2,
  // 3. Serif, the fallback in Mine's family, is not embedded.
  expect(inlineSvgFonts(text, fonts)).toBe(
    text.replace(
      '">">',
      '">"><defs><style>@font-face{marker}@font-face{font-family:"Mine";src:url("data:font/woff2;base64,AQID");}</style></defs>',
    ),
  );
  // The family can be the last of a style, and stand behind the size.
  for (const style of ["font-family:'Mine'", "fill:red;font-family:Mine", "font:bold 10px/1.2 x, 'Mine'"]) {
    expect(inlineSvgFonts(`<svg><text style="${style}" x="1">b</text></svg>`, fonts)).toContain('{font-family:"Mine"');
  }
  // Others would look different on every machine.
  expect(inlineSvgFonts('<svg width="9"><text x="1">a</text></svg>')).toBe(
    '<svg font-family="Sans Serif" width="9"><defs><style>@font-face{sans}</style></defs><text x="1">a</text></svg>',
  );
  expect(inlineSvgFonts('<svg font-family="Mine"><text>a</text></svg>')).toBe(
    '<svg font-family="Mine"><text>a</text></svg>',
  );
  // The stage's own font, not the browser's.
  for (const before of ["", "&quot;Gone&quot;, "]) {
    // An unquoted serif is a CSS keyword in any case and means the browser's font. Quotes turn it
    // into a family name that the embedded rule can answer to. The same word in the text itself
    // must stay untouched.
    const use = (serif: string) =>
      `font-family="${before}${serif}" style="font-family:${before}${serif}">A, Serif</text>`;
    expect(inlineSvgFonts(`<svg><text ${use("Serif")}</svg>`)).toContain(use("&quot;Serif&quot;"));
  }
});

test("letters that the main file of a font lacks are read once a drawing has them, and only those", async () => {
  setStageFonts(() => ({ Curly: "@font-face{curly}" }));
  const file = (address: string, range: string) => ({ family: "Curly", range, address });
  // ż, ł and ś lie in the first range and Ґ is U+0490 in the second, while ü (U+00FC) is in
  // neither. So Grün needs no file at all.
  setLetterFiles([file("polish", "U+0100-017F"), file("russian", "U+0400-045F,U+0490")]);
  const read = vi.fn(async (_address: string) => new Response(Uint8Array.of(1, 2, 3)));
  vi.stubGlobal("fetch", read);
  const drawing = (text: string, font = "Curly") => `<svg><text font-family="${font}">${text}</text></svg>`;
  expect(loadDrawingLetters(drawing("Grün"))).toBeNull();
  expect(loadDrawingLetters(drawing("żółw", "Marker"))).toBeNull();
  // Both drawings need the same file at the same time, and the second has to share the request of
  // the first.
  await Promise.all([loadDrawingLetters(drawing("żółw")), loadDrawingLetters(drawing("łoś"))]);
  expect(read.mock.calls).toEqual([["polish"]]);
  expect(loadDrawingLetters(drawing("łoś"))).toBeNull();
  const rule = '@font-face{font-family:"Curly";src:url("data:font/woff2;base64,AQID");unicode-range:U+0100-017F;}';
  expect(inlineSvgFonts(drawing("łoś"))).toContain(`<style>@font-face{curly}${rule}</style>`);
  // Although the file has been read by now, its rule is left out when no letter of the drawing is
  // in its range.
  expect(inlineSvgFonts(drawing("Los"))).toContain("<style>@font-face{curly}</style>");
  // A file that is missing holds up nobody, and is asked for once.
  read.mockResolvedValue(new Response("", { status: 404 }));
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // Has to resolve despite the 404. The null afterwards says that there is nothing left to wait
  // for.
  await loadDrawingLetters(drawing("Ґава"));
  expect(loadDrawingLetters(drawing("Ґава"))).toBeNull();
  vi.unstubAllGlobals();
});
