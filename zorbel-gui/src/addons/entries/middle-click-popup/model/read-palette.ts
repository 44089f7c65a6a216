import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import englishWords from "../../../shared/messages/en.json";
import type { PictureWord } from "../../../shared/picture-words.ts";
import {
  type BlockCategory,
  type BlockPart,
  type BlockSlot,
  type PaletteBlockType,
  type ShapeKind,
  shapes,
  slotsOf,
} from "./block-types.ts";
import { readParts } from "./read-parts.ts";
import { variantsOf } from "./variants.ts";

export interface PaletteSource {
  kit: Kit;
  vm: VirtualMachine;
  workspace: CodeWorkspace;
  /** The user's word for a picture on a block. */
  say(word: PictureWord): string;
  /** The blocks are in English anyway. */
  isEnglish: boolean;
}

/** What the palette offers at the moment, in its order. */
export function getBlocks({ isEnglish, kit, say, vm, workspace }: PaletteSource): PaletteBlockType[] {
  const blocks = workspace.getFlyout().getBlocks();
  const translated = new Set(isEnglish ? [] : blocks.filter((block) => !isVariable(block) && !isCustom(block)));
  readEnglish(kit, [...translated]);
  return blocks.flatMap((block) => {
    const category = getBlockCategory(block, vm);
    // The palette may make its blocks anew while the user types, as when somebody else adds a variable.
    const xml = kit.Clipboard.copyOf(block);
    return variantsOf(block.type, readParts(kit, block, say), vm).map(
      ({ parts, shape = getBlockShape(block) }): PaletteBlockType => ({
        // The blocks of a variable have their opcode, and its reporter has its own id.
        id: isVariable(block) ? block.id : block.type,
        shape,
        hat: block.hatStyle(),
        category,
        parts,
        englishParts: translated.has(block) ? translate(parts, englishPartsOf(kit, block)) : undefined,
        inputs: slotsOf(parts),
        readXml: () => xml.cloneNode(true) as Element,
      }),
    );
  });
}

const isVariable = ({ type }: BlockSvg): boolean => type === "data_variable" || type === "data_listcontents";
const isCustom = ({ type }: BlockSvg): boolean => type === "procedures_call";

function getBlockShape(block: BlockSvg): ShapeKind {
  if (block.outputConnection) return block.outputShape_ === 1 ? shapes.Boolean : shapes.Round;
  if (block.hatStyle() !== "none") return shapes.Hat;
  return block.nextConnection ? shapes.Stack : shapes.End;
}

function getBlockCategory(block: BlockSvg, vm: VirtualMachine): BlockCategory {
  const colours = {
    colorPrimary: block.colour_,
    colorSecondary: block.colourSecondary_,
    colorTertiary: block.colourTertiary_,
  };
  if (isCustom(block)) {
    const code = (block as BlockSvg & { getProcCode(): string }).getProcCode();
    return { name: vm.getAddonBlock(code) ? "addon-custom-block" : "more", ...colours };
  }
  return { name: block.usesDefaultExtensionColors() ? "pen" : (block.category_ ?? ""), ...colours };
}

/** How blocks read in English, with slots of their own. By their definitions, which are made anew when they change. */
const english = new WeakMap<object, readonly BlockPart[]>();

const englishPartsOf = (kit: Kit, { type }: BlockSvg) => english.get(kit.Blocks[type])!;

function readEnglish(kit: Kit, blocks: readonly BlockSvg[]): void {
  const unread = blocks.filter(({ type }) => !english.has(kit.Blocks[type]));
  if (!unread.length) return;
  const unseen = new kit.Workspace();
  kit.inEnglish(() => {
    for (const block of unread) {
      const parts = readParts(
        kit,
        unseen.newBlock(block.type),
        (word) => englishWords[word],
        ({ name }) => {
          const inside = block.getInputTargetBlock(name);
          return inside && unseen.newBlock(inside.type);
        },
      );
      english.set(kit.Blocks[block.type], parts);
    }
  });
  unseen.dispose();
}

const isSamePlace = (one: BlockSlot, other: BlockSlot) =>
  one.place.input === other.place.input && one.place.field === other.place.field;

/** The English words around a block's own slots, whose menus learn how their entries read; nothing if all is the same. */
function translate(own: readonly BlockPart[], english: readonly BlockPart[]): readonly BlockPart[] | undefined {
  const slots = slotsOf(own);
  const parts = english.map((part) =>
    typeof part === "string" ? part : slots.find((slot) => isSamePlace(slot, part)),
  );
  // A block that gets its shape from elsewhere has its text from there too.
  if (!slots.every((slot) => parts.includes(slot))) return undefined;
  const hasOtherMenu = english.map((part, i) => translateMenu(parts[i], part)).includes(true);
  const isSame = !hasOtherMenu && own.length === parts.length && own.every((part, i) => part === parts[i]);
  return isSame ? undefined : (parts as BlockPart[]);
}

/** Tells whether some entry reads otherwise in English. */
function translateMenu(own: BlockPart | undefined, english: BlockPart): boolean {
  if (typeof own !== "object" || own.kind !== "menu" || typeof english !== "object" || english.kind !== "menu")
    return false;
  const texts = new Map(english.values.map(({ string, value }) => [value, string]));
  for (const option of own.values) {
    const text = texts.get(option.value);
    if (text !== option.string) option.english = text;
  }
  return own.values.some((option) => option.english !== undefined);
}
