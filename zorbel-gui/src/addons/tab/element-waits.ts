import { isInSnapshot } from "../../lib/active-root.ts";
import type { EditorAction, RootState } from "../../reducers/store.ts";
import { stateBridge } from "./state-bridge.ts";

export interface WaitOptions {
  /** Later waits of the same add-on pass over the element. */
  markAsSeen?: boolean;
  condition?: () => boolean;
  reduxCondition?: (state: RootState) => boolean;
  /** Unless the element is there at once, the wait begins with one of these actions. */
  reduxEvents?: readonly EditorAction["type"][];
}

/** Synthetic and real, this one comes so often that it opens no wait. */
const FONTS_LOADED = "fontsLoaded/SET_FONTS_LOADED";

/** Elements that an add-on has been given. Those that have left the page for good are not kept in memory by it. */
export class SeenElements {
  private elements = new WeakSet<Element>();
  /** The same ones, to go through: they are few, and the page has thousands. */
  private list: WeakRef<Element>[] = [];

  has(element: Element): boolean {
    return this.elements.has(element);
  }

  add(element: Element): void {
    this.elements.add(element);
    this.list = [...this.list.filter((reference) => reference.deref()), new WeakRef(element)];
  }

  clear(): void {
    this.elements = new WeakSet();
    this.list = [];
  }

  /** Forgets those that are not in the page now. */
  prune(): void {
    this.list = this.list.filter((reference) => {
      const element = reference.deref();
      if (element && !element.isConnected) this.elements.delete(element);
      return element?.isConnected;
    });
  }
}

class Wait {
  private isOpen = true;
  private resolve!: (element: Element) => void;
  readonly element = new Promise<Element>((resolve) => {
    this.resolve = resolve;
  });

  constructor(
    readonly selector: string,
    private readonly options: WaitOptions,
    private readonly seen: SeenElements,
  ) {}

  /** Keeps the wait closed until one of its actions has come. */
  waitForActions(): void {
    const types = this.options.reduxEvents?.filter((type) => type !== FONTS_LOADED);
    if (!types) return;
    this.isOpen = false;
    const stop = stateBridge.on(types, () => {
      this.isOpen = true;
      stop();
      // The element may be there already, and nothing else may change on the page.
      scheduleFullCheck();
    });
  }

  /** Conditions may read what is not there yet. Then they don't hold yet. */
  private get isReady(): boolean {
    const { condition, reduxCondition } = this.options;
    try {
      return this.isOpen && (!condition || condition()) && (!reduxCondition || reduxCondition(stateBridge.state));
    } catch (error) {
      console.error("Error while running addon mutation observer callback", error);
      return false;
    }
  }

  /** Whether the wait has ended. */
  check(): boolean {
    if (!this.isReady) return false;
    for (const element of document.querySelectorAll(this.selector)) {
      if (this.seen.has(element) || isInSnapshot(element)) continue;
      if (this.options.markAsSeen) this.seen.add(element);
      this.resolve(element);
      return true;
    }
    return false;
  }

  /** Whether one of these elements or their contents may be the one. */
  concerns(added: readonly Element[]): boolean {
    return added.some((element) => element.matches(this.selector) || element.querySelector(this.selector));
  }
}

/** In the order in which they began. */
const pending = new Set<Wait>();
let observer: MutationObserver | null = null;

function check(wait: Wait): void {
  if (wait.check()) pending.delete(wait);
}

/** Looks for every awaited element in the whole page. */
export function runPendingChecks(): void {
  for (const wait of [...pending]) check(wait);
}

/**
 * Dozens of waits may be pending, and a running project or a dragged block changes the page in every frame. So a wait
 * looks at once only at what was added to the interface. What it misses (elements that were given another class, parts
 * of drawings, conditions that hold now) it finds as soon as the page has a moment of rest.
 */
function handleChanges(records: readonly MutationRecord[]): void {
  const added: Element[] = [];
  let hasChanged = false;
  for (const { target, addedNodes, removedNodes } of records) {
    for (const node of addedNodes) {
      if (!(node instanceof Element)) continue;
      hasChanged = true;
      if (!(target instanceof SVGElement) && node.isConnected) added.push(node);
    }
    hasChanged ||= [...removedNodes].some((node) => node instanceof Element);
  }
  if (!hasChanged) return;
  if (added.length) for (const wait of [...pending]) if (wait.concerns(added)) check(wait);
  scheduleFullCheck();
}

/** How long the page may change before it is looked through, in milliseconds. A running project never stops. */
const PATIENCE = 200;

let isScheduled = false;

function scheduleFullCheck(): void {
  if (isScheduled || !pending.size) return;
  isScheduled = true;
  setTimeout(() => whenIdle(checkAll), PATIENCE);
}

function checkAll(hasTime: () => boolean): void {
  isScheduled = false;
  const rest = [...pending];
  const goOn = (hasTimeLeft: () => boolean) => {
    do {
      const wait = rest.shift();
      if (wait && pending.has(wait)) check(wait);
    } while (rest.length && hasTimeLeft());
    if (rest.length) whenIdle(goOn);
  };
  goOn(hasTime);
}

function whenIdle(work: (hasTime: () => boolean) => void): void {
  if (!globalThis.requestIdleCallback) setTimeout(() => work(() => true));
  else requestIdleCallback((deadline) => work(() => deadline.timeRemaining() > 1), { timeout: 500 });
}

/** The first element in the page that matches, is not in `seen` and belongs to no still picture. May wait without end. */
export function waitForElement(selector: string, options: WaitOptions, seen: SeenElements): Promise<Element> {
  const wait = new Wait(selector, options, seen);
  if (wait.check()) return wait.element;
  wait.waitForActions();
  pending.add(wait);
  if (!observer) {
    observer = new MutationObserver(handleChanges);
    observer.observe(document.documentElement, { childList: true, subtree: true });
  }
  return wait.element;
}
