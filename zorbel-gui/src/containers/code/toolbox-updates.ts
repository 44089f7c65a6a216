import type { Toolbox } from "#block-kit/toolbox/toolbox.ts";
import { makeToolboxXML, type ToolboxCategory } from "#block-kit/toolbox-xml.ts";
import { writeXml } from "#runtime/util/xml.ts";
import { guiLog } from "../../lib/log.ts";
import { BLOCKS_THREE, type Theme } from "../../lib/themes/theme.ts";
import { applyToolboxLayout } from "../../lib/toolbox-layout/toolbox-layout.ts";
import { updateToolboxXML } from "../../reducers/toolbox.ts";
import { AfterNextFrame, NextFrame } from "./next-frame.ts";
import type { CodeAreaContext } from "./workspace.ts";

/** Colour of extensions that choose none. */
const DEFAULT_EXTENSION_COLOUR = "#0fbd8c";

/** The category of an extension in the colours of the theme. */
export function recolourCategory(category: ToolboxCategory, theme: Theme): ToolboxCategory {
  // What stands in for the variables is no extension, and may be several categories.
  if (theme.blocks === BLOCKS_THREE || category.id === "data") return category;
  const page = new DOMParser().parseFromString(category.xml, "text/xml");
  const root = page.documentElement;
  const colour = root.getAttribute("colour") ?? "";
  const { categoryIconBackground, categoryIconBorder } = theme.getCustomExtensionColors();
  if (colour.toLowerCase() === DEFAULT_EXTENSION_COLOUR) {
    const { pen } = theme.getBlockColors();
    root.setAttribute("colour", pen.primary);
    root.setAttribute("secondaryColour", pen.tertiary);
  } else if (colour && categoryIconBackground && categoryIconBorder) {
    root.setAttribute("colour", categoryIconBackground(colour));
    root.setAttribute("secondaryColour", categoryIconBorder(colour));
  }
  const { blockIconURI, menuIconURI } = theme.getExtensions()[category.id] ?? {};
  // Icons for light blocks cannot be seen on a dark column.
  const icon = menuIconURI ?? (theme.isDark() ? undefined : blockIconURI);
  if (icon) root.setAttribute("iconURI", icon);
  return { ...category, xml: writeXml(page) };
}

const lastName = (list: readonly { name: string }[]): string => list.at(-1)?.name ?? "";

/** The toolbox for a target, at first the edited one, as the user has arranged it; nothing while there is no project. */
export function getToolboxXML(
  { store, vm }: Pick<CodeAreaContext, "store" | "vm">,
  target = vm.editingTarget ?? vm.runtime.getTargetForStage(),
): string | null {
  const { runtime } = vm;
  const stage = runtime.getTargetForStage();
  if (!target || !stage) return null;
  const { pq, theme } = store.getState().zorbelGui;
  try {
    const text = makeToolboxXML(
      false,
      target.isStage,
      target.id,
      runtime.getBlocksXML(target).map((category) => recolourCategory(category, theme.theme)),
      lastName(target.getCostumes()),
      lastName(stage.getCostumes()),
      lastName(target.getSounds()),
      theme.theme.getBlockColors(),
    );
    return applyToolboxLayout(text, pq.toolboxLayout);
  } catch (error) {
    guiLog.error("The toolbox stays as it is:", error);
    return null;
  }
}

/** Where the palette is scrolled to, told so that it holds for another content as well. */
export const placeInPalette = (toolbox: Toolbox) => ({
  category: toolbox.getSelectedCategoryId() ?? "",
  offset: toolbox.getCategoryScrollOffset(),
});

export function scrollPaletteTo(toolbox: Toolbox, { category, offset }: ReturnType<typeof placeInPalette>): void {
  const isLongEnough = offset < toolbox.getCategoryLengthById(category);
  toolbox.setFlyoutScrollPos(toolbox.getCategoryPositionById(category) + (isLongEnough ? offset : 0));
}

/**
 * Keeps column and palette up to date. A new toolbox goes into the store first, which the rest of the editor reads;
 * the workspace shows what the store holds.
 */
export class ToolboxUpdates {
  readonly #context: CodeAreaContext;
  /** Called after the palette was filled anew. */
  readonly #onFilled: () => void;
  readonly #frame = new NextFrame(() => this.flushToolboxStateSync());
  readonly #afterFrame = new AfterNextFrame(() => this.flushToolboxStateSync());
  /** Whether the palette is that of the stage, which looks quite different. */
  #isForStage: boolean | undefined;
  readonly #unsubscribe: () => void;
  #renderedToolboxXML: string;
  /** What is shown looks different by now, though its text may be the same. */
  #isOutdated = false;

  constructor(context: CodeAreaContext, shownXml: string, onFilled: () => void) {
    this.#context = context;
    this.#renderedToolboxXML = shownXml;
    this.#onFilled = onFilled;
    const { store } = context;
    let { toolboxLayout } = store.getState().zorbelGui.pq;
    this.#unsubscribe = store.subscribe(() => {
      const { pq } = store.getState().zorbelGui;
      if (pq.toolboxLayout !== toolboxLayout) this.requestToolboxStateSync();
      ({ toolboxLayout } = pq);
      this.updateToolbox();
    });
  }

  /**
   * The next frame may bring other scripts: the user waits for them, and a palette takes as long as some of them. Between
   * sprites little in it changes, so it can follow right after that frame.
   */
  requestToolboxStateSync(): void {
    const isSimilar = this.#context.vm.editingTarget?.isStage === this.#isForStage;
    (isSimilar ? this.#afterFrame : this.#frame).request();
  }

  /** A hidden code area catches up when it is shown. */
  flushToolboxStateSync(): void {
    this.#frame.cancel();
    this.#afterFrame.cancel();
    const { store, vm, workspace } = this.#context;
    if (!workspace.isVisible()) return;
    this.#isForStage = vm.editingTarget?.isStage;
    const xml = getToolboxXML(this.#context);
    if (xml && xml !== store.getState().zorbelGui.toolbox.toolboxXML) store.dispatch(updateToolboxXML(xml));
    this.updateToolbox();
  }

  /** Shows the store's toolbox and keeps the place in the palette. */
  updateToolbox(): void {
    const { store, workspace } = this.#context;
    const { toolboxXML } = store.getState().zorbelGui.toolbox;
    if ((toolboxXML === this.#renderedToolboxXML && !this.#isOutdated) || !workspace.isVisible()) return;
    this.#renderedToolboxXML = toolboxXML;
    const toolbox = workspace.getToolbox();
    const isScrolling = toolbox.flyout_.scrollTarget !== null;
    const place = placeInPalette(toolbox);
    toolbox.flyout_.setRecyclingEnabled(!this.#isOutdated);
    this.#isOutdated = false;
    workspace.updateToolbox(toolboxXML);
    toolbox.flyout_.setRecyclingEnabled(true);
    // Without it, new variables would not appear.
    workspace.toolboxRefreshEnabled_ = true;
    if (isScrolling) toolbox.resumeScrolling(place.category, place.offset);
    else scrollPaletteTo(toolbox, place);
    toolbox.flyout_.drawView();
    this.#onFilled();
  }

  /** Draws column and palette anew, for a changed look; hidden ones when they are shown. */
  redraw(): void {
    this.#context.workspace.getToolbox().categoryMenu_.forget();
    this.redrawBlocks();
  }

  /** Leaves the column, where the user may be pressing a category. */
  redrawBlocks(): void {
    this.#isOutdated = true;
    this.flushToolboxStateSync();
  }

  select(category: string): void {
    this.flushToolboxStateSync();
    this.#context.workspace.getToolbox().setSelectedCategoryById(category);
  }

  dispose(): void {
    this.#unsubscribe();
    this.#frame.cancel();
    this.#afterFrame.cancel();
  }
}
