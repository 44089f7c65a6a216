import { makeToolboxXML } from "#block-kit/toolbox-xml.ts";
import { slice } from "#widgets/slice.ts";

export interface ToolboxState {
  toolboxXML: string;
}
const initialState: ToolboxState = { toolboxXML: makeToolboxXML(true) };

const UPDATE_TOOLBOX = "zorbel-gui/toolbox/UPDATE_TOOLBOX";

export const toolboxReducer = slice<ToolboxState>(initialState, {
  [UPDATE_TOOLBOX]: (state, { toolboxXML }) => ({ ...state, toolboxXML }),
});

export const updateToolboxXML = (toolboxXML: string) => ({ type: UPDATE_TOOLBOX, toolboxXML });
