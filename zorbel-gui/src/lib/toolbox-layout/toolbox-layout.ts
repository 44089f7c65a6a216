import { makeToolboxXML } from "#block-kit/toolbox-xml.ts";
import { writeXml } from "#runtime/util/xml.ts";
import {
  defaultToolboxLayout,
  type ToolboxGroup,
  type ToolboxGroupBlock,
  type ToolboxLayout,
} from "../stored-settings.ts";
import { defaultBlockColors } from "../themes/theme.ts";

/** The categories that the user can arrange, with the names of their titles in the block kit. */
export const toolboxLayoutCategories = [
  { id: "motion", name: "Motion", message: "MOTION" },
  { id: "looks", name: "Looks", message: "LOOKS" },
  { id: "sound", name: "Sound", message: "SOUND" },
  { id: "events", name: "Events", message: "EVENTS" },
  { id: "control", name: "Control", message: "CONTROL" },
  { id: "sensing", name: "Sensing", message: "SENSING" },
  { id: "operators", name: "Operators", message: "OPERATORS" },
] as const;

export const GROUP_COLOUR = "#4c97ff";
export const GROUP_BORDER = "#3373cc";

/** Names a block by its place in its category. Stored layouts hold these keys. */
export const toolboxBlockKey = (categoryId: string, type: string, index: number): string =>
  `${categoryId}:${type}:${index}`;

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === "object" && value !== null;

/** A file from elsewhere may hold a record where a text belongs, which nobody could show. */
const textOr = (value: string | undefined, otherwise: string): string =>
  value && typeof value !== "object" ? value : otherwise;

function normalizeGroup(group: Partial<ToolboxGroup>, index: number): ToolboxGroup {
  return {
    id: textOr(group.id, `custom-${index + 1}`),
    name: textOr(group.name, `Custom ${index + 1}`),
    colour: textOr(group.colour, GROUP_COLOUR),
    secondaryColour: textOr(group.secondaryColour, textOr(group.colour, GROUP_BORDER)),
    blocks: (Array.isArray(group.blocks) ? group.blocks : []).map((block: ToolboxGroupBlock) => ({
      ...block,
      // An earlier name of the category.
      categoryId: block.categoryId === "event" ? "events" : block.categoryId,
    })),
  };
}

/** Whoever copies a group within a file copies its id too, and could then only change or delete both. */
function withOwnIds(groups: ToolboxGroup[]): ToolboxGroup[] {
  const taken = new Set<string>();
  return groups.map((group) => {
    let { id } = group;
    while (taken.has(id)) id = `${id}-`;
    taken.add(id);
    return { ...group, id };
  });
}

/** A complete layout of whatever was stored. Throws for a group or a block that is null. */
export function normalizeToolboxLayout(value: unknown): ToolboxLayout {
  const given = isRecord(value) ? value : {};
  return {
    enabled: given.enabled === true,
    hiddenBlocks: isRecord(given.hiddenBlocks) ? (given.hiddenBlocks as ToolboxLayout["hiddenBlocks"]) : {},
    groups: Array.isArray(given.groups) ? withOwnIds(given.groups.map(normalizeGroup)) : defaultToolboxLayout.groups,
  };
}

/** The same for what this editor has stored itself: a damaged one counts as none. */
export function readToolboxLayout(value: unknown): ToolboxLayout {
  try {
    return normalizeToolboxLayout(value);
  } catch {
    return defaultToolboxLayout;
  }
}

/** The hidden blocks of a category. Files from elsewhere may hold anything in their place. */
export function hiddenBlocksOf({ hiddenBlocks }: ToolboxLayout, categoryId: string): string[] {
  const keys = Object.hasOwn(hiddenBlocks, categoryId) ? hiddenBlocks[categoryId] : [];
  return Array.isArray(keys) ? keys : [];
}

interface PlacedBlock {
  key: string;
  type: string;
  index: number;
  element: Element;
}

const isNamed = (element: Element, name: string): boolean => element.localName.toLowerCase() === name;

const categoriesIn = (root: Element): Element[] => [...root.children].filter((child) => isNamed(child, "category"));

/** The blocks of a category that can be arranged, with their places. */
function blocksIn(category: Element): PlacedBlock[] {
  const categoryId = category.getAttribute("id") ?? "";
  return [...category.children]
    .filter((child) => isNamed(child, "block") && child.getAttribute("type"))
    .map((element, index) => {
      const type = element.getAttribute("type")!;
      return { key: toolboxBlockKey(categoryId, type, index), type, index, element };
    });
}

const isArrangeable = (category: Element): boolean =>
  toolboxLayoutCategories.some(({ id }) => id === category.getAttribute("id"));

/** In another toolbox, such as that of the stage, a block may stand at another place or be missing. */
function findBlock(blocks: readonly PlacedBlock[] | undefined, { key, type }: ToolboxGroupBlock) {
  return blocks?.find((block) => block.key === key) ?? blocks?.find((block) => block.type === type);
}

/** The toolbox as the user has arranged it. A layout that is switched off returns the very same text. */
export function applyToolboxLayout(xml: string, storedLayout: unknown): string {
  const layout = readToolboxLayout(storedLayout);
  if (!layout.enabled) return xml;
  const page = new DOMParser().parseFromString(xml, "text/xml");
  if (page.querySelector("parsererror")) return xml;
  const root = page.documentElement;
  const categories = categoriesIn(root);
  const blocks = new Map<string, PlacedBlock[]>();
  for (const category of categories.filter(isArrangeable)) {
    const placed = blocksIn(category);
    const id = category.getAttribute("id")!;
    // Hidden blocks can still stand in groups.
    blocks.set(id, placed);
    const hidden = hiddenBlocksOf(layout, id);
    for (const { key, element } of placed) if (hidden.includes(key)) element.remove();
  }
  const anchor = categories.find(
    (category) =>
      ["variables", "myBlocks"].includes(category.getAttribute("id") ?? "") || category.getAttribute("custom"),
  );
  for (const { id, name, colour, secondaryColour, blocks: chosen } of layout.groups) {
    const group = page.createElementNS(root.namespaceURI, "category");
    const attributes = { name, id: `customToolbox-${id}`, colour, secondaryColour: secondaryColour || colour };
    for (const [key, value] of Object.entries(attributes)) group.setAttribute(key, value);
    for (const reference of chosen) {
      const block = findBlock(blocks.get(reference.categoryId), reference);
      if (block) group.append(block.element.cloneNode(true));
    }
    if (group.childElementCount > 0) root.insertBefore(group, anchor ?? null);
  }
  return writeXml(page);
}

/** One block that the user can hide or put into a group. */
export interface ToolboxBlockEntry {
  key: string;
  categoryId: string;
  categoryColour: string;
  categorySecondaryColour: string;
  xmlText: string;
  type: string;
  index: number;
}

/** All blocks that can be arranged: those of a sprite, in the standard colours. */
export function listDefaultToolboxBlocks(): ToolboxBlockEntry[] {
  const xml = makeToolboxXML(false, false, "", [], "", "", "", defaultBlockColors);
  const page = new DOMParser().parseFromString(xml, "text/xml");
  return categoriesIn(page.documentElement)
    .filter(isArrangeable)
    .flatMap((category) =>
      blocksIn(category).map(({ element, ...block }) => ({
        ...block,
        categoryId: category.getAttribute("id")!,
        categoryColour: category.getAttribute("colour") ?? "",
        categorySecondaryColour: category.getAttribute("secondaryColour") ?? "",
        xmlText: writeXml(element),
      })),
    );
}
