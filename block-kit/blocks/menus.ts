import { type Block, Msg } from "blockly/core";
import type { BlockMenu, MenuSource } from "#runtime/blocks/catalog.ts";
import type { MenuAction, MenuOption } from "../fields/field-dropdown.ts";
import { kit } from "../kit.ts";
import { menuText } from "../messages/english.ts";

declare module "../kit.ts" {
  interface Kit {
    recordSoundCallback?(): void;
  }
}

/** What the blocks ask of the project, most of it for menus. `prepareBlockEditor` fills it from the runtime. */
interface ProjectLists {
  sprites(): string[];
  costumes(): string[];
  backdrops(): string[];
  sounds(): string[];
  isStage(): boolean;
  /** The value that stands in menus for the holder of the edited target's own variables. */
  editedName(): string;
  /** Variables of a sprite, or of the stage, by the value that menus hold for it. */
  variablesOf(owner: string): string[];
  /** How many blocks of other sprites use a variable. */
  countUsesElsewhere(variableId: string): number;
  /** Whether another sprite has a variable of its own with this id. */
  isOwnElsewhere(variableId: string): boolean;
  /** The id of the variable that has taken the place of a deleted one, or the same id. */
  successorOf(variableId: string): string;
  /** What a sprite's own variable is called as one of the stage. */
  nameOnStage(name: string, type: string): string;
}

export const STAGE = "_stage_";

const none = () => [];
/** Empty until a runtime is known, as in previews. */
export const projectLists: ProjectLists = {
  sprites: none,
  costumes: none,
  backdrops: none,
  sounds: none,
  isStage: () => false,
  editedName: () => STAGE,
  variablesOf: none,
  countUsesElsewhere: () => 0,
  isOwnElsewhere: () => false,
  successorOf: (id) => id,
  nameOnStage: (name) => name,
};

const sources: Partial<Record<MenuSource, () => string[]>> = {
  sprites: () => projectLists.sprites(),
  costumes: () => projectLists.costumes(),
  backdrops: () => projectLists.backdrops(),
  sounds: () => projectLists.sounds(),
};

/** Fixed values first, then what the project has at the moment. */
export function menuOptions(slot: string, menu: BlockMenu): MenuOption[] {
  const elsewhere = `other scripts in ${projectLists.isStage() ? "sprite" : "stage"}`;
  const values = menu.values.filter((value) => value !== elsewhere);
  const fixed = values.map((value): MenuOption => [menuText(Msg, slot, value), value]);
  const names = menu.from ? (sources[menu.from]?.() ?? []) : [];
  const options = fixed.concat(names.map((name): MenuOption => [name, name]));
  return options.length ? options : [["", ""]];
}

/** Whose value an "[x position] of [Sprite1]" block reads; nothing where a reporter tells it. */
export const ownerOf = (block: Block): string | null =>
  block.getInputTargetBlock("OBJECT")?.getFieldValue("OBJECT") ?? null;

/** Its properties, then its variables. */
export function propertyOptions(block: Block, slot: string, menu: BlockMenu): MenuOption[] {
  const variables = projectLists.variablesOf(ownerOf(block) ?? "").filter((name) => !menu.values.includes(name));
  return [...menuOptions(slot, menu), ...variables.map((name): MenuOption => [name, name])];
}

const recordSound: MenuAction = {
  value: "RECORD_SOUND",
  text: () => Msg.RECORD_SOUND,
  run: () => kit.recordSoundCallback?.(),
};

/** What the open menu offers beside its values. Sounds can be recorded where the page has a recorder. */
export const menuActions = (menu: BlockMenu): MenuAction[] =>
  menu.from === "sounds" && kit.recordSoundCallback ? [recordSound] : [];
