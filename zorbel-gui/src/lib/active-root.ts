const MARK = "data-za-active-editor-root";
export const SNAPSHOT = '[data-editor-window-snapshot="true"]';

/** The strip with the backpack, of which each window shows the same. */
export const BACKPACK = "[data-backpack]";

interface PageGlobals {
  __zorbelGuiActiveEditorRoot?: Element | null;
  addonAPI?: { refreshAfterDomRemount?(): void };
}
const page = globalThis as PageGlobals;

/** Makes an element the live editor area, to which add-ons and the code area keep their searches. */
export function setActiveRoot(element: Element | null): void {
  if (element === (page.__zorbelGuiActiveEditorRoot ?? null)) return;
  for (const marked of document.querySelectorAll(`[${MARK}]`)) marked.removeAttribute(MARK);
  element?.setAttribute(MARK, "true");
  page.__zorbelGuiActiveEditorRoot = element;
  refreshAddons();
}

export function getActiveRoot(): Element | null {
  return page.__zorbelGuiActiveEditorRoot ?? document.querySelector(`[${MARK}="true"]`);
}

/** Whether an element belongs to the still picture of an editor window that is not the active one. */
export const isInSnapshot = (element: Element): boolean => element.closest(SNAPSHOT) !== null;

/** The first match in the live editor area, or in the whole page while there is none. */
export function queryActive<Kind extends Element = HTMLElement>(selector: string): Kind | null {
  const matches = (getActiveRoot() ?? document).querySelectorAll<Kind>(selector);
  return [...matches].find((element) => !isInSnapshot(element)) ?? null;
}

let cancelRefresh = () => {};

/** Has add-ons look for their elements again, once for all changes of a frame. */
export function refreshAddons(): void {
  cancelRefresh();
  const refresh = () => page.addonAPI?.refreshAfterDomRemount?.();
  if (typeof requestAnimationFrame === "function") {
    const frame = requestAnimationFrame(refresh);
    cancelRefresh = () => cancelAnimationFrame(frame);
    return;
  }
  let cancelled = false;
  cancelRefresh = () => {
    cancelled = true;
  };
  queueMicrotask(() => {
    if (!cancelled) refresh();
  });
}
