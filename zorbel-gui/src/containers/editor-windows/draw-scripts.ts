import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { Target } from "#runtime/model/target.ts";
import type { Size } from "#widgets/geometry.ts";
import { inHiddenWorkspace } from "../../lib/block-editor/hidden-workspace.ts";
import type { WorkspaceView } from "../../reducers/workspace-metrics.ts";
import { writePosition } from "../code/palette-values.ts";
import { showView, takeOverView, viewOf } from "../code/saved-views.ts";
import { placeInPalette, scrollPaletteTo } from "../code/toolbox-updates.ts";
import { type PaintedView, paintScripts } from "./paint-scripts.ts";

/** Draws scripts as a code area of that size would show them. */
export function drawScripts(kit: Kit, xml: string, { x, y, scale }: PaintedView, size: Size) {
  return inHiddenWorkspace(kit, size, { comments: true, zoom: { startScale: scale } }, (hidden) => {
    const workspace = hidden as CodeWorkspace;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(xml), workspace);
    Object.assign(workspace, { scrollX: x, scrollY: y });
    workspace.translate(x, y);
    workspace.renderVisibleTopBlocks();
    return paint(workspace, size);
  });
}

const paint = (workspace: CodeWorkspace, size: Size) => ({
  scripts: paintScripts(workspace.getCanvas(), size),
  comments: copiesOf(workspace.getBubbleCanvas().children),
});

const sizeOf = ({ clientHeight: height, clientWidth: width }: Element): Size => ({ width, height });

const copiesOf = (elements: Iterable<Element>) => [...elements].map((element) => element.cloneNode(true) as Element);

interface CodeAreaContent {
  target: Target;
  /** Its scripts. */
  xml: string;
  toolbox: string;
  /** Where its code area was left; nothing for one that was never seen. */
  view?: WorkspaceView;
  room: CodeAreaRoom;
}

/** How large the code area is, and what its parts take of it. */
export interface CodeAreaRoom {
  size: Size;
  paletteWidth: number;
  /** Only above the palette it matters. */
  categoriesHeight: number;
}

/** Draws all that the editor's code area, which may be hidden, would show of another target. */
export function drawCodeArea(kit: Kit, onScreen: CodeWorkspace, content: CodeAreaContent) {
  const { categoriesHeight, paletteWidth, size } = content.room;
  // Only for the palette: scripts have a view of their own.
  const startScale = onScreen.getFlyout().getFlyoutScale();
  const options = { comments: true, readOnly: false, scrollbars: true, toolbox: "<xml/>", zoom: { startScale } };
  return inHiddenWorkspace(kit, size, options, (hidden) => {
    const workspace = hidden as CodeWorkspace;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(content.xml), workspace);
    // It lists the variables and custom blocks of the scripts.
    const palette = workspace.getFlyout();
    const blocks = palette.getWorkspace() as CodeWorkspace;
    palette.setWidth(paletteWidth);
    const [shown, toolbox] = [onScreen.getToolbox(), workspace.getToolbox()];
    toolbox.isAbove_ = shown.isAbove_;
    toolbox.HtmlDiv.style.height = `${categoriesHeight}px`;
    workspace.updateToolbox(content.toolbox);
    writePosition(blocks, content.target);
    scrollPaletteTo(toolbox, placeInPalette(shown));
    blocks.renderVisibleTopBlocks();
    showView(workspace, content.view ?? viewOf(onScreen));
    if (!content.view) takeOverView(workspace);
    return {
      ...paint(workspace, size),
      categories: copiesOf(workspace.getInjectionDiv().querySelectorAll(CATEGORIES)),
      palette: paintScripts(blocks.getCanvas(), sizeOf(blocks.getParentSvg())),
      scrollbars: copiesOf(workspace.getInjectionDiv().querySelectorAll(SCROLLBARS)),
    };
  });
}

/** The column beside the palette. */
export const CATEGORIES = ".zorbelCategoryMenu";
/** Those of the scripts. */
export const SCROLLBARS = ".blocklyMainWorkspaceScrollbar";
