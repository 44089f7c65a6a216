import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { ExtensionRecord } from "#runtime/extensions/records.ts";
import { isDialogOpen } from "#runtime/util/element.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { BLOCKS_DEFAULT_SCALE } from "../../lib/layout-constants.ts";
import { extensionLibraryContent } from "../../lib/libraries/extensions/index.ts";
import { guiLog } from "../../lib/log.ts";
import type { Theme } from "../../lib/themes/theme.ts";
import type { AppStore } from "../../reducers/store.ts";
import { isTimeTravel2020 } from "../../reducers/time-travel.ts";
import { updateToolboxXML } from "../../reducers/toolbox.ts";
import { installBlockDrags } from "./block-drags.ts";
import { installCopyJsCodeMenu } from "./copy-js-code.ts";
import { defineExtensionBlocks } from "./extension-blocks.ts";
import { installExtensionMenu } from "./extension-menu.ts";
import { keepTyping } from "./keep-typing.ts";
import { handleConnectionModalStart, installKitHooks, registerPaletteButtons } from "./kit-hooks.ts";
import { NextFrame } from "./next-frame.ts";
import { PaletteValues } from "./palette-values.ts";
import { PaletteWidth } from "./palette-width.ts";
import { ShownScripts } from "./shown-scripts.ts";
import { getToolboxXML, ToolboxUpdates } from "./toolbox-updates.ts";
import type { CodeAreaContext } from "./workspace.ts";

interface Settings {
  /** Where the workspace goes. */
  element: HTMLElement;
  /** Folder of the kit's pictures. */
  media: string;
  /** Texts of the kit that the editor gives it. */
  texts: Record<string, string>;
  theme: Theme;
}

const MY_BLOCKS = "myBlocks";

/** What was set up for a runtime, however often its code area is made anew. */
interface Known {
  hasProcedureReturns: boolean;
}
const knownRuntimes = new WeakMap<VirtualMachine, Known>();

/** Makes the kit known to add-ons and extensions. */
function publish(kit: Kit): void {
  Object.assign(globalThis, { ZorbelBlocks: kit, Blockly: kit });
  AddonHooks.blockly = kit;
  for (const callback of AddonHooks.blocklyCallbacks.splice(0)) callback();
}

/** The block workspace of the code tab, tied to the running project. */
export class CodeArea {
  readonly #toolbox: ToolboxUpdates;
  readonly width: PaletteWidth;
  readonly #context: CodeAreaContext;
  readonly #scripts: ShownScripts;
  readonly #values: PaletteValues;
  #theme: Theme;
  readonly #known: Known;
  readonly #observer: ResizeObserver;
  readonly #cleanUp: (() => void)[] = [];
  /** Ids of the scripts and blocks that glow, for those that come on screen while they do. */
  readonly #glowing: Record<"glowStack" | "glowBlock", Set<string>>;
  #isVisible = false;
  /** What the next frame builds anew. */
  #outdated = { blocks: false, toolbox: false };
  readonly #redrawing = new NextFrame(() => this.#redraw());
  /** Where blocks of extensions are shown that look different by now. */
  #relabelled = { blocks: false, toolbox: false };
  readonly #following = new NextFrame(() => this.#followExtensions());
  /** The tab that was clicked lets go of the focus only once the scripts are there. */
  readonly #selecting = new NextFrame(() => this.#context.kit.selectAgain(this.#context.workspace));

  constructor(store: AppStore, vm: VirtualMachine, { element, media, texts, theme }: Settings) {
    const state = store.getState();
    const { isRtl, locale, messages } = state.locales;
    const isFirst = !knownRuntimes.has(vm);
    if (isFirst) knownRuntimes.set(vm, { hasProcedureReturns: false });
    this.#known = knownRuntimes.get(vm)!;
    this.#theme = theme;
    this.#glowing = { glowStack: new Set(vm.runtime.glowingScripts), glowBlock: new Set() };

    const kit = blockEditorLoader.prepare(vm, isTimeTravel2020(state));
    // Whoever waits for it may change what the workspace is made of.
    publish(kit);
    installKitHooks(kit, store);
    kit.ZorbelMsgs.setLocale(locale);
    Object.assign(kit.Msg, texts);
    for (const extension of vm.runtime._blockInfo) defineExtensionBlocks(kit, extension, theme);
    const toolboxXML = getToolboxXML({ store, vm });
    if (toolboxXML) store.dispatch(updateToolboxXML(toolboxXML));
    const toolbox = store.getState().zorbelGui.toolbox.toolboxXML;
    const colours = theme.getBlockColors();
    const workspace = kit.inject(element, {
      media,
      rtl: isRtl,
      toolbox,
      colours,
      grid: { spacing: 40, length: 2, colour: colours.gridColor },
      zoom: { controls: true, wheel: true, startScale: BLOCKS_DEFAULT_SCALE },
      comments: true,
    }) as CodeWorkspace;
    workspace.setVisible(false);
    if (!vm.runtime.zorbelBlocks) vm.runtime.attachBlocks(kit);
    AddonHooks.blocklyWorkspace = workspace;
    vm.runtime.emit("ZORBEL_BLOCKS_READY", kit);

    const context = { kit, store, vm, workspace };
    this.#context = context;
    this.#scripts = new ShownScripts(context, () => this.width.followRoom());
    this.#values = new PaletteValues(context);
    this.#toolbox = new ToolboxUpdates(context, toolbox, () => this.#values.writePosition());
    this.width = new PaletteWidth(context, element);
    const unlessSizing = (act: () => void) => () => {
      const isSizing = document.querySelector("[data-sizing]") !== null;
      this.#freeze(isSizing);
      if (!isSizing) act();
    };
    this.#observer = new ResizeObserver(unlessSizing(() => this.width.followRoom()));
    this.#observer.observe(element);
    // It may stand elsewhere as well.
    const fitAgain = unlessSizing(() => this.width.applyFlyoutWidth());
    window.addEventListener("resize", fitAgain);
    this.#cleanUp.push(() => window.removeEventListener("resize", fitAgain));
    this.#showBeforeInput(element);
    registerPaletteButtons(context);
    installBlockDrags(workspace, element);
    installCopyJsCodeMenu(kit, vm);
    installExtensionMenu(context);
    if (this.#known.hasProcedureReturns) workspace.enableProcedureReturns();
    // The toolbox is kept up to date from here.
    const { setToolboxRefreshEnabled } = workspace;
    workspace.setToolboxRefreshEnabled = () => setToolboxRefreshEnabled.call(workspace, false);

    const palette = workspace.getFlyout().getWorkspace();
    (palette as CodeWorkspace).setOffscreenTopBlockCullingEnabled(true);
    workspace.addChangeListener(vm.blockListener as never);
    workspace.addChangeListener(({ isUiEvent }) => {
      if (!this.#isVisible && !isUiEvent) this.#scripts.restSoon();
    });
    palette.addChangeListener(vm.flyoutBlockListener as never);
    palette.addChangeListener(vm.monitorBlockListener as never);
    this.#attachVM();
    this.#provideOperations();
    if (isFirst) vm.setCompilerOptions({ warpTimer: true });
    codeHooks.workspaceChanged.send(workspace);
    vm.setLocale(locale, messages).catch((error) => guiLog.error("Extensions keep their language:", error));
  }

  /** Quick hands would otherwise edit the scripts that are just leaving, of which the project would hear nothing. */
  #showBeforeInput(element: HTMLElement): void {
    const show = (event: Event) => {
      const pressed = event.target as Node;
      const isMeant = event.type === "keydown" || element.contains(pressed);
      if (!isMeant || !this.#isVisible || !this.#scripts.isLeft) return;
      this.#scripts.flushWorkspaceUpdate();
      // What was pressed is gone.
      if (!pressed.isConnected) event.stopImmediatePropagation();
    };
    for (const type of ["pointerdown", "keydown"]) {
      window.addEventListener(type, show, true);
      this.#cleanUp.push(() => window.removeEventListener(type, show, true));
    }
  }

  /**
   * While the user sizes the window around it, the drawing keeps its size as a picture of its own, which the browser
   * need not draw again. It reaches beyond its edges, so nothing is missing when the window grows.
   */
  #freeze(isFrozen: boolean): void {
    const { workspace } = this.#context;
    const { width, height } = workspace.getCachedParentSvgSize();
    const { style } = workspace.getInjectionDiv() as HTMLElement;
    style.width = isFrozen ? `${width}px` : "";
    style.height = isFrozen ? `${height}px` : "";
    style.willChange = isFrozen ? "transform" : "";
  }

  #attachVM(): void {
    const { kit, vm, workspace } = this.#context;
    const palette = workspace.getFlyout().getWorkspace() as CodeWorkspace;
    const stopListening = vm.listen({
      SCRIPT_GLOW_ON: ({ id }) => this.#glow("glowStack", id, true),
      SCRIPT_GLOW_OFF: ({ id }) => this.#glow("glowStack", id, false),
      BLOCK_GLOW_ON: ({ id }) => this.#glow("glowBlock", id, true),
      BLOCK_GLOW_OFF: ({ id }) => this.#glow("glowBlock", id, false),
      VISUAL_REPORT: ({ id, value = "" }) => {
        // It may come late, and would stand in the corner of another tab.
        if (!this.#isVisible) return;
        const places = this.#scripts.isLargeWorkspace ? [palette] : [workspace, palette];
        places.find((place) => place.getBlockById(id))?.reportValue(id, value);
      },
      workspaceUpdate: (update) => {
        this.#scripts.onWorkspaceUpdate(update);
        if (this.#isVisible) this.#scripts.showSoon();
        this.#toolbox.requestToolboxStateSync();
      },
      // What is taken back later would be taken from the target that comes.
      EDITING_ENDS: () => {
        this.#scripts.finishEdits();
        if (!this.#isVisible) return;
        // Scripts that were dropped too close to others are pushed apart when they are drawn.
        kit.renderNow(workspace);
        kit.Events.flush();
      },
      NAME_CHANGED: (target, change) => {
        this.#scripts.followName(target, change);
        // Its menus name costumes, backdrops and sounds.
        this.#toolbox.requestToolboxStateSync();
      },
      SCRIPT_SHARED: (target, xml) => this.#scripts.showSharedScript(target, xml),
      WORKSPACE_SHOWN: () => this.#glowAgain(),
      PROJECT_LOADED: () => kit.Clipboard.forgetIds(),
      targetsUpdate: () => this.#values.onTargetsUpdate(),
      MONITORS_UPDATE: () => this.#values.handleMonitorsUpdate(),
      EXTENSION_ADDED: (extension) => this.#handleExtensionAdded(extension),
      BLOCKSINFO_UPDATE: (extension) => this.#handleExtensionAdded(extension),
      TOOLBOX_EXTENSIONS_NEED_UPDATE: () => this.#toolbox.requestToolboxStateSync(),
      PERIPHERAL_CONNECTED: () => kit.refreshStatusButtons(workspace),
      PERIPHERAL_DISCONNECTED: () => kit.refreshStatusButtons(workspace),
    });
    this.#cleanUp.push(stopListening);
  }

  #provideOperations(): void {
    const { vm, workspace } = this.#context;
    const withdraw = codeHooks.provide({
      showTarget: async (targetId) => {
        this.#showTarget(targetId);
        // The window of that sprite may have another size. It comes right after this.
        await null;
        this.width.followRoom();
        return workspace;
      },
      editTarget: (targetId, edit) => {
        const former = vm.editingTarget;
        const isInUse = this.#isTargetInUse();
        const goOnTyping = this.#keepTyping();
        this.#showTarget(targetId);
        try {
          edit(workspace);
        } finally {
          if (isInUse && former && former.id !== targetId) {
            this.#scripts.rest();
            vm.setEditingTarget(former.id);
            if (this.#isVisible) this.#scripts.flushWorkspaceUpdate();
          }
          goOnTyping();
        }
      },
      isTargetInUse: () => this.#isTargetInUse(),
      showEditsOfOthers: (targetId, events) => this.#scripts.showEditsOfOthers(targetId, events),
      heldBlock: () => this.#context.kit.heldBlock(workspace),
      refresh: ({ blocks = false, toolbox = false }) => {
        this.#outdated.blocks ||= blocks;
        this.#outdated.toolbox ||= toolbox;
        this.#redrawing.request();
      },
    });
    Object.assign(globalThis, {
      __pqEnableProcedureReturns: () => this.handleEnableProcedureReturns(),
    });
    this.#cleanUp.push(withdraw, () => {
      delete (globalThis as { __pqEnableProcedureReturns?: unknown }).__pqEnableProcedureReturns;
    });
  }

  /** Gives what opens the text again that the user is typing: without it, his next keys would mean the whole block. */
  #keepTyping(): () => void {
    const { kit, workspace } = this.#context;
    const { edited } = kit.FieldTextInput;
    const owner = edited?.getSourceBlock();
    return keepTyping(() => {
      if (owner?.workspace === workspace) workspace.getBlockById(owner.id)?.getField(edited!.name!)?.showEditor();
      // In a dialog, or in the palette.
      else if (owner && !owner.isDisposed()) edited!.showEditor();
    });
  }

  /** The user types, answers a question, holds a block, or looks at something else. */
  #isTargetInUse(): boolean {
    const { workspace } = this.#context;
    // What floats over the editor, as the agent does, is about no target.
    const editor = workspace.getInjectionDiv().closest("body > *");
    const field = document.activeElement?.closest("input, textarea");
    const isTyping = field && (editor?.contains(field) || field.closest(".blocklyWidgetDiv"));
    const isAsked = isDialogOpen();
    return !this.#isVisible || Boolean(isTyping || isAsked) || workspace.isDragging();
  }

  /** The project hears nothing of it, and what can be undone stays. Parts that are hidden follow when they are shown. */
  #redraw(): void {
    const { workspace } = this.#context;
    // What the user holds would go with the old drawing.
    if (workspace.isDragging()) {
      this.#redrawing.request();
      return;
    }
    const { blocks, toolbox } = this.#outdated;
    this.#outdated = { blocks: false, toolbox: false };
    const goOnTyping = this.#keepTyping();
    codeHooks.redraw.run(undefined, () => {
      if (blocks) this.#scripts.rebuild();
      if (blocks && this.#isVisible) this.#scripts.flushWorkspaceUpdate();
      if (toolbox) this.#toolbox.redraw();
    });
    goOnTyping();
    codeHooks.lookChanged.send();
  }

  /** Shows everything in the colours of another theme. */
  setTheme(theme: Theme, media: string): void {
    if (theme === this.#theme) return;
    this.#theme = theme;
    const { kit, vm, workspace } = this.#context;
    kit.changeLook(workspace, theme.getBlockColors(), media);
    for (const extension of vm.runtime._blockInfo) defineExtensionBlocks(kit, extension, theme);
    this.#outdated = { blocks: true, toolbox: true };
    this.#redrawing.run();
  }

  #showTarget(targetId: string): void {
    const { vm } = this.#context;
    if (!vm.runtime.getTargetById(targetId)) throw new Error("This sprite does not exist.");
    this.#scripts.finishEdits();
    if (vm.editingTarget?.id !== targetId) vm.setEditingTarget(targetId);
    else if (!this.#isVisible) vm.refreshWorkspace();
    this.#scripts.flushWorkspaceUpdate();
  }

  #glow(kind: "glowStack" | "glowBlock", id: string, isGlowing: boolean): void {
    if (isGlowing) this.#glowing[kind].add(id);
    else this.#glowing[kind].delete(id);
    // What lit up before the workspace became large still has to go out.
    if (!isGlowing || !this.#scripts.isLargeWorkspace) this.#context.workspace[kind](id, isGlowing);
  }

  #glowAgain(): void {
    if (this.#scripts.isLargeWorkspace) return;
    for (const kind of ["glowStack", "glowBlock"] as const) {
      for (const id of this.#glowing[kind]) this.#context.workspace[kind](id, true);
    }
  }

  /** Blocks on screen whose look is new are drawn anew. */
  #handleExtensionAdded(extension: ExtensionRecord): void {
    const { kit, workspace } = this.#context;
    const changed = defineExtensionBlocks(kit, extension, this.#theme);
    const shows = (shown: CodeWorkspace) => shown.getAllBlocks(false).some(({ type }) => changed.has(type));
    const isInPalette = shows(workspace.getFlyout().getWorkspace() as CodeWorkspace);
    // Extensions may tell of their new blocks themselves.
    if (!isInPalette) this.#toolbox.requestToolboxStateSync();
    this.#relabelled.blocks ||= shows(workspace);
    this.#relabelled.toolbox ||= isInPalette;
    this.#following.request();
  }

  /** Some extensions change their labels all the time: what the user holds or is typing comes first. */
  #followExtensions(): void {
    const { vm, workspace } = this.#context;
    const inUse = ".blocklyWidgetDiv, .blocklyDropDownDiv, .zorbelCommentTextarea";
    // A press may become a drag.
    if (workspace.currentGesture_ || document.activeElement?.closest(inUse)) {
      this.#following.request();
      return;
    }
    const { blocks, toolbox } = this.#relabelled;
    this.#relabelled = { blocks: false, toolbox: false };
    if (blocks) vm.emitWorkspaceUpdate();
    // A frame later he may have begun something.
    if (blocks && this.#isVisible) this.#scripts.flushWorkspaceUpdate();
    if (toolbox) this.#toolbox.redrawBlocks();
  }

  /** Hidden, it only remembers what it is to show. */
  setVisible(isVisible: boolean): void {
    if (isVisible === this.#isVisible) return;
    const { vm, workspace } = this.#context;
    if (!isVisible) this.#scripts.rest();
    this.#isVisible = isVisible;
    workspace.setVisible(isVisible);
    this.#selecting.cancel();
    if (!isVisible) return;
    this.width.applyFlyoutWidth();
    vm.refreshWorkspace();
    this.#scripts.flushWorkspaceUpdate();
    this.#toolbox.flushToolboxStateSync();
    this.#values.writePosition();
    this.#selecting.request();
  }

  /** The return block appears in the palette, which shows where. */
  handleEnableProcedureReturns(): void {
    this.#known.hasProcedureReturns = true;
    this.#context.workspace.enableProcedureReturns();
    this.showMyBlocks();
  }

  /** Shows the blocks of a category. For a device that is to be connected, its dialog opens first. */
  handleCategorySelected(id: string): void {
    const item = extensionLibraryContent.find(({ extensionId }) => extensionId === id);
    if (item?.launchPeripheralConnectionFlow) handleConnectionModalStart(this.#context.store, id);
    this.#toolbox.select(id);
  }

  /** What is new among them is there. */
  showMyBlocks(): void {
    const { workspace } = this.#context;
    workspace.refreshToolboxSelection_();
    workspace.getToolbox().setSelectedCategoryById(MY_BLOCKS);
  }

  closePopups(): void {
    this.#context.kit.hideChaff();
  }

  dispose(): void {
    const { vm, workspace } = this.#context;
    // As the user has left it: add-ons take back now how they have laid it out.
    this.#scripts.views.dispose();
    codeHooks.workspaceChanged.send(null);
    for (const clean of this.#cleanUp) clean();
    this.#observer.disconnect();
    this.#redrawing.cancel();
    this.#following.cancel();
    this.#selecting.cancel();
    this.#scripts.dispose();
    this.#toolbox.dispose();
    this.#values.dispose();
    this.width.dispose();
    workspace.dispose();
    vm.clearFlyoutBlocks();
    AddonHooks.blocklyWorkspace = null;
  }
}
