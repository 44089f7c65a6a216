import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { Size } from "#widgets/geometry.ts";
import watermarkStyles from "../../components/sprites/watermark/watermark.module.css";
import { BACKPACK, getActiveRoot } from "../../lib/active-root.ts";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { getCostumeUrl } from "../../lib/costume-url.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { LocalesState } from "../../reducers/locales.ts";
import type { AppStore } from "../../reducers/store.ts";
import { getToolboxXML } from "../code/toolbox-updates.ts";
import { scriptsIn } from "../code/undo-histories.ts";
import { CATEGORIES, type CodeAreaRoom, drawCodeArea, drawScripts, SCROLLBARS } from "./draw-scripts.ts";
import { captureEditorSnapshot, type EditorSnapshot, translateSnapshot } from "./editor-snapshot.ts";
import type { Desk, EditorWindow } from "./editor-windows.ts";
import { findPaintedPalette, findPaintedScripts, paintedSize } from "./paint-scripts.ts";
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

interface Room extends Size {
  /** The palette lies below the categories, not beside them. */
  isStacked: boolean;
  /** How fine the pixels are, which changes with the page's zoom. */
  ratio: number;
  /** Height of the backpack, opened or not, below the scripts. */
  backpack: number;
}

/** Keeps the pictures of windows true whose scripts change while the user works in another one. */
export class WindowPictures {
  readonly #store: AppStore;
  readonly #getDesk: () => Desk;
  readonly #onDrawn: (id: string, snapshot: EditorSnapshot | null) => void;
  /** Pictures from the time when the editor looked different. They stay until there are others. */
  readonly #outdated = new WeakSet<EditorSnapshot>();
  /** What the scripts in the pictures were painted for. */
  readonly #rooms = new WeakMap<EditorSnapshot, Room>();
  /** The language of the pictures. */
  #locales: LocalesState;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #ready: Ready | null = null;

  constructor(store: AppStore, getDesk: () => Desk, onDrawn: (id: string, snapshot: EditorSnapshot | null) => void) {
    this.#store = store;
    this.#getDesk = getDesk;
    this.#onDrawn = onDrawn;
    this.#locales = store.getState().locales;
    this.#gui.vm.on("PROJECT_CHANGED", () => this.checkSoon());
    codeHooks.lookChanged.on("windows", () => this.renew());
  }

  get #gui() {
    return this.#store.getState().zorbelGui;
  }

  get #isCodeShown(): boolean {
    return this.#gui.editorTab.activeTabIndex === BLOCKS_TAB_INDEX;
  }

  #scriptsOf(targetId: string): string | undefined {
    const { vm } = this.#gui;
    const target = vm.runtime.getTargetById(targetId);
    return target && scriptsIn(vm.workspaceXml(target));
  }

  #roomOf(id: string): Room {
    const { height, width } = insideOf(this.#getDesk().places[id]);
    const isStacked = codeWorkspace()?.getToolbox()?.isAbove_ ?? false;
    const backpack = getActiveRoot()?.querySelector<HTMLElement>(BACKPACK)?.offsetHeight ?? 0;
    return { backpack, height, width, isStacked, ratio: devicePixelRatio };
  }

  /**
   * Scripts are painted for the size that the window has then; the rest of a picture goes along with it. While the code
   * area is hidden they cannot be painted for another one, and may stay as long as they fill the window.
   */
  #isFitting({ id, snapshot }: EditorWindow): boolean {
    const painted = snapshot && this.#rooms.get(snapshot);
    if (!painted) return true;
    const { backpack, height, isStacked, ratio, width } = this.#roomOf(id);
    if (painted.isStacked !== isStacked) return false;
    const isSameSize = painted.height === height && painted.width === width && painted.backpack === backpack;
    return this.#isCodeShown
      ? isSameSize && painted.ratio === ratio
      : painted.height >= height && painted.width >= width;
  }

  /** The active window as it looks now. */
  capture({ activeTabIndex, id, snapshot: former, targetId }: EditorWindow): EditorSnapshot | null {
    const ready = this.#ready;
    this.#ready = null;
    const isTrue = ready?.isTrue && ready.changes.takeRecords().length === 0;
    ready?.changes.disconnect();
    if (isTrue) return ready!.snapshot;
    const snapshot = captureEditorSnapshot(getActiveRoot(), ready?.snapshot ?? former);
    if (snapshot && activeTabIndex === BLOCKS_TAB_INDEX) {
      snapshot.scripts = this.#scriptsOf(targetId);
      this.#rooms.set(snapshot, this.#roomOf(id));
    }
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

  /** From now on everything looks different. */
  renew(): void {
    if (this.#ready) this.#ready.isTrue = false;
    for (const { snapshot } of this.#getDesk().windows) if (snapshot) this.#outdated.add(snapshot);
    this.checkSoon();
  }

  /**
   * Gives the pictures the language of the editor. The rest of their look comes from the page's styles, but for what is
   * painted. Returns those that are of no use any more: a code area has its palette on the side where reading starts.
   */
  translate(): readonly EditorWindow[] {
    const former = this.#locales;
    this.#locales = this.#store.getState().locales;
    if (former.messages === this.#locales.messages) return [];
    const { windows } = this.#getDesk();
    for (const { snapshot } of windows) {
      if (snapshot) translateSnapshot(snapshot, former, this.#locales);
    }
    const hasTurned = former.isRtl !== this.#locales.isRtl && !this.#isCodeShown;
    return windows.filter(({ activeTabIndex }) => hasTurned && activeTabIndex === BLOCKS_TAB_INDEX);
  }

  /** Costumes lie on a canvas in the colours of the theme, which cannot be told from their own afterwards. */
  findMiscoloured(): readonly EditorWindow[] {
    const { zorbelGui, zorbelPaint } = this.#store.getState();
    const own = zorbelGui.theme.theme.isDark() ? "dark" : "light";
    const theme = zorbelPaint.theme === "default" ? own : zorbelPaint.theme;
    return this.#getDesk().windows.filter(({ snapshot }) => {
      const painted = snapshot?.element.querySelector<HTMLElement>("[data-paint-theme]");
      return painted && painted.dataset.paintTheme !== theme;
    });
  }

  /** Windows may have another size, since the page has. */
  followSizes(): void {
    const { activeId, windows } = this.#getDesk();
    if (windows.some((window) => window.id !== activeId && !this.#isFitting(window))) this.checkSoon();
  }

  checkSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#check(), REST);
  }

  #check(): void {
    const { pq } = this.#gui;
    const { activeId, windows } = this.#getDesk();
    // What lies around the scripts comes from the code area, if the window has no picture yet.
    const hasModel = this.#isCodeShown;
    const waiting = windows.filter(
      ({ activeTabIndex, id, snapshot }) =>
        id !== activeId && activeTabIndex === BLOCKS_TAB_INDEX && (hasModel || snapshot?.scripts),
    );
    if (waiting.length === 0 || !pq.customUI) return;
    const kit = loadedKit();
    const workspace = codeWorkspace();
    // What the user holds, or is writing into a block, would be lost.
    if (!kit || !workspace || workspace.isDragging() || kit.heldBlock(workspace)) {
      this.checkSoon();
      return;
    }
    for (const window of waiting) {
      const { snapshot, targetId } = window;
      const scripts = this.#scriptsOf(targetId);
      const isFitting = this.#isFitting(window);
      const isTrue = snapshot?.scripts !== undefined && !this.#outdated.has(snapshot) && isFitting;
      if (scripts === undefined || (scripts === snapshot?.scripts && isTrue)) continue;
      const room = this.#roomOf(window.id);
      if (snapshot && isTrue) this.#drawScripts(snapshot, window, room, kit);
      else if (!isFitting && !hasModel) this.#onDrawn(window.id, null);
      else if (snapshot && !hasModel) {
        this.#drawCodeArea(snapshot, window, kit, workspace);
        this.#outdated.delete(snapshot);
      } else {
        const drawn = inSize(room, workspace, (area) => {
          const made = captureEditorSnapshot(area);
          if (made) this.#drawCodeArea(made, window, kit, workspace);
          return made;
        });
        if (drawn) {
          this.#rooms.set(drawn, room);
          this.#onDrawn(window.id, drawn);
        }
      }
      // One at a time, since each takes a moment.
      this.checkSoon();
      return;
    }
  }

  /** Puts the window's scripts as they are now into its picture. */
  #drawScripts(picture: EditorSnapshot, { targetId }: EditorWindow, size: Size, kit: Kit): void {
    const { vm } = this.#gui;
    const painted = findPaintedScripts(picture.element);
    if (!painted) return;
    const xml = vm.workspaceXml(vm.runtime.getTargetById(targetId)!);
    putScripts(picture, drawScripts(kit, xml, painted.view, size));
    picture.scripts = scriptsIn(xml);
  }

  /** Gives a picture the scripts, the palette and the view of a window as they look now. */
  #drawCodeArea(picture: EditorSnapshot, { targetId }: EditorWindow, kit: Kit, model: CodeWorkspace): void {
    const { vm, workspaceMetrics } = this.#gui;
    const { messages } = this.#store.getState().locales;
    const target = vm.runtime.getTargetById(targetId)!;
    const xml = vm.workspaceXml(target);
    picture.scripts = scriptsIn(xml);
    const toolbox = getToolboxXML({ store: this.#store, vm }, target);
    const room = roomIn(picture, model);
    if (!toolbox || !room) return;
    const content = { target, toolbox, view: workspaceMetrics.targets[targetId], xml, room };
    const { categories, palette, scrollbars, ...scripts } = drawCodeArea(kit, model, content);
    putScripts(picture, scripts);
    findPaintedPalette(picture.element)?.replaceWith(palette);
    for (const column of picture.element.querySelectorAll(CATEGORIES)) column.replaceWith(...categories);
    for (const bar of picture.element.querySelectorAll(SCROLLBARS)) bar.replaceWith(scrollbars.shift() ?? "");
    const tab = picture.element.querySelectorAll("[role=tab]")[COSTUMES_TAB_INDEX]?.lastChild;
    if (tab) tab.textContent = messages[target.isStage ? "gui.gui.backdropsTab" : "gui.gui.costumesTab"]!;
    const costume = target.getCurrentCostume();
    const watermark = picture.element.querySelector<HTMLImageElement>(`.${watermarkStyles.spriteImage}`);
    if (costume?.asset && watermark) watermark.src = getCostumeUrl(costume.asset);
  }
}

const loadedKit = (): Kit | null => (blockEditorLoader.isLoaded() ? blockEditorLoader.get() : null);
const codeWorkspace = () => loadedKit()?.getCodeWorkspace() as CodeWorkspace | undefined;

/** A hidden code area cannot tell what room its parts have; a picture in the page can. */
function roomIn({ element }: EditorSnapshot, model: CodeWorkspace): CodeAreaRoom | null {
  const scripts = findPaintedScripts(element);
  const palette = findPaintedPalette(element)?.closest("svg");
  if (!scripts || !palette) return null;
  const size = paintedSize(scripts.element);
  const toolbox = model.getToolbox();
  if (model.isVisible()) {
    return { size, paletteWidth: model.getFlyout().getWidth(), categoriesHeight: toolbox.getHeight() };
  }
  return {
    size,
    paletteWidth: paintedSize(palette).width - (toolbox.isAbove_ ? toolbox.getColumnWidth() : 0),
    categoriesHeight: element.querySelector<HTMLElement>(".blocklyToolboxDiv")?.offsetHeight ?? 0,
  };
}

function putScripts({ element }: EditorSnapshot, { comments, scripts }: ReturnType<typeof drawScripts>): void {
  findPaintedScripts(element)?.element.replaceWith(scripts);
  const { x, y, scale } = findPaintedScripts(element)!.view;
  const bubbles = element.querySelector(".injectionDiv > .blocklySvg .blocklyBubbleCanvas");
  bubbles?.replaceChildren(...comments);
  bubbles?.setAttribute("transform", `translate(${x}, ${y}) scale(${scale})`);
  for (const named of bubbles?.querySelectorAll("[id]") ?? []) named.removeAttribute("id");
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
