/**
 * A page with one workspace, for trying the kit by hand and for pictures of it.
 * Address: ?page=all|script|empty &toolbox=1 &theme=dark &rtl=1 &scale=1 &shape=70,300,0 &locale=de &cats=1
 */

import { blockCatalog } from "#runtime/blocks/catalog.ts";
import { defaultColours } from "../colours.ts";
import { kit } from "../facade.ts";
import { loadBlockTexts } from "../messages/load.ts";
import { setBlockShape } from "../render/block-shape.ts";
import { makeToolboxXML, paletteBlock } from "../toolbox-xml.ts";
import { sampleScript } from "./sample.ts";

const query = new URLSearchParams(location.search);
/**
 * The fallback applies only when the parameter is absent from the address.
 */
const option = (name: string, fallback: string) => query.get(name) ?? fallback;

const dark = option("theme", "light") === "dark";
const darkColours = {
  ...defaultColours,
  workspace: "#1e1e1e",
  flyout: "#1e1e1e",
  toolbox: "#111111",
  toolboxText: "#cccccc",
  flyoutLabelColor: "#cccccc",
  buttonActiveBackground: "#222222",
  buttonBorder: "#444444",
  buttonForeground: "#cccccc",
  contextMenuBackground: "#111111",
  contextMenuForeground: "#cccccc",
  contextMenuBorder: "#444444",
  valueReportBackground: "#1e1e1e",
  valueReportBorder: "#333333",
  valueReportForeground: "#eeeeee",
  scrollbar: "#555555",
  gridColor: "#353535",
};

await loadBlockTexts(option("locale", "en"));
kit.ZorbelMsgs.setLocale(option("locale", "en"));
// Like `rtl` and `toolbox`, this counts by presence, so `cats=0` turns it on too.
kit.useCatBlocks_ = query.has("cats");
/**
 * The default "70,300,0" gives padding 70, corners 300 and notches 0. The shape is set before the
 * workspace is injected and any block is drawn.
 */
const [padding, corners, notches] = option("shape", "70,300,0").split(",").map(Number);
setBlockShape(kit.BlockSvg, { padding, corners, notches });

const workspace = kit.inject(document.getElementById("area")!, {
  media: "../media/default/",
  rtl: query.has("rtl"),
  colours: dark ? darkColours : {},
  toolbox: query.has("toolbox") ? makeToolboxXML(false, false, "sprite") : null,
  comments: true,
  scrollbars: true,
  zoom: { controls: true, wheel: true, startScale: Number(option("scale", "0.675")) },
  grid: { spacing: 40, length: 2, colour: dark ? "#353535" : "#ddd" },
});
Object.assign(window, { kit, workspace, blockCatalog });

/** All blocks of the catalogue in columns by category, their slots filled as in the palette. */
function catalogueXml(): string {
  // Holds the next free y for each category. A Map keeps insertion order, so a category's position
  // among the keys is also its column: the first stands at x = 20, the second at 380.
  const columns = new Map<string, number>();
  let xml = "";
  for (const [opcode, entry] of Object.entries(blockCatalog)) {
    if (!kit.Blocks[opcode] || entry.category === "myBlocks") continue;
    if (!columns.has(entry.category)) columns.set(entry.category, 20);
    const x = 20 + [...columns.keys()].indexOf(entry.category) * 360;
    const y = columns.get(entry.category)!;
    // With a string pattern, replace changes only the first match, so the outer block gets the
    // position and blocks nested in its slots do not.
    xml += paletteBlock(opcode).replace("<block", `<block x="${x}" y="${y}"`);
    const mouths = entry.inputs.filter(({ accepts }) => accepts === "statement").length;
    // A block with two statement inputs placed at y = 20 moves the next one to 20 + 48 + 88 = 156;
    // a hat adds 16 more.
    columns.set(entry.category, y + 48 + mouths * 44 + (entry.kind === "hat" ? 16 : 0));
  }
  return `<xml><variables><variable id="v" type="">score</variable><variable id="l" type="list">names</variable></variables>${xml}</xml>`;
}

const page = option("page", "all");
if (page !== "empty") {
  // Any value other than "all" or "empty" loads the sample script.
  const xml = kit.Xml.textToDom(page === "all" ? catalogueXml() : sampleScript);
  kit.Xml.clearWorkspaceAndLoadFromXml(xml, workspace);
}
// Set last, after the awaited texts and the loading of blocks, so it stays unset if an earlier
// step throws.
document.body.dataset.ready = "true";
