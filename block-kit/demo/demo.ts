/**
 * A page with one workspace, for trying the kit by hand and for pictures of it.
 * Address: ?page=all|empty &theme=dark &rtl=1 &scale=1 &shape=70,300,0 &locale=de
 */

import { blockCatalog } from "#runtime/blocks/catalog.ts";
import { defaultColours } from "../colours.ts";
import { kit } from "../facade.ts";
import { shapeLikeAddon } from "./shape.ts";

const query = new URLSearchParams(location.search);
const option = (name: string, fallback: string) => query.get(name) ?? fallback;

const dark = option("theme", "light") === "dark";
const colours = dark
  ? { ...defaultColours, workspace: "#1e1e1e", flyout: "#1e1e1e", toolbox: "#111111", gridColor: "#353535" }
  : {};
shapeLikeAddon(option("shape", "70,300,0").split(",").map(Number));

const workspace = kit.inject(document.getElementById("area")!, {
  media: "../media/default/",
  rtl: query.has("rtl"),
  colours,
  scrollbars: true,
  zoom: { controls: true, wheel: true, startScale: Number(option("scale", "0.675")) },
  grid: { spacing: 40, length: 2, colour: dark ? "#353535" : "#ddd" },
});
Object.assign(window, { kit, workspace });

/** All blocks of one category in a column, their slots filled as in the palette. */
function showCatalogue(): void {
  const columns = new Map<string, number>();
  const side = query.has("rtl") ? -1 : 1;
  for (const [opcode, entry] of Object.entries(blockCatalog)) {
    if (!kit.Blocks[opcode] || entry.category === "myBlocks") continue;
    if (!columns.has(entry.category)) columns.set(entry.category, 20);
    const column = [...columns.keys()].indexOf(entry.category);
    const block = workspace.newBlock(opcode);
    for (const { name, shadow } of entry.inputs) {
      if (!shadow) continue;
      const child = workspace.newBlock(shadow.opcode);
      child.setShadow(true);
      child.setFieldValue(shadow.value, shadow.field);
      child.initSvg();
      child.outputConnection.connect(block.getInput(name)!.connection!);
    }
    block.initSvg();
    block.render();
    const y = columns.get(entry.category)!;
    block.moveBy(side * (20 + column * 360), y);
    columns.set(entry.category, y + block.getHeightWidth().height + 14);
  }
}

if (option("page", "all") === "all") showCatalogue();
document.body.dataset.ready = "true";
