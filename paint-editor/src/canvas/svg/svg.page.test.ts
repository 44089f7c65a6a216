/*
 * Drives the paint editor in a real page with SVG costumes and checks that they keep their looks,
 * places, sizes and fonts when they are opened, stored and opened again. The tests hand a drawing
 * to paintPage.show, wait for whenOpen and then read the items in the paper project or the costume
 * that the editor reports. To get a stored costume they note the length of paintPage.reports, call
 * onUpdateImage and finishReports in this order, and read the entry at the noted index. Looks are
 * compared pixel by pixel with the browser's own rendering of the same SVG. The table of foreign
 * drawings feeds one such comparison for each entry.
 */
import fs from "node:fs";
import { expect, test } from "vitest";
import { openPaintPage } from "../../../testing/paint-page.ts";

/**
 * The odd numbers are what makes this drawing useful. The viewBox starts at -7.3 11.7 instead of
 * at zero, a group is turned and scaled, and path points have three decimals, so rounding or a
 * wrongly applied offset shows up as a shift. It also mixes a gradient, a clip, a hole by the
 * even-odd rule and a turned text, each of which has places of its own that could move.
 */
const drawing = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="200" height="160" viewBox="-7.3 11.7 200 160">
  <defs><linearGradient id="g" x1="0" x2="1"><stop stop-color="red"/><stop offset="1" stop-color="blue" stop-opacity="0.4"/></linearGradient>
  <clipPath id="c"><circle cx="120" cy="70" r="30"/></clipPath></defs>
  <g transform="rotate(7) scale(1.3)"><path d="M10.123 20.456C33 41 55.5 6 77.7 80z" fill="url(#g)" stroke="#123456" stroke-width="3.7"/>
    <g><path d="M1 100h30v20h-30zM5 105h10v10h-10z" fill-rule="evenodd"/><ellipse cx="99" cy="44" rx="20" ry="9" fill="none" stroke="green"/></g></g>
  <g clip-path="url(#c)"><rect x="90" y="40" width="60" height="60" rx="8" fill="#fa0"/></g>
  <text x="20" y="140" font-size="17" fill="purple" transform="rotate(-10 20 140)">Hello</text></svg>`;

// Each round opens what the round before stored, so a small error in either direction adds up
// instead of hiding below the tolerance. The hundred openings have 99 trips through storing
// between them, as the costume stored last is not opened again.
test("a costume that is opened and stored a hundred times stays where it is", async () => {
  const page = await openPaintPage();
  const moved = await page.evaluate(async (image) => {
    const { paintPage } = globalThis;
    // Lists the items below the painting layer, nested ones too, and leaves out the layer itself
    // and items of other layers. The bounds include the outlines, so a stroke that gets wider
    // counts as movement just as a shifted shape does.
    const places = () =>
      paintPage.paper.project
        .getItems({ match: (item: paper.Item) => item.layer?.data.isPaintingLayer && item !== item.layer })
        .map(({ className, strokeBounds: { x, y, width, height } }: paper.Item) => ({
          className,
          at: [x, y, width, height],
        }));
    // The rotation centre is fractional on purpose. It is stored and passed on together with the
    // image, because the next opening takes both.
    let costume = { image, rotationCenterX: 61.37, rotationCenterY: 48.91 };
    let first: ReturnType<typeof places> | undefined;
    let farthest = 0;
    for (let round = 0; round < 100; round++) {
      paintPage.show({ ...costume, imageFormat: "svg", imageId: `round ${round}` });
      await paintPage.whenOpen();
      const now = places();
      // The first opening stays the reference for all later rounds. Comparing with the round
      // before would let a slow drift pass, as each step by itself would be tiny.
      first ??= now;
      // The lists are compared by position below, which has a meaning only while both hold the
      // same kinds of items in the same order. An item that is lost, added or turned into another
      // kind therefore ends the test here, with both lists in the message.
      if (JSON.stringify(now.map((each) => each.className)) !== JSON.stringify(first.map((each) => each.className))) {
        throw new Error(`other items in round ${round}: ${JSON.stringify([first, now])}`);
      }
      for (const [i, { at }] of now.entries()) {
        // Keeps the largest difference of any x, y, width or height over the rounds so far. An
        // item at x 10.002 that began at 10 raises it to 0.002, and a later return to 10 does not
        // lower it again.
        for (const [j, value] of at.entries()) farthest = Math.max(farthest, Math.abs(value - first[i]!.at[j]!));
      }
      // A touch, as moving something there and back.
      const count = paintPage.reports.length;
      paintPage.session.onUpdateImage();
      paintPage.session.finishReports();
      // The noted count is the index of the first report made since then, so earlier reports
      // cannot be mistaken for this one. The first field of a report is skipped here; the text of
      // the SVG and the two coordinates of the rotation centre follow it.
      const [, text, rotationCenterX, rotationCenterY] = paintPage.reports[count]!;
      costume = { image: text as string, rotationCenterX, rotationCenterY };
    }
    return { farthest, items: first!.length };
  }, drawing);
  // Without this check an empty layer would pass, because with no items to compare the farthest
  // distance stays 0.
  expect(moved.items).toBeGreaterThan(6);
  // A steady drift may be about 0.0001 units for each round at most, since 99 such steps already
  // come to 0.0099.
  expect(moved.farthest).toBeLessThan(0.01);
});

/**
 * The head up to the comma is 22 characters long, and the large picture below is made by cutting
 * at exactly that place and adding 9000 zero bytes to the decoded rest. A picture of another type
 * would need another number there. The added bytes alone make about 12000 more characters of
 * base64.
 */
const picture =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAQAAAADCAIAAAA7ljmRAAAAGUlEQVR4nGP4z8DAAMb/GRgYGP4zMDAwAAAeEwP+qCxWOQAAAABJRU5ErkJggg==";

/**
 * Read while the tests are being collected, with a path relative to the working directory, so a
 * missing package fails the whole file and not just the case that uses the font. As base64 it fits
 * into the data URL of a font-face rule.
 */
const curls = fs.readFileSync("node_modules/@fontsource/pacifico/files/pacifico-latin-400-normal.woff2", "base64");

/** The same with so many letters that they are not read as markup. */
const large = `${picture.slice(0, 22)}${Buffer.concat([Buffer.from(picture.slice(22), "base64"), Buffer.alloc(9000)]).toString("base64")}`;

/** A line too long for the editor, beside a shape like any other. */
const endless = `<rect x="10" y="10" width="50" height="90" fill="#393"/><path d="${" ".repeat(500_000)}M30 20L180 35L50 110Q120 20 190 100" fill="#fc6" stroke="#129" stroke-width="5"/>`;

/** What drawings of other programs are made of. */
const foreign: Record<string, string> = {
  "text of several lines and styles": `<text x="10" y="30" font-size="20" fill="#336">One<tspan x="10" dy="24">two</tspan><tspan x="30" dy="1.2em" fill="red">three</tspan></text>
    <text x="190" y="80" text-anchor="end" font-size="1.5em">end</text>`,
  "blanks in a text": `<text transform="translate(10 30)" xml:space="preserve"><tspan x="0" y="0">  Hello  </tspan><tspan x="0" y="31">world</tspan></text><text x="10" y="100" font-size="40">A<tspan fill="red"> B </tspan>C</text>`,
  "embedded pictures": `<image xlink:href="${picture}" x="20" y="10" width="100" height="75" transform="rotate(10)"/><image href="${picture}" x="130" y="30" width="40" height="80"/>`,
  "large pictures, also in a style sheet": `<style>rect{fill:teal;background:url(${large})}</style><image xlink:href="${large}" x="20" y="10" width="100" height="75"/><rect x="130" y="30" width="40" height="80"/>`,
  "several large pictures": `<image href="${large}" x="20" y="10" width="100" height="75"/><image xlink:href="${large}" x="130" y="30" width="40" height="80"/>`,
  gradients: `<defs><linearGradient id="a"><stop stop-color="red"/><stop offset="0.5" stop-color="yellow"/><stop offset="1" stop-color="blue" stop-opacity="0.2"/></linearGradient>
    <radialGradient id="b" fx="0.2"><stop stop-color="white"/><stop offset="1" stop-color="green"/></radialGradient>
    <linearGradient id="c" xlink:href="#a" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="120" gradientTransform="rotate(20)"/></defs>
    <rect x="10" y="10" width="80" height="60" fill="url(#a)"/><rect x="100" y="10" width="90" height="40" fill="url(#b)"/><path d="M10 80h180v30H10z" fill="url(#c)" stroke="url(#a)" stroke-width="4"/>`,
  "masks and clips": `<defs><mask id="m"><rect width="200" height="120" fill="white"/><circle cx="60" cy="60" r="25" fill="#444"/></mask><clipPath id="k"><circle cx="150" cy="60" r="30"/></clipPath></defs>
    <g transform="rotate(4)" opacity="0.7"><rect x="10" y="10" width="100" height="100" fill="#c33" mask="url(#m)"/></g><path clip-path="url(#k)" d="M120 30h60v15h-60zM120 80h60v20h-60z"/><g clip-path="url(#k)"><rect x="120" y="30" width="60" height="60" fill="#393"/><path d="M120 30l60 60" stroke="white" stroke-width="8"/></g>`,
  "groups in groups": `<g transform="translate(20 10) scale(1.5)" stroke="#222" stroke-width="4" opacity="0.6"><g transform="rotate(15)" fill="orange"><rect width="40" height="30"/><g opacity="0.5" transform="translate(30 20)"><circle r="20"/><circle cx="15" r="20" fill="teal"/></g></g></g>`,
  "style sheets and dashes": `<style>.a{fill:#0aa;stroke:#055;stroke-width:5px} .b{fill:none;stroke:red;stroke-dasharray:10 5;stroke-width:4}</style><rect class="a" x="10" y="10" width="80" height="80"/><path class="b" d="M190 100 L100 20 L190 20"/>`,
  "links, inner documents and markers": `<defs><marker id="k" markerWidth="4" markerHeight="4" refX="2" refY="2" orient="auto"><path d="M0 0L4 2L0 4z" fill="red"/></marker></defs>
    <a href="#x"><rect x="10" y="10" width="30" height="30" fill="green"/></a><svg x="50" y="10" width="60" height="30" viewBox="0 0 10 10"><rect width="10" height="10" fill="blue"/></svg>
    <path d="M10 80H120" stroke="#000" stroke-width="6" marker-end="url(#k)"/>`,
  "colours of the text around and with an opacity": `<g color="red"><rect x="10" y="10" width="80" height="80" fill="currentColor"/></g><rect x="100" y="10" width="80" height="80" fill="rgb(10% 50% 90% / 50%)"/>`,
  "opacities in percent": `<rect width="80" height="80" opacity="50%"/><rect x="100" width="80" height="80" fill="red" fill-opacity="40%"/>`,
  "text that runs from the right": `<text x="190" y="50" font-size="30" direction="rtl">שלום!</text>`,
  "clipped pictures, and patterns and clips in shares of a shape": `<defs><clipPath id="c"><circle cx="50" cy="60" r="40"/></clipPath><clipPath id="d" clipPathUnits="objectBoundingBox"><circle cx=".5" cy=".5" r=".5"/></clipPath>
    <pattern id="p" width=".5" height=".5"><rect width="20" height="20" fill="teal"/></pattern></defs>
    <image clip-path="url(#c)" width="100" height="120" href="${picture}"/><rect x="100" width="90" height="50" clip-path="url(#d)"/><rect x="100" y="60" width="80" height="50" fill="url(#p)"/>`,
  "looks that come from groups, shares and style sheets": `<style>#t{transform-box:fill-box;transform-origin:center;transform:rotate(30deg)}</style><defs><linearGradient id="g"><stop stop-color="red"/><stop offset="1"/></linearGradient></defs>
    <g fill="url(#g)"><rect width="40" height="40"/><rect x="50%" width="20%" height="40"/></g><g visibility="hidden"><rect width="200" height="120"/><rect y="60" width="80" height="50" fill="gray" visibility="visible"/></g><rect id="t" x="110" y="60" width="60" height="30"/>`,
  "letters with places of their own": `<text x="10 60 110 160" y="40 50 60 40" font-size="50">ABCD</text><text x="100" y="90" font-size="40" text-anchor="middle" dominant-baseline="middle">EFG</text>`,
  "a damaged path among others": `<path d="M10 10H80V80H10zM100 10L190 x" stroke="red"/><rect x="100" y="50" width="80" height="50"/>`,
  "gradients that are turned in shares of their shape": `<defs><linearGradient id="a" gradientTransform="rotate(90)"><stop stop-color="red"/><stop offset="1" stop-color="blue"/></linearGradient>
    <radialGradient id="b" gradientTransform="translate(.5 .5) rotate(30) scale(1 .4) translate(-.5 -.5)"><stop stop-color="white"/><stop offset="1" stop-color="green"/></radialGradient>
    <linearGradient id="c" xlink:href="#a" gradientTransform="rotate(45 .5 .5)"/></defs>
    <rect x="10" y="10" width="80" height="40" fill="url(#a)"/><rect x="100" y="10" width="90" height="40" fill="url(#b)"/><rect x="10" y="60" width="120" height="50" fill="url(#c)"/><circle cx="165" cy="85" r="20" fill="none" stroke="url(#a)" stroke-width="8"/>`,
  "radial gradients on outlines": `<defs><radialGradient id="b"><stop offset=".9" stop-color="red"/><stop offset=".9" stop-color="blue"/></radialGradient><radialGradient id="u" gradientUnits="userSpaceOnUse" cx="150" cy="60" r="50"><stop stop-color="white"/><stop offset="1" stop-color="green"/></radialGradient></defs>
    <rect x="15" y="15" width="80" height="30" fill="none" stroke="url(#b)" stroke-width="12"/><ellipse cx="60" cy="85" rx="45" ry="15" fill="none" stroke="url(#b)" stroke-width="10"/><path d="M120 20L180 100M120 100L180 20" stroke="url(#u)" stroke-width="9"/>`,
  "gradients on texts": `<defs><linearGradient id="a" gradientTransform="rotate(45)"><stop stop-color="red"/><stop offset="100%" stop-color="lime"/></linearGradient><radialGradient id="r" r="70%" xlink:href="#a"/></defs>
    <text x="10" y="40" font-size="36" fill="url(#a)">Wide</text><text transform="rotate(5)" x="60" y="85" font-size="40" fill="url(#r)">A<tspan fill="blue"> b </tspan>C</text><text x="190" y="115" text-anchor="end" font-size="36" fill="url(#a)">End</text>`,
  "inner documents that cut": `<svg x="10" y="10" width="60" height="60"><circle cx="50" cy="50" r="40" fill="teal"/></svg>
    <svg x="90" y="10" width="50" height="100" viewBox="0 0 10 10" preserveAspectRatio="xMidYMin slice"><rect width="10" height="10" fill="red"/><circle cx="1" cy="1" r="4"/></svg>
    <svg x="150" y="20" width="20" height="20" overflow="visible"><rect width="40" height="40" fill="orange"/></svg>`,
  "pictures of single pixels": `<image href="${picture}" x="10" y="10" width="100" height="75" image-rendering="pixelated"/><image href="${picture}" x="120" y="10" width="70" height="90" preserveAspectRatio="none" style="image-rendering:pixelated"/>`,
  "pictures that leave a side out, or fill a frame": `<image href="${picture}" x="10" y="10" width="90"/><image href="${picture}" x="105" y="10" width="90" height="90" preserveAspectRatio="xMidYMid slice" transform="rotate(5)"/>`,
  "shares of inner documents": `<svg x="25%" y="10%" width="50%" height="80%"><rect width="100%" height="100%" fill="teal"/><circle cx="50%" cy="50%" r="20%" fill="red"/></svg>`,
  "blurred text": `<defs><filter id="f"><feGaussianBlur stdDeviation="0.5"/></filter></defs><text x="10" y="60" font-size="50" filter="url(#f)">Wide</text>`,
  "endless lines": endless,
  "masks of letters, of several shapes and of groups": `<defs><mask id="m"><text x="5" y="50" font-size="50" fill="white">AB</text></mask><mask id="n"><circle cx="120" cy="40" r="30" fill="white"/><circle cx="160" cy="40" r="20" fill="white"/></mask><mask id="o" fill="white"><g transform="translate(10 60)"><rect width="40" height="40"/><rect x="60" width="40" height="40"/></g></mask></defs>
    <rect width="100" height="60" fill="red" mask="url(#m)"/><rect width="200" height="60" fill="green" mask="url(#n)"/><rect y="60" width="200" height="60" fill="blue" mask="url(#o)"/>`,
  "clips with holes": `<g fill-rule="evenodd"><clipPath id="a"><path clip-rule="evenodd" d="M10 10h80v100h-80zM30 30h40v60h-40z"/></clipPath><clipPath id="b"><path d="M110 10h80v100h-80zM130 30h40v60h-40z"/></clipPath></g><rect width="200" height="120" fill="green" clip-path="url(#a)"/><rect width="200" height="120" fill="red" clip-path="url(#b)"/>`,
  "circles that tell one radius, and symbols that reach beyond their frame": `<ellipse cx="50" cy="60" rx="40" fill="red"/><symbol id="s" viewBox="0 0 10 10" overflow="visible"><circle cx="5" cy="5" r="8"/></symbol><use href="#s" x="130" y="40" width="40" height="40"/>`,
  "lines along texts, wide blanks and other capitals": `<text x="10" y="30" font-size="24" text-decoration="underline">Under <tspan fill="red" style="text-decoration:line-through">out</tspan></text>
    <text x="10" y="65" font-size="20" word-spacing="30" style="text-transform:uppercase">wide blanks</text>`,
  "small capitals and stretched letters": `<g stroke="#000" stroke-width="9"><text x="10" y="110" font-size="60" style="font-variant:small-caps">ox</text><text x="110" y="110" font-size="40" textLength="80" lengthAdjust="spacingAndGlyphs">o</text></g>`,
  "gradients that rely on others, fade, have one colour or places beyond their end": `<defs><linearGradient id="one"><stop stop-color="orange"/></linearGradient><linearGradient id="s"><stop offset="-1" stop-color="red"/><stop offset="3" stop-color="blue"/></linearGradient><linearGradient id="l" xlink:href="#s" gradientUnits="userSpaceOnUse" x1="0%" x2="40%" y1="0" y2="0"/>
    <radialGradient id="r" xlink:href="#l" cx="150" cy="60" r="25%" gradientTransform="matrix(1 0 0 .5 0 30)"/></defs><rect width="40" height="50" fill="url(#one)"/><rect x="45" width="40" height="120" style="fill:url(#l);fill-opacity:.4"/><rect x="110" width="80" height="120" fill="url(#r)"/><g fill-opacity=".3"><path fill="url(#one)" d="M0 60h40v60z"/></g>`,
  "arrowheads of several kinds": `<defs><marker id="a" viewBox="0 0 10 10" refX="10" refY="5" markerWidth="6" markerHeight="4" orient="auto-start-reverse"><path d="M0 0L10 5L0 10z" fill="context-stroke"/></marker><marker id="c" overflow="visible" markerUnits="userSpaceOnUse" orient="30"><rect width="20" height="8" style="fill:lime;stroke:context-fill"/></marker></defs>
    <g fill="none" stroke="teal" stroke-dasharray="9 4"><path d="M20 20C80 20 90 60 120 90" stroke-width="5" marker-start="url(#a)" marker-end="url(#a)"/><line x1="120" y1="20" x2="160" y2="30" stroke-width="3" marker-end="url(#c)" transform="rotate(9)"/></g><polyline points="20,60 50,100 90,110" fill="none" stroke="red" stroke-width="3" style="marker:url(#a)"/>`,
  "lines in stretched groups, and dashes in shares": `<g transform="scale(4 1)"><circle cx="12" cy="40" r="9" fill="none" stroke="red" stroke-width="5"/></g><path d="M10 80H190" stroke="#000" stroke-width="5%" stroke-dasharray="10%"/><path d="M10 105H190" pathLength="6" stroke="blue" stroke-width="9" stroke-dasharray="1"/>`,
  "letters that a drawing brings along": `<style>@font-face{font-family:Curls;src:url("data:font/woff2;base64,${curls}")}</style><text x="10" y="95" font-size="80" font-family="Curls" stroke="#000" stroke-width="5">Soo</text>`,
  "opacities in percent of a style, and two gradients with one name": `<linearGradient id="a"><stop stop-color="red"/><stop offset="1"/></linearGradient><linearGradient id="a"><stop stop-color="lime"/><stop offset="1"/></linearGradient>
    <rect width="80" height="120" fill="url(#a)"/><g style="stroke-opacity:50%;fill-opacity:30.00%"><rect x="100" y="10" width="80" height="90" stroke="blue" stroke-width="9"/></g>`,
  "rings of dashes, and dashed shapes that run the other way round": `<g fill="none" stroke-width="14"><circle cx="60" cy="60" r="40" stroke="red" stroke-dasharray="75 176"/><circle cx="60" cy="60" r="40" stroke="green" stroke-dasharray="100 151" stroke-dashoffset="-75"/><rect x="115" y="10" width="60" height="30" rx="9" stroke="blue" stroke-dasharray="50 130"/>
    <path d="M180 60H120V110H180z" stroke="teal" stroke-dasharray="70 15 5"/></g>`,
  "half-transparent shapes with a clip or in groups": `<clipPath id="c"><rect width="90" height="80"/></clipPath><circle clip-path="url(#c)" cx="60" cy="60" r="40" fill-opacity=".5" style="mix-blend-mode:multiply"/><g fill="red" fill-opacity=".4" stroke="blue" stroke-opacity=".3" stroke-width="9"><rect x="110" y="10" width="30" height="90"/><rect x="155" y="10" width="30" height="90" fill="green" stroke="black"/></g>`,
  "colours with an opacity of their own beside another one, faint patterns and gradients that have gone": `<pattern id="p" width="12" height="12" patternUnits="userSpaceOnUse"><rect width="8" height="12" fill="red"/></pattern><rect width="60" height="120" fill="#00880080" fill-opacity=".5" stroke="rgba(0,0,255,.5)" stroke-width="20" stroke-opacity="1"/>
    <rect x="80" width="60" height="120" style="fill:url(#p);fill-opacity:.4"/><rect x="150" width="40" height="50" fill="url(#gone)"/><rect x="150" y="60" width="40" height="50" fill="url(#gone) lime"/>`,
  "outlined and half-transparent letters, and lines that a mask cuts": `<text x="10" y="60" font-size="60" fill="#ff000080" stroke="rgba(0,0,255,.4)" stroke-width="6" text-decoration="underline">IT</text><mask id="m"><rect width="200" height="120" fill="white"/></mask><g mask="url(#m)"><path d="M130 40h40v40h-40z" fill="lime" stroke="blue" stroke-width="30"/></g>`,
  "a clip and a mask at once": `<clipPath id="c"><rect width="90" height="80"/></clipPath><mask id="m"><circle cx="90" cy="70" r="50" fill="white"/></mask><g clip-path="url(#c)" mask="url(#m)" transform="rotate(9)"><rect width="200" height="120" fill="red"/></g><rect x="100" width="100" height="120" mask="url(#m)" clip-path="url(#c)" transform="translate(60 20)"/>`,
  "places that could not be worked out": `<rect x="NaN" y="10" width="60" height="40" fill="red"/><g transform="translate(NaN,0)"><circle cx="100" cy="undefined" r="40"/></g><rect x="100" y="60" width="60" height="40" rx="auto" ry="9"/><polyline points="10,NaN 50,60"/>`,
  symbols: `<defs><path id="s" d="M0 0h30l-15 30z"/><symbol id="y" viewBox="0 0 10 10"><circle cx="5" cy="5" r="5"/></symbol></defs><use xlink:href="#s" x="10" y="10" fill="red"/><use href="#y" x="20" y="70" width="40" height="40" fill="purple"/>
    <defs><g id="u"><use href="#s"/><use href="#s" x="40" fill="green"/></g></defs><use href="#u" x="110" y="20" fill="orange"/>`,
};

// Each entry of the table becomes a test of its own, with its key in the title. It is rendered
// three times: by the browser as the stage shows it, by the editor after opening, and by the
// editor after storing and opening again.
test.each(Object.entries(foreign))("%s look as they do on the stage", async (_name, content) => {
  // The entries use both href and xlink:href, so the xlink prefix has to be declared here. Without
  // it the text would not be well-formed XML and could not be shown as an image.
  const text = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="200" height="120">${content}</svg>`;
  const page = await openPaintPage();
  // The function runs inside the page and cannot see variables of the test, which is why the text
  // is passed as an argument. Just three numbers come back, as the pixel data of one rendering
  // alone has 400 * 240 * 4 = 384000 bytes.
  const differences = await page.evaluate(async (text) => {
    const { paintPage } = globalThis;
    // Each call gets a fresh canvas that starts out transparent, so nothing of an earlier
    // rendering can shine through. The result holds four bytes for each pixel: red, green, blue
    // and alpha.
    const draw = (paint: (context: CanvasRenderingContext2D) => void) => {
      const canvas = document.createElement("canvas");
      [canvas.width, canvas.height] = [400, 240];
      paint(canvas.getContext("2d")!);
      return canvas.getContext("2d")!.getImageData(0, 0, 400, 240).data;
    };
    // Opens a costume and brings its rendering to the same place on the canvas as that of the
    // stage, whatever part of the drawing was stored. What lines the two up is the rotation
    // centre, so the one given here has to belong to the image given with it.
    const editor = async (image: string, imageId: string, rotationCenterX: number, rotationCenterY: number) => {
      paintPage.show({ image, imageFormat: "svg", imageId, rotationCenterX, rotationCenterY });
      await paintPage.whenOpen();
      // At a resolution of 72 one pixel stands for one unit of the project, so nothing is scaled
      // here. The raster is kept out of the project, where it would otherwise become part of the
      // costume that is stored next.
      const drawn = paintPage.paper.project.activeLayer.rasterize({ resolution: 72, insert: false });
      // The shift makes project and stage meet at the rotation centre. The centre 100, 60 of the
      // drawing falls on 200, 120 of the doubled canvas, and the project's point 480, 360 is drawn
      // there too, as 480 - 280 = 200 and 360 - 240 = 120.
      return draw((context) => context.drawImage(drawn.canvas, drawn.bounds.left - 280, drawn.bounds.top - 240));
    };
    const image = new Image();
    // An SVG shown as an image can use neither the fonts of the page nor other files, so the fonts
    // it needs have to be part of its own text. The encoding keeps characters such as # from
    // ending the data URL early.
    image.src = `data:image/svg+xml;utf8,${encodeURIComponent(paintPage.inlineFonts(text))}`;
    // An image that has not loaded yet would leave the canvas empty, and the reference would be
    // blank.
    await image.decode();
    const stage = draw((context) => context.drawImage(image, 0, 0, 400, 240));
    // The point 100, 60 is the middle of the 200 by 120 drawing.
    const opened = await editor(text, "opened", 100, 60);
    const count = paintPage.reports.length;
    paintPage.session.onUpdateImage();
    paintPage.session.finishReports();
    const [, stored, x, y] = paintPage.reports[count]!;
    // The reported centre has to be used instead of 100, 60, because a stored costume can be cut
    // down to what shows, and its coordinates then start elsewhere.
    const again = await editor(stored as string, "again", x, y);
    // Soft edges may fall a little differently.
    const differing = (one: Uint8ClampedArray, other: Uint8ClampedArray) =>
      one.reduce((sum, byte, i) => sum + (Math.abs(byte - other[i]!) > 60 ? 1 : 0), 0);
    // The second opening is measured against the first and not against the stage, so it tells what
    // storing changed. The last number compares the stage with an empty canvas and so says how
    // much there is to see, which makes the other two comparable between sparse and full drawings.
    return {
      opened: differing(stage, opened),
      again: differing(opened, again),
      drawn: differing(stage, new Uint8ClampedArray(stage.length)),
    };
  }, text);
  // A drawing that shows nearly nothing would make the ratios below meaningless, and an empty one
  // would divide by zero.
  expect(differences.drawn).toBeGreaterThan(1000);
  // Letters may stand a part of a pixel apart.
  expect(differences.opened / differences.drawn).toBeLessThan(0.02);
  // Both sides were drawn by the editor here, so the limit is half of the one above. With 50000
  // drawn bytes, fewer than 1000 may differ from the stage and fewer than 500 between the two
  // openings.
  expect(differences.again / differences.drawn).toBeLessThan(0.01);
});

// The size is read from the viewBox of the stored costume, which tells how much of the drawing the
// editor kept.
test("a costume is as large as all that shows, the colour behind it and outlines included", async () => {
  const page = await openPaintPage();
  const sizes = await page.evaluate(async () => {
    const { paintPage } = globalThis;
    const clip = `<clipPath id="c"><rect x="50" y="50" width="50" height="40"/></clipPath>`;
    // None of this shows: empty groups, paths without any points and a huge rectangle that is not
    // displayed. If one of them counted, the sizes below would change.
    const hidden = `<g><g/><path d=""/></g><path d=""/><g style="display:none"><rect x="-99" width="999" height="999"/></g>`;
    // The rectangle reaches from -99 to 900 both ways and covers the clip completely, so what
    // shows is exactly the 50 by 40 area of the clip.
    const content = `${clip}${hidden}<g clip-path="url(#c)"><rect x="-99" width="999" height="999"/></g>`;
    // The outer edge runs from 50 to 80. Half of the stroke of 4 lies outside of it on each side,
    // which gives 30 + 2 + 2 = 34. The hole lies inside and must not add anything.
    const holed = `<path d="M50 50h30v30h-30zm8 8h14v14h-14z" stroke="red" stroke-width="4"/>`;
    const sizes: string[] = [];
    // Each piece also finishes the opening svg tag, which is left open in the template. That is
    // how the second one can add a style attribute to the root.
    for (const rest of [`>${content}`, ` style="background: #def">${content}`, `>${holed}`]) {
      const image = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="120"${rest}</svg>`;
      paintPage.show({ image, imageFormat: "svg", imageId: rest, rotationCenterX: 0, rotationCenterY: 0 });
      await paintPage.whenOpen();
      const count = paintPage.reports.length;
      paintPage.session.onUpdateImage();
      paintPage.session.finishReports();
      // Takes the first viewBox in the stored text. If there is none, the access to the match
      // throws and the test fails.
      sizes.push(/viewBox="([^"]+)/.exec(paintPage.reports[count]![1] as string)![1]!);
    }
    return sizes;
  });
  // Clipped content counts by its clip, a background by the whole 200 by 120 drawing, and an
  // outlined shape with its stroke. All three start at 0 0, although the content of the first and
  // the last begins near 50 50 in the drawing.
  expect(sizes).toEqual(["0 0 50 40", "0 0 200 120", "0 0 34 34"]);
});

// The same picture is opened three times under different ids, so that from the second time on the
// browser may already have it at hand. Its place has to be the same either way.
test("undo leaves a picture in its place that the browser still knew when the costume was opened again", async () => {
  const page = await openPaintPage();
  const places = await page.evaluate(async (address) => {
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="120"><image href="${address}" x="20" y="10" width="100" height="75"/></svg>`;
    // The bounds are turned into text because a set compares objects by identity, and equal
    // rectangles would count as different. The item is looked up on each call, so the reading
    // stays right even if undo puts a new item in its place.
    const place = () => String(paintPage.helpers.paintingLayer().firstChild.bounds);
    const found = new Set<string>();
    for (const imageId of ["once", "again", "a third time"]) {
      paintPage.show({ image, imageFormat: "svg", imageId, rotationCenterX: 100, rotationCenterY: 60 });
      await paintPage.whenOpen();
      found.add(place());
      // The move is reported as a change before it is undone, so that there is a step to take
      // back. Were the place restored by undo another one than after opening, the set would get a
      // second entry.
      paintPage.helpers.paintingLayer().firstChild.translate([50, 50]);
      paintPage.session.onUpdateImage();
      paintPage.session.onUndo();
      found.add(place());
    }
    return found.size;
  }, picture);
  // Six readings, two in each of three rounds, have to come down to a single place.
  expect(places).toBe(1);
});

test("a picture that lies in another file leaves nothing that whoever pastes a copy would wait for", async () => {
  const page = await openPaintPage();
  await page.evaluate(() => {
    // Neither image can load: the first has no address at all, and the data of the second are far
    // too short for a picture. The rectangle is the one part that can be shown.
    const content = `<rect width="50" height="50"/><image width="50" height="50"/><image width="9" height="9" href="data:image/png;base64,AA"/>`;
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="120">${content}</svg>`;
    paintPage.show({ image, imageFormat: "svg", imageId: "linked", rotationCenterX: 100, rotationCenterY: 60 });
    return paintPage.whenOpen();
  });
  await page.keyboard.press("Control+c");
  await page.keyboard.press("Control+v");
  // Two children are the rectangle and its pasted copy. Pasting may finish later than the key
  // press, so the page is asked until the number fits; if it never does, the wait runs into its
  // time limit and the test fails.
  await page.waitForFunction(() => paintPage.helpers.paintingLayer().children.length === 2);
});

// The path has half a million blanks in its data, while the rectangle beside it is plain. The test
// checks that the one is turned into pixels without dragging the other along, and that this
// conversion alone does not count as an edit.
test("an endless line opens as a picture, and the costume stays as it is until it is edited", async () => {
  const page = await openPaintPage();
  const found = await page.evaluate(async (content) => {
    const { paintPage } = globalThis;
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="120">${content}</svg>`;
    paintPage.show({ image, imageFormat: "svg", imageId: "endless", rotationCenterX: 100, rotationCenterY: 60 });
    await paintPage.whenOpen();
    const items = paintPage.paper.project.activeLayer.children.map(({ className }) => className);
    // There was no onUpdateImage before this call, so it has nothing to hand over. Mounting the
    // editor anew afterwards opens the costume once more, and that must not cause a report either.
    paintPage.session.finishReports();
    paintPage.remount();
    await paintPage.whenOpen();
    return { items, reports: paintPage.reports.length };
  }, endless);
  // The items stand in the order in which they are drawn, so the rectangle comes first as a path
  // and the endless line follows as a raster.
  expect(found).toEqual({ items: ["Path", "Raster"], reports: 0 });
});

test("a shape stays one in a mask that only tells where it shows, whatever its colour", async () => {
  const page = await openPaintPage();
  // The colour of the mask is what matters. Read by brightness, #D9D9D9 would let about 217 / 255
  // = 0.85 through and make the shape slightly transparent. With mask-type alpha just the opacity
  // counts, which is full, so the mask does no more than a clip would.
  const image = `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24"><mask id="m" style="mask-type:alpha"><rect width="24" height="24" fill="#D9D9D9"/></mask><g mask="url(#m)"><path d="M4 4h9v9z"/></g></svg>`;
  const pictures = await page.evaluate(async (image) => {
    paintPage.show({ image, imageFormat: "svg", imageId: "icon", rotationCenterX: 12, rotationCenterY: 12 });
    await paintPage.whenOpen();
    const layer = paintPage.helpers.paintingLayer();
    // Items that serve as a clip are left out of the count, because the mask may well have become
    // one and would be counted as a second path.
    return ["Path", "Raster"].map((className) => layer.getItems({ className, clipMask: false }).length);
  }, image);
  // One editable path and no raster, so the shape was not turned into pixels for the sake of its
  // mask.
  expect(pictures).toEqual([1, 0]);
});

test("letters that lean out of their line are not cut off", async () => {
  const page = await openPaintPage();
  const { whole, stored } = await page.evaluate(async () => {
    const { paintPage } = globalThis;
    // In a slanted serif font the tail of the j reaches to the left of where the text starts, and
    // the top of the f to the right of where it ends. A costume cut to the nominal width of the
    // line would lose both.
    const text = `<text x="50" y="150" font-family="serif" font-style="italic" font-size="150">jf</text>`;
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="240">${text}</svg>`;
    // Counts the pixels that are at least half opaque. The stored costume may have its origin
    // elsewhere than the original, and a count does not depend on where the letters stand, so the
    // two need not be lined up.
    const inkOf = async (svg: string) => {
      const drawn = new Image();
      drawn.src = `data:image/svg+xml;utf8,${encodeURIComponent(svg)}`;
      await drawn.decode();
      const context = document.createElement("canvas").getContext("2d")!;
      // A canvas is 300 by 150 unless told otherwise. The width is enough for the drawing of 240,
      // but the height has to be raised, or the lower part of the letters would be missing from
      // the count.
      context.canvas.height = 240;
      context.drawImage(drawn, 0, 0);
      // Every fourth byte, beginning with index 3, is the alpha of a pixel.
      return context.getImageData(0, 0, 300, 240).data.filter((byte, i) => i % 4 === 3 && byte > 127).length;
    };
    paintPage.show({ image, imageFormat: "svg", imageId: "letters", rotationCenterX: 0, rotationCenterY: 0 });
    await paintPage.whenOpen();
    const count = paintPage.reports.length;
    paintPage.session.onUpdateImage();
    paintPage.session.finishReports();
    return { whole: await inkOf(image), stored: await inkOf(paintPage.reports[count]![1] as string) };
  });
  // Makes sure that there are letters at all, as the ratio below relies on it.
  expect(whole).toBeGreaterThan(1000);
  // Two digits mean a difference of less than 0.005, so the stored letters may have gained or lost
  // at most half a percent of their pixels.
  expect(stored / whole).toBeCloseTo(1, 2);
});

// In CSS an unquoted serif is the generic family, whatever its capitals, so a font that is really
// called Serif can easily be mistaken for it. The test loads such a font and tells by the width of
// the words which one was used.
test('"Serif" is the font of that name, in drawings and for the text tool, and lists of fonts keep theirs', async () => {
  const page = await openPaintPage();
  const texts = await page.evaluate(async () => {
    const { paper, show, whenOpen } = paintPage;
    // Its letters are as wide as those of another one, which no font of the machine has.
    const file = await fetch("/node_modules/@fontsource/open-sans/files/open-sans-latin-400-normal.woff2");
    // The font is loaded before the costume is opened, since text measured earlier would get the
    // width of a fallback font.
    document.fonts.add(await new FontFace("Serif", await file.arrayBuffer()).load());
    // The last entry is a list of several fonts in one attribute, which has to come back as a
    // whole and not just as its first name.
    const families = ["Sans Serif", "Serif", "Noto Sans CJK JP, Hiragino Sans, Yu Gothic, sans-serif"];
    const lines = families.map((family, i) => `<text y="${30 * i}" font-family="${family}">Wide words</text>`);
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="99" height="99">${lines.join("")}</svg>`;
    show({ image, imageFormat: "svg", imageId: "fonts" });
    await whenOpen();
    const texts = paper.project.getItems({ className: "PointText" }) as paper.PointText[];
    return texts.map(({ bounds, fontFamily }) => ({
      fontFamily,
      width: bounds.width,
      isStored: families.includes(fontFamily),
    }));
  });
  // Three times true also says that there are exactly three texts and that none was dropped or
  // split.
  expect(texts.map(({ isStored }) => isStored)).toEqual([true, true, true]);
  // The same words in the font loaded as Serif have to be as wide as those in Sans Serif, to
  // within 0.0005. With the generic serif font of the machine the width would be another one.
  expect(texts[1]!.width).toBeCloseTo(texts[0]!.width, 3);
});
