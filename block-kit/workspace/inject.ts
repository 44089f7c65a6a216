import * as Blockly from "blockly/core";
import { type BlockColours, setColours } from "../colours.ts";
import { svg } from "../fields/popup.ts";
import { kit } from "../kit.ts";
import { RENDERER } from "../render/renderer.ts";
import { withoutSound } from "../seams.ts";
import { renewStyleSheet } from "../style-sheet.ts";
import { emptyToolbox } from "../toolbox/index.ts";
import { rememberWorkspace } from "./main-workspace.ts";
import { startAtRight } from "./right-to-left.ts";
import { passWheelOn, workspaceOfBar } from "./wheel.ts";
import type { ZoomButtons } from "./zoom-buttons.ts";

declare module "../kit.ts" {
  interface Kit {
    inject: typeof inject;
    changeLook: typeof changeLook;
    /** Runs once inside every `inject`, after the workspace exists. */
    init_(workspace: Blockly.WorkspaceSvg): void;
    /** Event hats of workspaces injected from now on wear ears. */
    useCatBlocks_: boolean;
  }
}

export interface InjectOptions extends Omit<Blockly.BlocklyOptions, "toolbox"> {
  /** XML text of the toolbox. */
  toolbox?: string | Element | null;
  colours?: Partial<BlockColours>;
}

const MEDIA = "static/blocks-media/default/";

/** The library would have keys in its fields run their shortcuts once more with each workspace. */
function listeningOnce<Result>(make: () => Result): Result {
  const fields = Blockly.WidgetDiv.getDiv();
  if (!fields) return make();
  fields.addEventListener = () => {};
  try {
    return make();
  } finally {
    Reflect.deleteProperty(fields, "addEventListener");
  }
}

/** Makes a workspace that fills `element`, which may be hidden. */
function makeWorkspace(element: Element, options: InjectOptions = {}): Blockly.WorkspaceSvg {
  const { colours, toolbox = kit.Blocks.defaultToolbox as string | null | undefined, ...rest } = options;
  const media = rest.media ?? MEDIA;
  setColours(colours);
  renewStyleSheet(media);
  const allOptions = {
    collapse: false,
    comments: false,
    ...rest,
    media,
    sounds: false,
    trashcan: false,
    disable: false,
    renderer: RENDERER,
    modalInputs: false,
    ...(toolbox ? { toolbox: emptyToolbox } : {}),
  } as Blockly.BlocklyOptions;
  const workspace = withoutSound(() => listeningOnce(() => Blockly.inject(element, allOptions)));
  workspace.getParentSvg().prepend(svg("rect", { class: "blocklyGround" }));
  // The library has put its own sheet in front of ours the first time.
  renewStyleSheet(media);
  Object.assign(workspace, { catBlocks_: kit.useCatBlocks_ });
  workspace.options.hasSounds = !!rest.sounds;
  Object.defineProperties(workspace.options, {
    minScale: { get: () => workspace.options.zoomOptions.minScale },
    maxScale: { get: () => workspace.options.zoomOptions.maxScale },
  });
  passWheelOn(workspace.getInjectionDiv(), (target) => workspaceOfBar(workspace, target));
  rememberWorkspace(workspace);
  kit.init_(workspace);
  if (workspace.options.hasSounds) inject.loadSounds_(workspace, workspace.options.pathToMedia);
  if (toolbox) (workspace as unknown as { updateToolbox(text: string | Element): void }).updateToolbox(toolbox);
  if (workspace.RTL) startAtRight(workspace);
  return workspace;
}

/**
 * Puts other colours in force, and pictures from another folder. Blocks and palette follow when they are built anew, all else
 * at once.
 */
export function changeLook(workspace: Blockly.WorkspaceSvg, colours: Partial<BlockColours>, media: string): void {
  setColours(colours);
  renewStyleSheet(media);
  for (const shown of [workspace, workspace.getFlyout()?.getWorkspace()]) if (shown) shown.options.pathToMedia = media;
  (workspace.zoomControls_ as unknown as ZoomButtons | null)?.showPictures();
}

export const inject = Object.assign(makeWorkspace, {
  /** Takes workspace and media path in either order. */
  loadSounds_(first: Blockly.WorkspaceSvg | string, second: Blockly.WorkspaceSvg | string): void {
    const [path, workspace] = typeof first === "string" ? [first, second] : [second, first];
    const audio = (workspace as Blockly.WorkspaceSvg).getAudioManager();
    for (const name of ["click", "delete"]) audio.load([`${path}${name}.wav`], name);
  },
});
