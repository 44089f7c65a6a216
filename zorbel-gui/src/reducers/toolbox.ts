/*
 * Holds the block toolbox as XML text. The starting toolbox is built once, on loading this module,
 * and updateToolboxXML then replaces the text whole.
 */
import { makeToolboxXML } from "#block-kit/toolbox-xml.ts";
import { action, slice } from "#widgets/slice.ts";

export interface ToolboxState {
  toolboxXML: string;
}
const initialState: ToolboxState = { toolboxXML: makeToolboxXML(true) };

export const updateToolboxXML = action("zorbel-gui/toolbox/UPDATE_TOOLBOX", (toolboxXML: string) => ({ toolboxXML }));

export const toolboxReducer = slice(initialState).on(updateToolboxXML, (state, { toolboxXML }) => ({
  ...state,
  toolboxXML,
}));
