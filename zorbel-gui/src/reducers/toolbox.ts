import { makeToolboxXML } from "#block-kit/toolbox-xml.ts";
import { slice } from "./slice.ts";

export interface ToolboxState {
  toolboxXML: string;
}
export const toolboxInitialState: ToolboxState = { toolboxXML: makeToolboxXML(true) };

const UPDATE_TOOLBOX = "zorbel-gui/toolbox/UPDATE_TOOLBOX";

export const toolboxReducer = slice<ToolboxState>(toolboxInitialState, {
  [UPDATE_TOOLBOX]: (state, { toolboxXML }) => ({ ...state, toolboxXML }),
});

export const updateToolboxXML = (toolboxXML: string) => ({ type: UPDATE_TOOLBOX, toolboxXML });
