import { element } from "#runtime/util/element.ts";
import { getActiveRoot, queryActive } from "../../../lib/active-root.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { activateTab } from "../../../reducers/editor-tab.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { isEnglish } from "../../shared/is-english.ts";
import { type BlockRef, WorkspaceNavigator } from "../../shared/workspace-navigator.ts";
import { FindCarousel } from "./carousel.ts";
import { FindDropdown } from "./dropdown.ts";
import { type FindItem, getZorbelBlocks, getZorbelCostumes, getZorbelSounds, placesOf, Search } from "./find-items.ts";
import { OwnWords } from "./own-words.ts";

/** By the editor's tabs: code, costumes, sounds. */
const lists = [getZorbelBlocks, getZorbelCostumes, getZorbelSounds];

/** Room below the list, in pixels. */
const MARGIN = 32;
/** Of the window's height, for the list. */
const MOST_HEIGHT = 0.65;
const LEAST_HEIGHT = 128;

const SELECTED_TILE = '[class^="asset-panel_wrapper"] [class*="sprite-selector-item_is-selected"]';

/** The search field beside the editor's tabs, with a list of what the project has for the tab that is open. */
export class FindBar {
  readonly findBarOuter = element("div", "za-find-bar");
  private readonly dropdownOut = element("label", "za-find-dropdown-out");
  private readonly findInput = element("input", "");
  private readonly utils: WorkspaceNavigator;
  private readonly carousel: FindCarousel;
  private readonly dropdown: FindDropdown;
  private items: readonly FindItem[] = [];
  /** What the list shows is for this text. Null: for none yet. */
  private prevValue: string | null = null;
  private isJumping = false;

  constructor(private readonly api: AddonPublicAPI) {
    const { tab } = api.addon;
    this.utils = new WorkspaceNavigator(api.addon, () => this.dropdownOut.offsetWidth);
    this.carousel = new FindCarousel((block) => this.goTo(block));
    this.dropdown = new FindDropdown(this.carousel, (item) => this.onItemClick(item));
    const { dropdownOut, findBarOuter, findInput } = this;
    Object.assign(findInput, { autocomplete: "off", id: "za-find-input", spellcheck: false, type: "search" });
    dropdownOut.append(findInput, this.dropdown.el);
    findBarOuter.append(element("span", "za-find-wrapper", dropdownOut));
    tab.displayNoneWhileDisabled(findBarOuter);
    findInput.addEventListener("focus", () => this.inputChange());
    findInput.addEventListener("input", () => this.inputChange());
    findInput.addEventListener("keydown", (event) => this.inputKeyDown(event));
    findInput.addEventListener("blur", () => this.hideDropDown());
  }

  private get tabIndex(): number {
    return this.api.addon.tab.redux.state.zorbelGui.editorTab.activeTabIndex;
  }

  /** Where the user can see it, so that keys may lead there. */
  get isShown(): boolean {
    return this.findBarOuter.checkVisibility();
  }

  /** Whether the arrow keys belong to a text. Whoever has just jumped from the list can go back at once. */
  get isTyping(): boolean {
    const { activeElement } = document;
    if (activeElement === this.findInput) return !this.dropdown.selected;
    return !!activeElement?.matches("input, textarea, select, [contenteditable]");
  }

  /** Where the user was before, or before going back. */
  walk(way: "back" | "forward"): void {
    const { navigationHistory: history } = this.utils;
    const go = () => void (way === "back" ? history.goBack() : history.goForward());
    if (document.activeElement === this.findInput) this.jump(go);
    else go();
  }

  /** Puts the bar behind the tabs, in the editor's language. */
  moveTo(tabList: Element): void {
    const { findInput } = this;
    findInput.className = this.api.addon.tab.zorbelClass("input_input-form", { others: "za-find-input" });
    const name = this.api.msg("find-placeholder");
    // The label around the field is empty, and comes before a placeholder.
    Object.assign(findInput, { ariaLabel: name, placeholder: name });
    tabList.append(this.findBarOuter);
    this.tabChanged();
  }

  tabChanged(): void {
    if (!this.isJumping) this.findInput.blur();
    this.findBarOuter.hidden = !lists[this.tabIndex];
  }

  focus(): void {
    this.findInput.focus();
    this.findInput.select();
  }

  /** What opens the list on the entry that a block or variable belongs to. Null when there is none. */
  findEntryOf(id: string): ((startId: string) => void) | null {
    const items = this.readItems();
    const item = items.find((each) => each.matchesID(id));
    if (!item) return null;
    const places = new Set(placesOf(this.utils.vm, item).map((place) => place.id));
    const shares = (each: FindItem) => places.has(each.labelID) || !!each.clones?.some((clone) => places.has(clone));
    return (startId) => {
      this.findInput.value = this.prevValue = "";
      this.items = items;
      this.showDropDown([item, ...items.filter((each) => each !== item && shares(each))]);
      this.findInput.focus();
      this.onItemClick(item, startId);
    };
  }

  private readItems(): readonly FindItem[] {
    // What was changed last is on its way to the project.
    const { blockly, vm } = this.utils;
    blockly?.Events.flush();
    const own = blockly && !isEnglish(this.api.addon.tab) ? new OwnWords(this.api, blockly) : null;
    return lists[this.tabIndex]?.(vm, own) ?? [];
  }

  private get isOpen(): boolean {
    return this.dropdownOut.classList.contains("visible");
  }

  private showDropDown(items: readonly FindItem[]): void {
    const { dropdownOut } = this;
    const { bottom } = this.findBarOuter.getBoundingClientRect();
    const end = getActiveRoot()?.getBoundingClientRect().bottom ?? innerHeight;
    const height = Math.max(LEAST_HEIGHT, Math.min(MOST_HEIGHT * innerHeight, end - bottom - MARGIN));
    dropdownOut.classList.add("visible");
    this.dropdown.selected = null;
    this.dropdown.show(items, this.findInput.value.toLowerCase(), height);
  }

  private hideDropDown(): void {
    this.dropdownOut.classList.remove("visible");
    if (this.isJumping) return;
    this.dropdown.show([], "");
    this.items = [];
    this.prevValue = null;
  }

  private inputChange(): void {
    const query = this.findInput.value.toLowerCase();
    if (query === this.prevValue) return;
    this.prevValue = query;
    const search = new Search(query);
    const found = (items: readonly FindItem[]) => items.filter((item) => search.finds(item));
    if (this.isOpen) this.dropdown.show(found(this.items), query);
    else {
      this.items = this.readItems();
      this.showDropDown(found(this.items));
    }
  }

  private inputKeyDown(event: KeyboardEvent): void {
    const { carousel, dropdown, findInput } = this;
    const step = (by: number) => (carousel.item ? carousel.navSideways(by) : false);
    const acts: Record<string, () => unknown> = {
      ArrowUp: () => this.navigateFilter(-1),
      ArrowDown: () => this.navigateFilter(1),
      ArrowLeft: () => step(-1),
      ArrowRight: () => step(1),
      Enter: () => {
        if (dropdown.selected) this.navigateFilter(1);
        findInput.blur();
      },
      Escape: () => {
        if (!findInput.value) return findInput.blur();
        findInput.value = "";
        this.inputChange();
      },
    };
    // A word is still being put together, or the key is for the text.
    if (event.isComposing || event.ctrlKey || event.metaKey || acts[event.key]?.() === false) return;
    if (!acts[event.key]) return;
    event.preventDefault();
    event.stopPropagation();
  }

  private navigateFilter(step: 1 | -1): void {
    const item = this.dropdown.neighbour(step);
    if (item) this.onItemClick(item);
  }

  private onItemClick(item: FindItem, startId?: string): void {
    const { carousel, dropdown, utils } = this;
    dropdown.select(item);
    if (item.isAsset) {
      this.jump(() => utils.setEditingTarget(item.targetId));
      assetHooks.selectItem(item.cls === "costume" ? "costume" : "sound", item.y);
      // One that was selected already may have been scrolled away.
      requestAnimationFrame(() => queryActive(SELECTED_TILE)?.scrollIntoView({ block: "nearest" }));
      return;
    }
    const places = placesOf(utils.vm, item);
    if (item.cls === "define" || item.isVariable || places.length > 1) {
      const start = places.findIndex(({ id }) => id === startId);
      const editedId = utils.getEditingTarget()?.id;
      const near = item.isVariable ? places.findIndex(({ targetId }) => targetId === editedId) : 0;
      carousel.build(item, places, start < 0 ? Math.max(0, near) : start);
      dropdown.showCarousel();
    } else {
      carousel.remove();
      this.goTo(places[0]!);
    }
  }

  private goTo(block: BlockRef): void {
    this.jump(() => void this.utils.scrollBlockIntoView(block));
  }

  /**
   * The editor takes the focus out of all fields before it shows another sprite, and the window of that one may have
   * another tab open. The bar goes on with its list.
   */
  private jump(go: () => void): void {
    const { redux } = this.api.addon.tab;
    const { tabIndex } = this;
    this.isJumping = true;
    try {
      go();
      if (this.tabIndex !== tabIndex) redux.dispatch(activateTab(tabIndex));
    } finally {
      this.isJumping = false;
    }
    this.dropdownOut.classList.add("visible");
    this.findInput.focus({ preventScroll: true });
  }
}
