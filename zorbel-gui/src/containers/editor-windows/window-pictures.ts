import type { WorkspaceSvg } from "blockly/core";
import type { Kit } from "#block-kit/kit.ts";
import watermarkStyles from "../../components/sprites/watermark/watermark.module.css";
import { getActiveRoot } from "../../lib/active-root.ts";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { getCostumeUrl } from "../../lib/costume-url.ts";
import { BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";
import { captureEditorSnapshot, type EditorSnapshot } from "./editor-snapshot.ts";
import type { EditorWindow } from "./editor-windows.ts";
import { drawScripts } from "./scripts-picture.ts";

/** Rest after the last change of the project before the pictures are compared with it, in milliseconds. */
const REST = 300;

/** Keeps the pictures of windows true whose scripts change while the user works in another one. */
export class WindowPictures {
  readonly #store: AppStore;
  readonly #getWaiting: () => readonly EditorWindow[];
  readonly #onDrawn: (id: string, snapshot: EditorSnapshot) => void;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** `getWaiting` gives the windows that are not active. */
  constructor(
    store: AppStore,
    getWaiting: () => readonly EditorWindow[],
    onDrawn: (id: string, snapshot: EditorSnapshot) => void,
  ) {
    this.#store = store;
    this.#getWaiting = getWaiting;
    this.#onDrawn = onDrawn;
    this.#gui.vm.on("PROJECT_CHANGED", () => this.checkSoon());
  }

  get #gui() {
    return this.#store.getState().zorbelGui;
  }

  /** The scripts of a target as text, without the variables that the project has beside them. */
  #scriptsOf(targetId: string): string | undefined {
    const { vm } = this.#gui;
    const target = vm.runtime.getTargetById(targetId);
    if (!target) return;
    const xml = vm.workspaceXml(target);
    return xml.slice(xml.indexOf("</variables>"));
  }

  /** The active window as it looks now. */
  capture({ activeTabIndex, targetId }: EditorWindow): EditorSnapshot | null {
    const snapshot = captureEditorSnapshot(getActiveRoot());
    if (snapshot && activeTabIndex === BLOCKS_TAB_INDEX) snapshot.scripts = this.#scriptsOf(targetId);
    return snapshot;
  }

  checkSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#check(), REST);
  }

  #check(): void {
    const { editorTab } = this.#gui;
    // What lies around the scripts comes from the code area, if the window has no picture yet.
    const hasModel = editorTab.activeTabIndex === BLOCKS_TAB_INDEX;
    const waiting = this.#getWaiting().filter(
      ({ activeTabIndex, snapshot }) => activeTabIndex === BLOCKS_TAB_INDEX && (hasModel || snapshot?.scripts),
    );
    if (waiting.length === 0) return;
    const kit = blockEditorLoader.isLoaded() ? blockEditorLoader.get() : null;
    const workspace = kit?.getCodeWorkspace();
    if (!kit || !workspace || workspace.isDragging()) {
      this.checkSoon();
      return;
    }
    for (const window of waiting) {
      const scripts = this.#scriptsOf(window.targetId);
      if (scripts === undefined || scripts === window.snapshot?.scripts) continue;
      this.#draw(window, scripts, kit, workspace);
      // One at a time, since each takes a moment.
      this.checkSoon();
      return;
    }
  }

  #draw({ id, snapshot, targetId }: EditorWindow, scripts: string, kit: Kit, workspace: WorkspaceSvg): void {
    const { vm, workspaceMetrics } = this.#gui;
    const target = vm.runtime.getTargetById(targetId)!;
    const picture = snapshot?.scripts ? snapshot : captureEditorSnapshot(getActiveRoot());
    const drawing = picture?.element.querySelector(".injectionDiv > .blocklySvg");
    if (!picture || !drawing) return;
    const { scrollX, scrollY, scale } = workspace;
    const stored = workspaceMetrics.targets[targetId];
    const view = stored ?? { scrollX, scrollY, scale };
    const shown = drawScripts(kit, vm.workspaceXml(target), view, workspace.getCachedParentSvgSize());
    for (const [canvas, content] of [
      [drawing.querySelector(".blocklyBlockCanvas"), shown.scripts],
      [drawing.querySelector(".blocklyBubbleCanvas"), shown.comments],
    ] as const) {
      for (const each of content.flatMap((element) => [element, ...element.querySelectorAll("[id]")])) {
        each.removeAttribute("id");
      }
      canvas?.replaceChildren(...content);
      if (!stored || snapshot?.scripts) continue;
      const x = workspace.RTL ? workspace.getMetrics().viewWidth - stored.scrollX : stored.scrollX;
      canvas?.setAttribute("transform", `translate(${x}, ${stored.scrollY}) scale(${stored.scale})`);
    }
    picture.scripts = scripts;
    if (picture === snapshot) return;
    const costume = target.getCurrentCostume();
    const watermark = picture.element.querySelector<HTMLImageElement>(`.${watermarkStyles.spriteImage}`);
    if (costume?.asset && watermark) watermark.src = getCostumeUrl(costume.asset);
    this.#onDrawn(id, picture);
  }
}
