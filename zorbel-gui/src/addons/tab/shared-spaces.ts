/*
 * Sorts elements of add-ons into containers of the editor's page. Each space has a function that
 * finds its container and the children that bound it; appendToSharedSpace turns these bounds into
 * a position and inserts the element there. The order is written on the element as an attribute,
 * so later calls sort against what is already in the page and no list is kept here.
 */
import { getActiveRoot, isInSnapshot, queryActive } from "../../lib/active-root.ts";

/** Where an add-on's element goes. Menus of tiles and monitors are given as `scope`. */
export type SharedSpace = keyof typeof spaces;

export interface SharedSpacePlace {
  space: SharedSpace;
  element: HTMLElement;
  /** Elements with a higher one come later. */
  order: number;
  scope?: Element;
}

interface Bounds {
  container: Element | null;
  /** Elements go behind the last of these that are there. Without the member, from the start. */
  after?: (Element | null | undefined)[];
  before?: (Element | null | undefined)[];
}

type Translate = (messageId: string) => string | undefined;

const stem = (name: string, root: ParentNode = document): HTMLElement | null =>
  root.querySelector(`[class^="${name}"]`);

/**
 * Compares whole texts. An id without a message becomes undefined, which equals no child's text.
 */
const entries = (scope: Element | undefined, translate: Translate, ...ids: string[]): Element[] => {
  const texts = ids.map(translate);
  return [...(scope?.children ?? [])].filter(({ textContent }) => texts.includes(textContent ?? ""));
};

/** Where the entry is missing, as in the menus of an add-on's own rows, there is nothing to go behind. */
const behind = (marks: Element[]): Pick<Bounds, "after"> => (marks.length ? { after: marks } : {});

const TILE_MENU = "gui.spriteSelectorItem.contextMenu";
const MONITOR_MENU = "gui.monitor.contextMenu.";

const spaces = {
  stageHeader(): Bounds {
    const container = stem("stage-header_stage-size-row");
    return { container, before: [stem("stage-header_stage-size-toggle-group"), container?.lastElementChild] };
  },
  fullscreenStageHeader(): Bounds {
    const container = stem("stage-header_fullscreen-buttons-row_");
    return { container, before: [container?.lastElementChild] };
  },
  afterGreenFlag: (): Bounds => ({
    container: stem("controls_controls-container"),
    before: [stem("stop-all_stop-all")],
  }),
  afterStopButton: (): Bounds => ({
    container: stem("controls_controls-container"),
    after: [stem("stop-all_stop-all")],
  }),
  // With fewer than three tabs `after` is left out, so the space begins at the start of the list
  // instead of being refused.
  afterSoundTab(): Bounds {
    const root = getActiveRoot() ?? document;
    const container = stem("gui_tab-list_", root);
    const third = container?.children[2];
    return { container, ...(third && { after: [third] }), before: [root.querySelector(".za-find-bar")] };
  },
  assetContextMenuAfterExport: (scope: Element | undefined, translate: Translate): Bounds => ({
    container: scope ?? null,
    ...behind(entries(scope, translate, `${TILE_MENU}Export`)),
    before: entries(scope, translate, `${TILE_MENU}Delete`),
  }),
  assetContextMenuAfterDelete: (scope: Element | undefined, translate: Translate): Bounds => ({
    container: scope ?? null,
    ...behind(entries(scope, translate, `${TILE_MENU}Delete`)),
  }),
  // `after` is given even when no entry was found, so such a menu refuses the element, unlike the
  // asset menus.
  monitor(scope: Element | undefined, translate: Translate): Bounds {
    const ids = ["large", "slider", "sliderRange", "export"].map((name) => MONITOR_MENU + name);
    return { container: scope ?? null, after: entries(scope, translate, ...ids) };
  },
  paintEditorZoomControls: (): Bounds => ({ container: queryActive(".za-paintEditorZoomControls-wrapper") }),
};

const ORDER = "data-za-shared-space-order";

/** Puts the element into its place. False when the place is not in the page. */
export function appendToSharedSpace(place: SharedSpacePlace, translate: Translate): boolean {
  const { space, element, order, scope } = place;
  const id = element.dataset.zaId;
  // An element without an id finds nothing here, since undefined equals no attribute value. The
  // removal comes before the children are read, so the old copy does not count in the positions.
  const earlier = [...document.querySelectorAll<HTMLElement>("[data-za-id]")].find(
    (other) => other.dataset.zaId === id && !isInSnapshot(other),
  );
  earlier?.remove();
  const findBounds = Object.hasOwn(spaces, space) ? spaces[space] : null;
  const { container, after, before = [] }: Bounds = findBounds?.(scope, translate) ?? { container: null };
  if (!container) return false;
  element.setAttribute(ORDER, String(order));
  const children = [...container.children];
  // Missing marks have index -1. For the children flag, stop, last with stop as the mark, this
  // gives 1 + 1 = 2; with no mark present it gives 0, which the next line refuses.
  const start = after ? Math.max(-1, ...after.map((mark) => children.indexOf(mark!))) + 1 : 0;
  if (after && start === 0) return false;
  // Children without an order count as minus infinity and are passed over. Because the comparison
  // is strict, equal orders keep the order of their calls. When nothing ends the space, null makes
  // insertBefore append.
  const next = children
    .slice(start)
    .find((child) => before.includes(child) || Number(child.getAttribute(ORDER) ?? Number.NEGATIVE_INFINITY) > order);
  container.insertBefore(element, next ?? null);
  return true;
}
