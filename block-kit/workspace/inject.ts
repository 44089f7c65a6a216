import * as Blockly from "blockly/core";
import { type BlockColours, setColours } from "../colours.ts";
import { kit } from "../kit.ts";
import { RENDERER } from "../render/renderer.ts";

declare module "../kit.ts" {
  interface Kit {
    inject: typeof inject;
  }
}

export interface InjectOptions extends Omit<Blockly.BlocklyOptions, "toolbox"> {
  toolbox?: string | Element | null;
  colours?: Partial<BlockColours>;
}

/** Makes a workspace that fills `element`. */
export function inject(element: Element, options: InjectOptions = {}): Blockly.WorkspaceSvg {
  const { colours, ...rest } = options;
  setColours(colours);
  const workspace = Blockly.inject(element, {
    media: "static/blocks-media/default/",
    ...rest,
    renderer: RENDERER,
    modalInputs: false,
  } as Blockly.BlocklyOptions);
  return workspace;
}

export function installWorkspace(): void {
  kit.inject = inject;
}
