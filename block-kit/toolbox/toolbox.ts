import * as Blockly from "blockly/core";
import { html } from "../fields/popup.ts";
import { kit } from "../kit.ts";
import type { Category, CategoryMenu } from "./category-menu.ts";
import type { VerticalFlyout } from "./palette.ts";

declare module "../kit.ts" {
  interface Kit {
    Toolbox: typeof Toolbox;
  }
}

const COLUMN_WIDTH = 60;
/** How far above the upper edge a heading may lie and still count as the one in view, in screen pixels. */
const LOOK_AHEAD = 20;

/** The category column together with the palette beside it. */
export class Toolbox implements Blockly.IToolbox {
  readonly HtmlDiv: HTMLElement;
  readonly horizontalLayout_ = false;
  flyout_!: VerticalFlyout;
  categoryMenu_!: CategoryMenu;
  selectedItem_: Category | null = null;
  /** The categories lie above the palette, over the whole width, instead of beside it. */
  isAbove_ = false;
  private chosenWidth: number | undefined;
  /** Lies over column and palette while a drop there would delete. */
  private readonly deleteSign = html("div", "blocklyDeleteSign", html("div", "blocklyDeleteSignIcon"));
  private columnWidth = COLUMN_WIDTH;
  private columnHeight = 0;
  private refreshFrame = 0;
  private disposed = false;

  constructor(private readonly workspace: Blockly.WorkspaceSvg) {
    this.HtmlDiv = document.createElement("div");
    this.HtmlDiv.className = "blocklyToolboxDiv";
    this.HtmlDiv.dir = workspace.RTL ? "rtl" : "ltr";
  }

  init(): void {
    const { workspace } = this;
    workspace.getInjectionDiv().prepend(this.HtmlDiv, this.deleteSign);
    const options = workspace.copyOptionsForFlyout();
    options.toolboxPosition = workspace.toolboxPosition;
    options.pathToMedia = workspace.options.pathToMedia;
    this.flyout_ = new kit.VerticalFlyout(options);
    const palette = this.flyout_.createDom(Blockly.utils.Svg.SVG) as SVGElement;
    palette.dataset.side = workspace.RTL ? "right" : "left";
    workspace.getParentSvg().after(palette);
    this.flyout_.init(workspace);
    this.categoryMenu_ = new kit.CategoryMenu(this, this.HtmlDiv);
    // A press on the column closes menus; the wheel scrolls the column itself.
    this.HtmlDiv.addEventListener("pointerdown", () => workspace.hideChaff(true));
    workspace.addChangeListener((event) => this.followProject(event));
  }

  /** Fills column and palette from the `category` children of a toolbox tree. */
  populate_(tree: Element | null): void {
    if (!tree) return;
    this.forgetRefresh();
    const selected = this.selectedItem_?.id;
    this.categoryMenu_.populate(tree);
    this.flyout_.show(tree);
    const { categories_: categories } = this.categoryMenu_;
    if (!this.selectedItem_ || !categories.includes(this.selectedItem_)) {
      this.selectedItem_ = null;
      this.setSelectedItem(categories.find(({ id }) => id === selected) ?? categories[0] ?? null, false);
    }
    this.position();
  }

  render(): void {
    this.populate_(this.workspace.options.languageTree as unknown as Element | null);
  }

  position(): void {
    this.columnWidth = (!this.isAbove_ && this.HtmlDiv.offsetWidth) || COLUMN_WIDTH;
    this.columnHeight = this.HtmlDiv.offsetHeight;
    this.flyout_?.position();
    this.deleteSign.style.width = `${this.getWidth()}px`;
  }

  /**
   * Width of the category column alone, as measured by `position`: scrolling asks for it many times a frame. Above the
   * palette, the categories leave it as much room more.
   */
  getColumnWidth(): number {
    return this.columnWidth;
  }

  /** Column and palette together, unless somebody has set another width. */
  get width(): number {
    return this.chosenWidth ?? this.getColumnWidth() + (this.flyout_?.getWidth() ?? 0);
  }
  set width(width: number) {
    this.chosenWidth = width;
  }

  getWidth(): number {
    return this.width;
  }

  setWidth(width: number): void {
    this.width = width;
  }

  getHeight(): number {
    return this.columnHeight;
  }

  getFlyout(): VerticalFlyout {
    return this.flyout_;
  }

  getWorkspace(): Blockly.WorkspaceSvg {
    return this.workspace;
  }

  // Selecting

  getSelectedItem(): null {
    // The library's own type of items does not exist here.
    return null;
  }

  getSelectedCategoryId(): string | null {
    return this.selectedItem_?.id ?? null;
  }

  setSelectedCategoryById(id: string): void {
    this.selectCategoryById(id);
  }

  /** Selects the category and scrolls there; nothing for an unknown id. */
  selectCategoryById(id: string): void {
    const category = this.categoryMenu_.categories_.find((found) => found.id === id);
    if (category) this.setSelectedItem(category);
  }

  setSelectedItem(item: unknown, shouldScroll = true): void {
    const category = item as Category | null;
    if (category !== this.selectedItem_) {
      this.selectedItem_?.setSelected(false);
      this.selectedItem_ = category;
      category?.setSelected(true);
      category?.row_.scrollIntoView?.({ block: "nearest" });
    }
    if (category && shouldScroll) this.scrollToCategoryById(category.id);
  }

  /** Selects the category whose blocks stand at the upper edge of the palette. */
  selectByScrolling(): void {
    const { flyout_: palette } = this;
    const position = (palette.scrollPosition() + LOOK_AHEAD) / palette.getFlyoutScale();
    const inView = this.categoryMenu_?.categories_.findLast(
      ({ id }) => (palette.section(id)?.top ?? Infinity) <= position,
    );
    if (inView && inView !== this.selectedItem_) this.setSelectedItem(inView, false);
  }

  // Scrolling; all positions are palette units before scaling

  scrollToCategoryById(id: string): void {
    const section = this.flyout_.section(id);
    if (section) this.flyout_.scrollTo(section.top * this.flyout_.getFlyoutScale());
  }

  /** For a palette that was filled anew on its way to a category, from which it was `offset` away. */
  resumeScrolling(id: string, offset: number): void {
    this.flyout_.scrollbar_.set((this.getCategoryPositionById(id) + offset) * this.flyout_.getFlyoutScale());
    this.scrollToCategoryById(id);
  }

  getCategoryPositionById(id: string): number {
    return this.flyout_.section(id)?.top ?? 0;
  }

  getCategoryLengthById(id: string): number {
    const section = this.flyout_.section(id);
    return section ? section.bottom - section.top : 0;
  }

  /** How far the palette is scrolled into the selected category. */
  getCategoryScrollOffset(): number {
    const position = this.flyout_.scrollPosition() / this.flyout_.getFlyoutScale();
    return position - this.getCategoryPositionById(this.getSelectedCategoryId() ?? "");
  }

  setFlyoutScrollPos(position: number): void {
    this.flyout_.scrollTarget = null;
    this.flyout_.scrollbar_.set(position * this.flyout_.getFlyoutScale());
  }

  // Filling anew

  /** Fills the palette anew with the categories as they stand; column and place stay. */
  refreshSelection(): void {
    this.forgetRefresh();
    const tree = this.workspace.options.languageTree as unknown as Element | null;
    if (!tree || this.disposed) return;
    const category = this.getSelectedCategoryId();
    const offset = this.getCategoryScrollOffset();
    const scrolling = this.flyout_.scrollTarget !== null;
    this.flyout_.show(tree);
    if (!category) return;
    if (scrolling) this.resumeScrolling(category, offset);
    else this.setFlyoutScrollPos(this.getCategoryPositionById(category) + offset);
    this.flyout_.drawView();
  }

  /** Variables and custom blocks come and go: the palette follows in the next frame, after the drag if there is one. */
  private followProject(event: Blockly.Events.Abstract): void {
    const { type } = event;
    const changed =
      type.startsWith("var_") ||
      (["create", "delete", "change"].includes(type) &&
        concernsDefinition(event as unknown as BlockEvent, this.workspace));
    if (changed) this.requestRefresh();
  }

  requestRefresh(): void {
    if (this.refreshFrame || this.disposed) return;
    this.refreshFrame = requestAnimationFrame(() => {
      this.refreshFrame = 0;
      if (this.workspace.isDragging()) this.requestRefresh();
      else this.flushRefresh();
    });
  }

  /** Whoever fills the palette shows what it was to follow. */
  private forgetRefresh(): void {
    cancelAnimationFrame(this.refreshFrame);
    this.refreshFrame = 0;
  }

  /** Does now what waits for the next frame; a variable that was just made has no block before. */
  flushRefresh(): void {
    const workspace = this.workspace as unknown as ToolboxWorkspace;
    if (workspace.toolboxRefreshEnabled_ !== false) workspace.refreshToolboxSelection_();
  }

  /** For readers of the palette, who may come between a change and the next frame. */
  catchUp(): void {
    kit.Events.flush();
    if (this.refreshFrame) this.flushRefresh();
  }

  removeCategory(id: string): void {
    const tree = this.workspace.options.languageTree as unknown as Element | null;
    const element = [...(tree?.children ?? [])].find((child) => child.getAttribute("id") === id);
    if (!element) return;
    element.remove();
    this.populate_(tree);
  }

  setVisible(visible: boolean): void {
    this.HtmlDiv.style.display = visible ? "" : "none";
  }

  dispose(): void {
    this.disposed = true;
    cancelAnimationFrame(this.refreshFrame);
    this.flyout_?.dispose();
    this.HtmlDiv.remove();
    this.deleteSign.remove();
  }

  // What the library asks of a toolbox and this one has no use for

  isHorizontal = (): boolean => this.horizontalLayout_;
  handleToolboxItemResize(): void {}
  clearSelection(): void {}
  refreshTheme(): void {}
  selectItemByPosition(): void {}
  getRootFocusableNode = (): Blockly.IFocusableNode => this.workspace;
  getRestoredFocusableNode = (): null => null;
  getNestedTrees = (): Blockly.IFocusableTree[] => [];
  lookUpFocusableNode = (): null => null;
  onTreeFocus(): void {}
  onTreeBlur(): void {}
}

interface BlockEvent {
  type: string;
  blockId?: string;
  xml?: Element;
  oldXml?: Element;
}

function concernsDefinition({ xml, oldXml, blockId, type }: BlockEvent, workspace: Blockly.WorkspaceSvg): boolean {
  const element = xml ?? oldXml;
  if (element) return !!element.querySelector("[type=procedures_prototype]");
  return type === "change" && workspace.getBlockById(blockId ?? "")?.type === "procedures_prototype";
}

/** Members with which a workspace reaches its toolbox. */
export interface ToolboxWorkspace extends Omit<Blockly.WorkspaceSvg, "updateToolbox"> {
  /** While false, new variables and custom blocks wait for the next `refreshToolboxSelection_`. */
  toolboxRefreshEnabled_: boolean;
  setToolboxRefreshEnabled(flag: boolean): void;
  refreshToolboxSelection_(): void;
  updateToolbox(text: string | Element): void;
  setCheckboxState(id: string, checked: boolean): void;
}

const workspaceMembers = {
  toolboxRefreshEnabled_: true,

  setToolboxRefreshEnabled(this: ToolboxWorkspace, flag: boolean): void {
    this.toolboxRefreshEnabled_ = flag;
  },

  refreshToolboxSelection_(this: Blockly.WorkspaceSvg): void {
    const owner = this.isFlyout ? this.targetWorkspace : this;
    (owner?.getToolbox() as Toolbox | null)?.refreshSelection();
  },

  /** Rebuilds column and palette from toolbox text; palette blocks whose text is the same stay. */
  updateToolbox(this: Blockly.WorkspaceSvg, text: string | Element): void {
    const tree = typeof text === "string" ? kit.Xml.textToDom(text) : text;
    this.options.languageTree = tree as never;
    (this.getToolbox() as Toolbox | null)?.populate_(tree);
  },

  setCheckboxState(this: Blockly.WorkspaceSvg, id: string, checked: boolean): void {
    const owner = this.isFlyout ? this.targetWorkspace : this;
    (owner?.getFlyout() as VerticalFlyout | null)?.setCheckboxState(id, checked);
  },
};

export function installToolboxWorkspace(): void {
  const { prototype } = Blockly.WorkspaceSvg;
  Object.assign(prototype, workspaceMembers);
  // The toolbox follows the events itself; the library would fill the palette at each of them.
  prototype.refreshToolboxSelection = () => {};
  Object.defineProperty(prototype, "toolbox_", { configurable: true, get: prototype.getToolbox });
  Object.defineProperty(prototype, "flyout_", {
    configurable: true,
    get(this: Blockly.WorkspaceSvg) {
      return this.getFlyout();
    },
  });
}
