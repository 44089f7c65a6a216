import type { Category } from "#block-kit/toolbox/category-menu.ts";
import { wrapMethod } from "../../../lib/wrapped-methods.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addonTranslationsReady } from "../../runtime/messages.ts";
import { slideSpeeds } from "../../shared/slide-speeds.ts";
import { withWorkspace } from "../../shared/with-workspace.ts";
import { HidingPalette } from "./hiding-palette.ts";
import { LockButton } from "./lock-button.ts";
import style from "./style.css?inline";

/** Pointing there opens the palette. */
const CATEGORIES = '.blocklyToolboxDiv, [class*="gui_extension-button-container_"]';
/** And there it stays open: on itself, on its edge, and on menus of its blocks. */
const PALETTE = '.blocklyFlyout, .blocklyFlyoutScrollbar, [class*="blocks_flyout-resize-handle_"]';
const MENUS = ".blocklyWidgetDiv, .blocklyDropDownDiv, .blocklyContextMenu";

async function userscript({ addon, msg }: AddonPublicAPI): Promise<void> {
  const { settings, tab } = addon;
  const kit = await tab.traps.getBlockly();
  /** Stays with the user when the workspace is made anew. */
  let isLocked = false;

  withWorkspace(tab, (workspace) => {
    const toolbox = workspace.getToolbox();
    const palette = workspace.getFlyout();
    const panel = toolbox.HtmlDiv.closest('[class*="gui_tab-panel_"]')!;
    const hiding = new HidingPalette(workspace, kit);
    const controller = new AbortController();
    const { signal } = controller;
    /** The pointer has left with a button held: the palette stays until the release. */
    let isLeaving = false;

    const isByClick = () => settings.get("toggle") === "category";
    const mark = (isMarked: boolean) => toolbox.selectedItem_?.setSelected(isMarked);
    const slide = (isOpen: boolean, duration = slideSpeeds[settings.get("speed")]!) => {
      isLeaving = false;
      if (isOpen || !isLocked) hiding.slide(isOpen, duration);
    };
    const lock = new LockButton(msg, () => setLocked(!isLocked));
    const setLocked = (flag: boolean) => {
      isLocked = flag;
      lock.show(flag);
    };
    lock.show(isLocked);
    void addonTranslationsReady.then(() => lock.show(isLocked));
    palette.svgGroup_!.append(lock.place);

    /** Takes up the mode that the settings name. */
    const apply = (duration?: number) => {
      const staysOpen = settings.get("lockLoad") || isLocked;
      setLocked(staysOpen && !isByClick());
      slide(staysOpen, duration);
      mark(staysOpen || !isByClick());
    };
    apply(0);
    const handleChange = () => apply();
    settings.addEventListener("change", handleChange);

    const isIn = (target: EventTarget | null, places: string) =>
      target instanceof Element && panel.contains(target) && target.closest(places) !== null;
    const opens = (target: EventTarget | null) => isIn(target, CATEGORIES) || target === hiding.placeholder;
    const keepsOpen = (target: EventTarget | null) =>
      opens(target) || isIn(target, PALETTE) || (target instanceof Element && target.closest(MENUS) !== null);
    const follow = (event: PointerEvent) => {
      if (event.pointerType === "touch" || isByClick()) return;
      const { buttons, target } = event;
      if (opens(target)) {
        // What is dragged over the categories would be deleted there: the palette shows how far that goes.
        const isDrag = buttons !== 0 && !(workspace.isDragging() && workspace.isDeleteArea(event) !== null);
        if (!isDrag) slide(true);
        isLeaving = false;
      } else if (!hiding.isOpen || keepsOpen(target)) isLeaving = false;
      else if (buttons) isLeaving = true;
      else if (hiding.isInUse) document.addEventListener("pointermove", followAfterUse, { signal });
      else slide(false);
    };
    const followAfterUse = (event: PointerEvent) => {
      if (hiding.isInUse) return;
      document.removeEventListener("pointermove", followAfterUse);
      follow(event);
    };
    document.addEventListener("pointerover", follow, { signal });
    // A finger does not hover: it opens the palette by a tap and closes it by the next one elsewhere, or by a drag.
    const isFinger = ({ pointerType }: PointerEvent) => pointerType === "touch" && !isByClick();
    const press = (event: PointerEvent) => {
      if (isFinger(event) && opens(event.target)) slide(true);
    };
    const release = (event: PointerEvent) => {
      const isElsewhere = () => !keepsOpen(document.elementFromPoint(event.clientX, event.clientY));
      if (isLeaving || (isFinger(event) && hiding.isOpen && isElsewhere())) slide(false);
    };
    document.addEventListener("pointerdown", press, { capture: true, signal });
    document.addEventListener("pointerup", release, { capture: true, signal });
    // Nor do keys: the palette is there as long as they are on the categories or on itself.
    let isByKeys = false;
    const followFocus = ({ target }: FocusEvent) => {
      const isOnCategory = !isByClick() && opens(target) && (target as Element).matches(":focus-visible");
      if (isOnCategory) slide(true);
      else if (isByKeys && !keepsOpen(target)) slide(false);
      isByKeys = isOnCategory || (isByKeys && hiding.isOpen);
    };
    document.addEventListener("focusin", followFocus, { signal });

    const withdrawals = [
      wrapMethod(toolbox, "setSelectedItem", function (next, item, shouldScroll = true) {
        const former = this.selectedItem_;
        const wasOpen = hiding.isOpen;
        next(item, shouldScroll);
        if (!isByClick()) return;
        const category = item as Category | null;
        if (!shouldScroll) {
          if (!wasOpen) category?.setSelected(false);
          return;
        }
        // A click on the category that is shown hides it.
        const isShown = !wasOpen || category !== former;
        slide(isShown);
        category?.setSelected(isShown);
      }),
      wrapMethod(toolbox, "selectCategoryById", (next, id) => {
        if (hiding.isOpen || !isByClick()) next(id);
      }),
      // Nobody sees the way there.
      wrapMethod(palette, "stepScrollAnimation", function (next) {
        if (hiding.isOpen || this.scrollTarget === null) {
          next();
          return;
        }
        this.scrollbar_.set(this.scrollTarget);
        this.scrollTarget = null;
      }),
    ];
    return () => {
      controller.abort();
      settings.removeEventListener("change", handleChange);
      for (const withdraw of withdrawals) withdraw();
      lock.place.remove();
      hiding.dispose();
      mark(true);
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
