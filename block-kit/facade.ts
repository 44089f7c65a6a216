/*
 * Fills the shared `kit` object from Blockly and the other modules, then exports it. All of this
 * happens once, as a side effect of loading, so whoever imports `kit` from here gets it filled.
 * Plain members and constants go on first, then the install functions run one after another, and
 * the performance patches and block definitions come last.
 */
import * as Blockly from "blockly/core";
import { installBlocks } from "./blocks/block-svg.ts";
import { changeObscuredShadowIds } from "./blocks/connection.ts";
import { controlStop } from "./blocks/control-stop.ts";
import { colourKeyOf, defineBlocksWithJsonArray, defineCatalogBlocks, toolboxIdOf } from "./blocks/definitions.ts";
import { Colours } from "./colours.ts";
import { installComments } from "./comments/index.ts";
import { installDrag } from "./drag/index.ts";
import { installEvents } from "./events.ts";
import { installFields } from "./fields/install.ts";
import { kit } from "./kit.ts";
import { installMenus } from "./menus/index.ts";
import { installMessages } from "./messages/index.ts";
import { asOneStep, asWholeStep } from "./one-step.ts";
import { installProcedures } from "./procedures/install.ts";
import { installRenderer } from "./render/install.ts";
import { installToolbox } from "./toolbox/index.ts";
import { installVariables } from "./variables.ts";
import { installWorkspace } from "./workspace/members.ts";
import { applyBlockEditorPerformancePatches } from "./workspace/performance.ts";
import { installXml } from "./xml.ts";

/**
 * Types only. They merge with what other modules, such as events.ts, declare for Kit; the values
 * are assigned further down.
 */
declare module "./kit.ts" {
  interface Kit {
    Blocks: typeof Blockly.Blocks;
    Colours: typeof Colours;
    Connection: typeof Blockly.Connection;
    utils: KitUtils;
    zorbelBlocksUtils: { changeObscuredShadowIds: typeof changeObscuredShadowIds };
    toolboxIdOf: typeof toolboxIdOf;
    colourKeyOf: typeof colourKeyOf;
    asOneStep: typeof asOneStep;
    asWholeStep: typeof asWholeStep;
    defineBlocksWithJsonArray: typeof defineBlocksWithJsonArray;
  }
}

/**
 * The record type makes room for everything spread in from Blockly.utils. Members not named here
 * are typed as unknown, so callers must narrow them.
 */
interface KitUtils extends Record<string, unknown> {
  replaceMessageReferences(text: string): string;
  mouseToSvg: typeof Blockly.browserEvents.mouseToSvg;
  setCssTransform(element: HTMLElement | SVGElement, text: string): void;
}

/**
 * A new object, so that the additions leave Blockly.utils itself alone. The spread comes first,
 * which lets the members below it win over others of the same name.
 */
const utils: KitUtils = {
  ...Blockly.utils,
  replaceMessageReferences: Blockly.utils.parsing.replaceMessageReferences,
  mouseToSvg: Blockly.browserEvents.mouseToSvg,
  // Replaces the whole inline transform; an earlier one is not added to.
  setCssTransform(element: HTMLElement | SVGElement, text: string): void {
    element.style.transform = text;
  },
};

/**
 * Kit takes its types from this object, so a constant added here needs no second declaration.
 * NEXT_STATEMENT and INPUT_STATEMENT are both 3 and cannot be told apart by value.
 */
const constants = {
  OUTPUT_SHAPE_HEXAGONAL: 1,
  OUTPUT_SHAPE_ROUND: 2,
  OUTPUT_SHAPE_SQUARE: 3,
  INPUT_VALUE: 1,
  OUTPUT_VALUE: 2,
  NEXT_STATEMENT: 3,
  INPUT_STATEMENT: 3,
  PREVIOUS_STATEMENT: 4,
  DUMMY_INPUT: 5,
  TOOLBOX_AT_LEFT: Blockly.TOOLBOX_AT_LEFT,
  TOOLBOX_AT_RIGHT: Blockly.TOOLBOX_AT_RIGHT,
  DELETE_AREA_TOOLBOX: 2,
  /** Pixels that a wheel moves by one line. */
  LINE_SCROLL_MULTIPLIER: 15,
};

declare module "./kit.ts" {
  interface Kit extends Readonly<Constants> {}
}
export type Constants = typeof constants;

/** Fills the facade, section by section. Each install function puts its members on `kit`. */
kit.VERSION = "1.0.0";
// The same table, not a copy: blocks added to Blockly.Blocks at the end show up here too.
kit.Blocks = Blockly.Blocks;
kit.Colours = Colours;
kit.Connection = Blockly.Connection;
kit.utils = utils;
kit.zorbelBlocksUtils = { changeObscuredShadowIds };
kit.toolboxIdOf = toolboxIdOf;
kit.colourKeyOf = colourKeyOf;
Object.assign(kit, { asOneStep, asWholeStep });
kit.defineBlocksWithJsonArray = defineBlocksWithJsonArray;
Object.assign(kit, constants);
installMessages();
// Can run before installXml() because it makes each event without a block, and the constructors
// touch kit.Xml only when they are given one.
installEvents();
installXml();
installVariables();
installRenderer();
installFields();
installBlocks();
installProcedures();
installWorkspace();
installToolbox();
installMenus();
installComments();
installDrag();
kit.applyBlockEditorPerformancePatches = applyBlockEditorPerformancePatches;
// Gets the kit after all install functions have run, so it finds their members in place.
applyBlockEditorPerformancePatches(kit);
// Set before defineCatalogBlocks() receives the same table, which therefore already holds this
// entry.
Blockly.Blocks.control_stop = controlStop;
defineCatalogBlocks(Blockly.Blocks);

export { kit };
