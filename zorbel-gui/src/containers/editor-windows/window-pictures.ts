import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { Size } from "#widgets/geometry.ts";
import watermarkStyles from "../../components/sprites/watermark/watermark.module.css";
import { getActiveRoot } from "../../lib/active-root.ts";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { getCostumeUrl } from "../../lib/costume-url.ts";
import { BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";
import { scriptsIn } from "../code/undo-histories.ts";
import { drawScripts } from "./draw-scripts.ts";
import { captureEditorSnapshot, type EditorSnapshot } from "./editor-snapshot.ts";
import type { Desk, EditorWindow } from "./editor-windows.ts";
import { findPaintedScripts } from "./paint-scripts.ts";
import { insideOf } from "./places.ts";

/** Rest after the last change of the project before the pictures are compared with it, in milliseconds. */
const REST = 300;

/** A picture of the active window that was made before the window is left. */
interface Ready {
  snapshot: EditorSnapshot;
  /** Notes whatever changes in the window from then on. */
  changes: MutationObserver;
  isTrue: boolean;
}

/** Keeps the pictures of windows true whose scripts change while the user works in another one. */
export class WindowPictures {
  readonly #store: AppStore;
  readonly #getDesk: () => Desk;
  readonly #onDrawn: (id: string, snapshot: EditorSnapshot) => void;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #ready: Ready | null = null;

  constructor(store: AppStore, getDesk: () => Desk, onDrawn: (id: string, snapshot: EditorSnapshot) => void) {
    this.#store = store;
    this.#getDesk = getDesk;
    this.#onDrawn = onDrawn;
    this.#gui.vm.on("PROJECT_CHANGED", () => this.checkSoon());
  }

  get #gui() {
    return this.#store.getState().zorbelGui;
  }

  #scriptsOf(targetId: string): string | undefined {
    const { vm } = this.#gui;
    const target = vm.runtime.getTargetById(targetId);
    return target && scriptsIn(vm.workspaceXml(target));
  }

  /** The active window as it looks now. */
  capture({ activeTabIndex, snapshot: former, targetId }: EditorWindow): EditorSnapshot | null {
    const ready = this.#ready;
    this.#ready = null;
    const isTrue = ready?.isTrue && ready.changes.takeRecords().length === 0;
    ready?.changes.disconnect();
    if (isTrue) return ready!.snapshot;
    const snapshot = captureEditorSnapshot(getActiveRoot(), ready?.snapshot ?? former);
    if (snapshot && activeTabIndex === BLOCKS_TAB_INDEX) snapshot.scripts = this.#scriptsOf(targetId);
    return snapshot;
  }

  /** Makes the picture of the active window, which is about to be left. It serves if nothing changes there until then. */
  prepare(active: EditorWindow): void {
    // The pixels of a costume may change without a trace in the page.
    if (active.activeTabIndex !== BLOCKS_TAB_INDEX) return;
    const snapshot = this.capture(active);
    if (!snapshot) return;
    const changes = new MutationObserver(() => {
      ready.isTrue = false;
      changes.disconnect();
    });
    const ready: Ready = { snapshot, changes, isTrue: true };
    changes.observe(getActiveRoot()!, { attributes: true, characterData: true, childList: true, subtree: true });
    this.#ready = ready;
  }

  checkSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#check(), REST);
  }

  #check(): void {
    const { editorTab, pq } = this.#gui;
    const { activeId, windows } = this.#getDesk();
    // What lies around the scripts comes from the code area, if the window has no picture yet.
    const hasModel = editorTab.activeTabIndex === BLOCKS_TAB_INDEX;
    const waiting = windows.filter(
      ({ activeTabIndex, id, snapshot }) =>
        id !== activeId && activeTabIndex === BLOCKS_TAB_INDEX && (hasModel || snapshot?.scripts),
    );
    if (waiting.length === 0 || !pq.customUI) return;
    const kit = blockEditorLoader.isLoaded() ? blockEditorLoader.get() : null;
    const workspace = kit?.getCodeWorkspace() as CodeWorkspace | undefined;
    if (!kit || !workspace || workspace.isDragging()) {
      this.checkSoon();
      return;
    }
    for (const window of waiting) {
      const scripts = this.#scriptsOf(window.targetId);
      if (scripts === undefined || scripts === window.snapshot?.scripts) continue;
      const size = insideOf(this.#getDesk().places[window.id]);
      if (window.snapshot?.scripts) this.#draw(window.snapshot, window, size, kit);
      else {
        const snapshot = inSize(size, workspace, (area) => {
          const made = captureEditorSnapshot(area);
          if (made) this.#draw(made, window, size, kit, workspace);
          return made;
        });
        if (snapshot) this.#onDrawn(window.id, snapshot);
      }
      // One at a time, since each takes a moment.
      this.checkSoon();
      return;
    }
  }

  /** Puts the window's scripts into a picture. One that was made after another window gets their view as well. */
  #draw(picture: EditorSnapshot, { targetId }: EditorWindow, size: Size, kit: Kit, model?: CodeWorkspace): void {
    const { vm, workspaceMetrics } = this.#gui;
    const target = vm.runtime.getTargetById(targetId)!;
    const painted = findPaintedScripts(picture.element);
    if (!painted) return;
    const stored = workspaceMetrics.targets[targetId];
    let { view } = painted;
    if (model && stored) {
      const x = model.RTL ? model.getMetrics().viewWidth - stored.scrollX : stored.scrollX;
      view = { x, y: stored.scrollY, scale: stored.scale };
    }
    const xml = vm.workspaceXml(target);
    const { comments, scripts } = drawScripts(kit, xml, view, size);
    painted.element.replaceWith(scripts);
    const bubbles = picture.element.querySelector(".injectionDiv > .blocklySvg .blocklyBubbleCanvas");
    bubbles?.replaceChildren(...comments);
    bubbles?.setAttribute("transform", `translate(${view.x}, ${view.y}) scale(${view.scale})`);
    for (const named of bubbles?.querySelectorAll("[id]") ?? []) named.removeAttribute("id");
    picture.scripts = scriptsIn(xml);
    if (!model) return;
    const costume = target.getCurrentCostume();
    const watermark = picture.element.querySelector<HTMLImageElement>(`.${watermarkStyles.spriteImage}`);
    if (costume?.asset && watermark) watermark.src = getCostumeUrl(costume.asset);
  }
}

/** Gives the editor area another size for a moment that nobody sees. */
function inSize<Result>(size: Size, workspace: CodeWorkspace, act: (area: HTMLElement) => Result): Result {
  const area = getActiveRoot() as HTMLElement;
  const { height, width } = area.style;
  const resize = (style: Partial<CSSStyleDeclaration>) => {
    Object.assign(area.style, style);
    window.dispatchEvent(new Event("resize"));
  };
  resize({ width: `${size.width}px`, height: `${size.height}px` });
  (workspace.getFlyout().getWorkspace() as CodeWorkspace).renderVisibleTopBlocks();
  try {
    return act(area);
  } finally {
    resize({ width, height });
  }
}
