import * as Blockly from "blockly/core";
import { installBlocks } from "./blocks/block-svg.ts";
import { defineCatalogBlocks, toolboxIdOf } from "./blocks/definitions.ts";
import { blockTexts, menuTexts } from "./blocks/texts.ts";
import { Colours } from "./colours.ts";
import { installEvents } from "./events.ts";
import { installFields } from "./fields/install.ts";
import { kit } from "./kit.ts";
import { installRenderer } from "./render/install.ts";
import { installVariables } from "./variables.ts";
import { installWorkspace } from "./workspace/inject.ts";
import { installXml } from "./xml.ts";

declare module "./kit.ts" {
  interface Kit {
    Msg: typeof Blockly.Msg;
    Blocks: typeof Blockly.Blocks;
    Colours: typeof Colours;
    toolboxIdOf: typeof toolboxIdOf;
  }
}

/** Fills the facade, section by section. Each install function puts its members on `kit`. */
kit.VERSION = "1.0.0";
kit.Msg = Blockly.Msg;
kit.Blocks = Blockly.Blocks;
kit.Colours = Colours;
kit.toolboxIdOf = toolboxIdOf;
Object.assign(Blockly.Msg, blockTexts, menuTexts);
installEvents();
installXml();
installVariables();
installRenderer();
installFields();
installBlocks();
installWorkspace();
defineCatalogBlocks(Blockly.Blocks);

export { kit };
