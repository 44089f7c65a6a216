import * as Blockly from "blockly/core";
import { type BlockColours, setColours } from "../colours.ts";
import { kit } from "../kit.ts";
import { RENDERER } from "../render/renderer.ts";
import { renewStyleSheet } from "../style-sheet.ts";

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
  const media = rest.media ?? "static/blocks-media/default/";
  setColours(colours);
  renewStyleSheet(media);
  const workspace = Blockly.inject(element, {
    ...rest,
    media,
    renderer: RENDERER,
    sounds: rest.sounds ?? false,
    modalInputs: false,
  } as Blockly.BlocklyOptions);
  return workspace;
}

export function installWorkspace(): void {
  kit.inject = inject;
}
