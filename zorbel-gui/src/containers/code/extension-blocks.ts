import type { BlockJson as KitBlockJson } from "#block-kit/blocks/json.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { BlockEntry, BlockJson, ExtensionRecord } from "#runtime/extensions/records.ts";
import { BLOCKS_THREE, type Theme } from "../../lib/themes/theme.ts";
import { defineDynamicExtensionBlock } from "./dynamic-extension-block.ts";

const lines = (colour: string): string => encodeURIComponent(`fill="none" stroke="${colour}"`);

/** An extension block in the colours of the theme. The standard block set leaves it as the extension has it. */
export function applyExtensionBlockColors(definition: BlockJson, theme: Theme): BlockJson {
  if (theme.blocks === BLOCKS_THREE) return definition;
  const extensions = definition.extensions as string[] | undefined;
  if (!extensions?.includes("default_extension_colors")) {
    const { primary, secondary, tertiary, quaternary } = theme.getCustomExtensionColors();
    // A block set of one's own has no rules for foreign colours.
    if (!primary || !secondary || !tertiary || !quaternary) return definition;
    const colour = definition.colour as string;
    return {
      ...definition,
      colour: primary(colour),
      colourSecondary: secondary(colour),
      colourTertiary: tertiary(colour),
      colourQuaternary: quaternary(colour),
    };
  }
  const { pen, text } = theme.getBlockColors();
  const { primary, secondary, tertiary, quaternary } = pen;
  const colours = {
    colour: primary,
    colourSecondary: secondary,
    colourTertiary: tertiary,
    colourQuaternary: quaternary,
  };
  const icons = theme.getExtensions();
  const [first, ...others] = (definition.args0 as { type: string; src?: string }[] | undefined) ?? [];
  if (first?.type !== "field_image" || !Object.keys(icons).length) return { ...definition, ...colours };
  // Those without an icon in this block set have one in white lines, which a light block would hide.
  const src = icons[definition.type.split("_")[0]]?.blockIconURI ?? first.src?.replace(lines("#ffffff"), lines(text));
  return { ...definition, ...colours, args0: [{ ...first, src }, ...others] };
}

const entriesOf = ({ customFieldTypes, menus, blocks }: ExtensionRecord): BlockEntry[] => [
  ...Object.values(customFieldTypes).map((type) => type.zorbelBlocksDefinition),
  ...menus,
  ...blocks,
];

/** What each block type looked like when it was defined last. */
const looks = new Map<string, string>();

/** What each extension was defined from last. */
const defined = new Map<string, ExtensionRecord>();

/** Makes the blocks of an extension known, and forgets those that it no longer has. Gives the types whose look is new. */
export function defineExtensionBlocks(kit: Kit, extension: ExtensionRecord, theme: Theme): Set<string> {
  const changed = new Set<string>();
  const entries = entriesOf(extension);
  const types = new Set(entries.map(({ json }) => json?.type));
  const former = defined.get(extension.id);
  for (const { json } of former ? entriesOf(former) : []) {
    if (!json || types.has(json.type)) continue;
    delete kit.Blocks[json.type];
    looks.delete(json.type);
    changed.add(json.type);
  }
  defined.set(extension.id, extension);
  for (const entry of entries) {
    if (!entry.json) continue;
    const { type } = entry.json;
    const json = applyExtensionBlockColors(entry.json, theme);
    if (entry.info.isDynamic) kit.Blocks[type] = defineDynamicExtensionBlock(extension, entry, json);
    else kit.defineBlocksWithJsonArray([json as KitBlockJson]);
    const look = JSON.stringify(json);
    if (looks.get(type) !== look) changed.add(type);
    looks.set(type, look);
  }
  return changed;
}

/** Forgets the blocks of an extension that is gone. */
export function forgetExtensionBlocks(kit: Kit, extension: ExtensionRecord): void {
  for (const { json } of entriesOf(extension)) {
    if (!json) continue;
    delete kit.Blocks[json.type];
    looks.delete(json.type);
  }
  defined.delete(extension.id);
}
