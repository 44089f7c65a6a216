import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { paintHooks } from "#paint-editor/hooks.ts";
import type { AddonBlock } from "#runtime/model/host.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { type MethodName, type Step, wrapMethod } from "../../lib/wrapped-methods.ts";
import type { AddonSelf } from "../api.ts";
import { builtinAddonManifests } from "../catalogue.ts";
import { createBlockContextMenu } from "./block-menus.ts";
import { addBlock } from "./blocks.ts";
import { zorbelClass } from "./class-names.ts";
import { copyImage } from "./copy-image.ts";
import { type AddonQuestion, addonConfirm, addonPrompt, ask, createAddonModal } from "./dialogs.ts";
import { createEditorContextMenu, type DynamicItems, type EditorMenuOptions, type MenuAction } from "./editor-menus.ts";
import { SeenElements, type WaitOptions, waitForElement } from "./element-waits.ts";
import { recolorable } from "./recolorable.ts";
import { appendToSharedSpace, type SharedSpacePlace } from "./shared-spaces.ts";
import { type AppStateBridge, stateBridge } from "./state-bridge.ts";

type Rest<Call> = Call extends (tab: AddonTab, ...rest: infer Values) => unknown ? Values : never;

const COSTUMES = 1;

/** Gives an element the class by which it is hidden while its add-on is switched off. */
export const hidingClass = (addonId: string): string => `addons-display-none-${addonId}`;

/** An add-on's way to the editor. */
export class AddonTab extends EventTarget {
  /** What `waitForElement` has given and passes over from now on. */
  readonly _seenElements = new SeenElements();

  constructor(
    readonly _id: string,
    private readonly self: AddonSelf,
    readonly _menuOrder = 0,
  ) {
    super();
  }

  get isDisabled(): boolean {
    return this.self.disabled;
  }

  /** Calls the listener whenever the add-on was switched off or on while it runs. */
  onSwitch(listener: () => void): void {
    for (const type of ["disabled", "reenabled"]) this.self.addEventListener(type, listener);
  }

  /**
   * Calls `start` now and each time that the add-on is on again. When it is switched off, the signal ends the listeners that
   * were added with it, and a function that `start` returned is called.
   */
  whileEnabled(start: (signal: AbortSignal) => unknown): void {
    let stop: (() => void) | null = null;
    const follow = () => {
      stop?.();
      stop = null;
      if (this.isDisabled) return;
      const controller = new AbortController();
      const end = start(controller.signal);
      stop = () => {
        controller.abort();
        if (typeof end === "function") end();
      };
    };
    this.onSwitch(follow);
    follow();
  }

  /**
   * Puts a step around a method of the editor's objects or classes, for as long as the add-on is on. Add-ons start in any
   * order; whoever stands later in their list comes first.
   */
  wrap<Owner extends object, Name extends MethodName<Owner>>(owner: Owner, name: Name, step: Step<Owner, Name>): void {
    const place = Object.keys(builtinAddonManifests).indexOf(this._id);
    this.whileEnabled(() => wrapMethod(owner, name, step, place));
  }

  readonly traps = {
    get vm(): VirtualMachine {
      return stateBridge.state.zorbelGui.vm;
    },
    /** Resolves when the block editor is there. */
    getBlockly: (): Promise<Kit> =>
      AddonHooks.blockly
        ? Promise.resolve(AddonHooks.blockly)
        : new Promise((resolve) => AddonHooks.blocklyCallbacks.push(() => resolve(AddonHooks.blockly!))),
    getWorkspace: (): CodeWorkspace | null => AddonHooks.blocklyWorkspace,
    /** The vector library's scope, once the paint editor is shown. */
    getPaper: async (): Promise<NonNullable<ReturnType<typeof paintHooks.scope>>> => {
      await this.waitForElement('[class*="paint-editor_mode-selector"]', {
        reduxCondition: ({ zorbelGui: { editorTab, mode } }) =>
          editorTab.activeTabIndex === COSTUMES && !mode.isPlayerOnly,
      });
      const scope = paintHooks.scope();
      if (!scope) throw new Error("cannot find paper :(");
      return scope;
    },
    /** The property under which the interface's framework keeps its record of an element. */
    getInternalKey: (element: Element): string | undefined =>
      Object.keys(element).find((name) => name.startsWith("__reactFiber$")),
  };

  get redux(): AppStateBridge {
    return stateBridge;
  }

  waitForElement(selector: string, options: WaitOptions = {}): Promise<HTMLElement> {
    return waitForElement(selector, options, this._seenElements) as Promise<HTMLElement>;
  }

  resetSeenElements(): void {
    this._seenElements.clear();
  }

  pruneSeenElements({ disconnectedOnly = true } = {}): void {
    if (disconnectedOnly) this._seenElements.prune();
    else this._seenElements.clear();
  }

  appendToSharedSpace(place: SharedSpacePlace): boolean {
    return appendToSharedSpace(place, this.zorbelMessage);
  }

  addBlock(...values: Rest<typeof addBlock>): void {
    addBlock(this, ...values);
  }

  getCustomBlock(procedureCode: string): AddonBlock | undefined {
    return this.traps.vm.getAddonBlock(procedureCode);
  }

  createBlockContextMenu(...values: Rest<typeof createBlockContextMenu>): void {
    createBlockContextMenu(this, ...values);
  }

  /** With options the callback is the act of one entry; without them it gives the entries whenever a menu opens. */
  createEditorContextMenu(callback: MenuAction, options: EditorMenuOptions): void;
  createEditorContextMenu(callback: DynamicItems): void;
  createEditorContextMenu(callback: MenuAction | DynamicItems, options?: EditorMenuOptions): void {
    createEditorContextMenu(this, callback, options);
  }

  copyImage(address: string): Promise<void> {
    return copyImage(address);
  }

  /** A text of the editor in its present language. */
  readonly zorbelMessage = (id: string): string | undefined => stateBridge.state.locales.messages[id];

  zorbelClass(...values: Parameters<typeof zorbelClass>): string {
    return zorbelClass(...values);
  }

  zorbelClassReady(): Promise<void> {
    return Promise.resolve();
  }

  get editorMode(): "embed" | "fullscreen" | "projectpage" | "editor" {
    const { isEmbedded, isFullScreen, isPlayerOnly } = stateBridge.state.zorbelGui.mode;
    if (isEmbedded) return "embed";
    if (isFullScreen) return "fullscreen";
    return isPlayerOnly ? "projectpage" : "editor";
  }

  get direction(): "rtl" | "ltr" {
    return stateBridge.state.locales.isRtl ? "rtl" : "ltr";
  }

  displayNoneWhileDisabled(element: HTMLElement, { display }: { display?: string } = {}): void {
    element.classList.add(hidingClass(this._id));
    if (display) element.style.display = display;
  }

  createModal(title: string, { isOpen = false } = {}): ReturnType<typeof createAddonModal> {
    return createAddonModal(this, title, { isOpen });
  }

  confirm(...values: Rest<typeof addonConfirm>): Promise<boolean> {
    return addonConfirm(this, ...values);
  }

  prompt(...values: Rest<typeof addonPrompt>): Promise<string | null> {
    return addonPrompt(this, ...values);
  }

  /** Asks with elements of the add-on's own, and resolves with what `read` finds there, or null when the user gives up. */
  ask<Answer>(question: AddonQuestion, read: () => Answer): Promise<Answer | null> {
    return ask<Answer | null>(this, question, read, null);
  }

  /** An image whose purple follows the theme. */
  recolorable(): HTMLImageElement {
    return recolorable();
  }
}
