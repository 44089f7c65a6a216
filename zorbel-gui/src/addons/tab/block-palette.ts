/*
 * Adds a category with blocks of add-ons to the palette. Offered blocks are kept in a map by their
 * code, and the runtime's `getBlocksXML` is wrapped so that its result ends with the category,
 * built from the map at each call. Blocks whose add-on is off are left out there, so a switched
 * add-on only has to ask for a redraw.
 */
import addonsIcon from "lucide-static/icons/puzzle.svg?raw";
import { argumentKinds } from "#block-kit/procedures/code.ts";
import { escapeXml } from "#runtime/util/xml.ts";
import { colouredIcon } from "#widgets/icons/index.ts";
import { wrapMethod } from "../../lib/wrapped-methods.ts";
import { stateBridge } from "./state-bridge.ts";
import type { AddonTab } from "./tab.ts";

const ID = "a-b";
const [COLOUR, BORDER] = ["#29beb8", "#3aa8a4"];

const shadows: Record<string, string> = {
  s: '<shadow type="text"><field name="TEXT"/></shadow>',
  n: '<shadow type="math_number"><field name="NUM"/></shadow>',
};

const blocks = new Map<string, AddonTab>();

function blockXml(code: string): string {
  const { vm } = stateBridge.state.zorbelGui;
  const names = vm.getAddonBlock(code)?.arguments ?? [];
  // The names serve as argument ids too. Their JSON contains quotes, which would end the attribute
  // if they were not escaped.
  const list = escapeXml(JSON.stringify(names));
  const kinds = argumentKinds(code);
  // A kind that has no entry in `shadows` gets an empty slot.
  const slots = names.map((name, i) => `<value name="${escapeXml(name)}">${shadows[kinds[i]] ?? ""}</value>`);
  const attributes = `proccode="${escapeXml(code)}" argumentids="${list}" argumentnames="${list}" argumentdefaults="[]"`;
  return `<block type="procedures_call"><mutation ${attributes} warp="false"/>${slots.join("")}</block>`;
}

/** The palette's category with the blocks of the add-ons that are on. */
function category(): { id: string; xml: string }[] {
  const offered = [...blocks].filter(([, tab]) => !tab.isDisabled);
  // With nothing to offer, the palette gets no category at all.
  if (!offered.length) return [];
  const name = escapeXml(stateBridge.state.locales.messages["pq.menuBar.addons"] ?? "Addons");
  const icon = escapeXml(colouredIcon(addonsIcon, COLOUR));
  const head = `id="${ID}" name="${name}" colour="${COLOUR}" secondaryColour="${BORDER}" iconURI="${icon}"`;
  return [{ id: ID, xml: `<category ${head}>${offered.map(([code]) => blockXml(code)).join("")}</category>` }];
}

const redraw = () => void stateBridge.state.zorbelGui.vm.runtime.emit("TOOLBOX_EXTENSIONS_NEED_UPDATE");

/** Puts a block into the palette while its add-on is on. */
export function offerBlock(tab: AddonTab, code: string): void {
  if (!blocks.size) {
    const { runtime } = stateBridge.state.zorbelGui.vm;
    wrapMethod(runtime, "getBlocksXML", (next, target) => [...next(target), ...category()]);
  }
  // Asked before the map gets the tab, so that an add-on with several blocks listens for the
  // switch only once.
  if (![...blocks.values()].includes(tab)) tab.onSwitch(redraw);
  blocks.set(code, tab);
  redraw();
}
