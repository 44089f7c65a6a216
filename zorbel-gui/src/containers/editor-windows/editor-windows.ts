import type { Target } from "#runtime/model/target.ts";
import type { Size } from "#widgets/geometry.ts";
import { getActiveRoot } from "../../lib/active-root.ts";
import { noteOtherChange } from "../../lib/undo/last-change.ts";
import { activateTab, BLOCKS_TAB_INDEX, SOUNDS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { getIsAnyCreatingNewState, getIsShowingProject } from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";
import { AfterNextFrame } from "../code/next-frame.ts";
import { DeskPlaces, type Surroundings } from "./desk-places.ts";
import type { EditorSnapshot } from "./editor-snapshot.ts";
import {
  type Arrangement,
  EDITOR,
  type FixedWindow,
  isSamePlace,
  type Place,
  type Places,
  SPRITES,
  STAGE,
} from "./places.ts";
import type { ProjectWindows } from "./stored-windows.ts";
import { WindowMemory } from "./window-memory.ts";
import { WindowPictures } from "./window-pictures.ts";
import { WindowStateManager } from "./window-states.ts";

/** A window with the scripts, costumes and sounds of one target. */
export interface EditorWindow {
  id: string;
  /** Empty until there is a project. */
  targetId: string;
  /** It keeps its target: choosing another one opens another window. */
  locked: boolean;
  activeTabIndex: number;
  isFullScreen: boolean;
  /** Grows with each activation, so it tells as well which window was used last. */
  zIndex: number;
  /** How it looked when it was left; nothing for one that was not active yet. */
  snapshot: EditorSnapshot | null;
}

export interface Desk {
  windows: readonly EditorWindow[];
  /** The one editor window in which the user works. */
  activeId: string | null;
  /** The one that the user has just pressed. It lies in front already, and is about to become the active one. */
  pressedId: string | null;
  minimized: readonly FixedWindow[];
  /** Which of stage and sprites lies above the other. */
  front: FixedWindow;
  isSpritesFullPage: boolean;
  /** The stage is as large as its window allows. */
  isAutoFit: boolean;
  /** Where the windows stand now. */
  places: Places;
}

/**
 * The windows of the editor: which there are, where they stand, and which is active. The active window, the target that
 * the runtime edits and the chosen tab follow each other.
 */
export class EditorWindows {
  readonly #store: AppStore;
  readonly #listeners = new Set<() => void>();
  /**
   * The editor area reads pointers by where it stands, and looks for that again when the page is resized. Not before the
   * frame is drawn: other scripts may just be on their way, and measuring the old ones would hold them up.
   */
  readonly #moved = new AfterNextFrame(() => window.dispatchEvent(new Event("resize")));
  readonly #pictures: WindowPictures;
  /** Makes the picture of the active window once another one has come forward, in the time before the pointer is up. */
  readonly #preparation = new AfterNextFrame(() => {
    const active = this.#find(this.#desk.activeId);
    if (active) this.#pictures.prepare(active);
  });
  /** Nothing before the first look at the desktop. */
  #places: DeskPlaces | null = null;
  #count = 0;
  #order = 120;
  #desk: Desk;
  /** Another object stands for the stage once another project is open. */
  #stage: Target | undefined;
  readonly #memory = new WindowMemory();
  #edited: string | null = null;
  /** The editor was in windows when the store changed last. */
  #isShown = false;
  #look = "";
  /** The runtime and the store are being told what the active window shows. */
  #isTelling = false;

  constructor(store: AppStore) {
    this.#store = store;
    const first = this.#create({ activeTabIndex: store.getState().zorbelGui.editorTab.activeTabIndex });
    this.#desk = {
      windows: [first],
      activeId: first.id,
      pressedId: null,
      minimized: ([STAGE, SPRITES] as const).filter(
        (id) => WindowStateManager.getValidWindowState(id).isMinimized === true,
      ),
      // Both headers can be seen where there is too little room for two windows over each other.
      front: SPRITES,
      isSpritesFullPage: WindowStateManager.getValidWindowState(SPRITES).isFullScreen === true,
      isAutoFit: WindowStateManager.getValidWindowState(STAGE).autoFit === true,
      places: {},
    };
    this.#pictures = new WindowPictures(store, this.getDesk, (id, snapshot) => this.#update(id, { snapshot }));
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  readonly getDesk = (): Desk => this.#desk;
  readonly hasActive = (): boolean => this.#desk.activeId !== null;

  get #gui() {
    return this.#store.getState().zorbelGui;
  }

  #find(id: string | null): EditorWindow | undefined {
    return this.#desk.windows.find((window) => window.id === id);
  }

  #create(given: Partial<EditorWindow>): EditorWindow {
    return {
      id: `editor-${++this.#count}`,
      targetId: "",
      locked: false,
      activeTabIndex: 0,
      isFullScreen: false,
      zIndex: ++this.#order,
      snapshot: null,
      ...given,
    };
  }

  #change(changes: Partial<Desk>): void {
    const desk = { ...this.#desk, ...("activeId" in changes && { pressedId: null }), ...changes };
    if (this.#places) this.#places.isStageFitted = desk.isAutoFit;
    const filling = desk.windows.flatMap(({ id, isFullScreen }) => (isFullScreen ? [id] : []));
    if (desk.isSpritesFullPage) filling.push(SPRITES);
    const ids = desk.windows.map(({ id }) => id);
    this.#places?.keepOnly(ids);
    const places = this.#places?.shown(ids, filling) ?? {};
    const former = this.#desk.places[this.#desk.activeId ?? ""];
    const place = places[desk.activeId ?? ""];
    this.#desk = { ...desk, places };
    for (const listener of this.#listeners) listener();
    if (!isSamePlace(former, place)) this.#moved.request();
    this.#pictures.followSizes();
    if (this.#places?.arrangement) this.#save(this.#places.arrangement);
  }

  #update(id: string, changes: Partial<EditorWindow>): void {
    this.#change({
      windows: this.#desk.windows.map((window) => (window.id === id ? { ...window, ...changes } : window)),
    });
  }

  // ---- places ----

  /** The desktop has another size, the stage was given another one, or the language runs the other way. */
  setSurroundings(surroundings: Surroundings): void {
    const isFirst = !this.#places;
    if (this.#places) this.#places.setSurroundings(surroundings);
    else this.#places = new DeskPlaces(surroundings);
    this.#change({});
    if (!isFirst) return;
    WindowStateManager.renewWindowStates();
    this.#store.subscribe(this.#follow);
    this.#follow();
  }

  get desktop() {
    return this.#places!.desktop;
  }

  /** Where the next window opens when there is none. */
  get editorPlace(): Place {
    return this.#places!.get(EDITOR);
  }

  /** The size that the window has while it does not fill the desktop. */
  getOwnSize(id: string): Size {
    const { height, width } = this.#places!.get(id);
    return { height, width };
  }

  /** The user has moved or sized a window. */
  setPlace(id: string, place: Place): void {
    noteOtherChange(this.#store);
    this.#places!.set({ [id]: place });
    // Other projects begin with one window.
    if (this.#desk.windows.length === 1 && this.#find(id)) this.#places!.set({ [EDITOR]: place });
    if (id === SPRITES) this.#setSpritesFullPage(false);
    else this.#update(id, { isFullScreen: false });
  }

  toggleFullScreen(id: string): void {
    noteOtherChange(this.#store);
    // It is as much a choice of the user's as a place.
    this.#places!.set({});
    if (id === SPRITES) {
      this.#setSpritesFullPage(!this.#desk.isSpritesFullPage);
    } else {
      this.activate(id);
      this.#update(id, { isFullScreen: !this.#find(id)?.isFullScreen });
    }
  }

  #setSpritesFullPage(isFullScreen: boolean): void {
    this.#change({ isSpritesFullPage: isFullScreen, front: SPRITES });
    WindowStateManager.saveWindowState(SPRITES, { isFullScreen });
  }

  toggleAutoFit = (): void => {
    const isAutoFit = !this.#desk.isAutoFit;
    this.#places!.set({});
    this.#change({ isAutoFit });
    WindowStateManager.saveWindowState(STAGE, { autoFit: isAutoFit });
  };

  minimize(id: FixedWindow): void {
    this.#change({ minimized: [...this.#desk.minimized, id] });
    WindowStateManager.saveWindowState(id, { isMinimized: true });
  }

  restore(id: FixedWindow): void {
    this.#change({ minimized: this.#desk.minimized.filter((each) => each !== id), front: id });
    WindowStateManager.saveWindowState(id, { isMinimized: false });
  }

  raise(front: FixedWindow): void {
    if (front !== this.#desk.front) this.#change({ front });
  }

  /** Everything stands as it did at first. */
  reset(): void {
    WindowStateManager.clearAllWindowStates();
    this.#places?.reset();
    const active = this.#find(this.#desk.activeId);
    const windows = active ? [{ ...active, isFullScreen: false }] : [];
    this.#change({ windows, minimized: [], front: SPRITES, isSpritesFullPage: false, isAutoFit: false });
  }

  // ---- editor windows ----

  /** In another language or in other colours the pictures are no longer true. They stay until new ones are drawn. */
  setLook(look: string): void {
    if (this.#look && this.#look !== look) {
      const useless = [...this.#pictures.translate(), ...this.#pictures.findMiscoloured()];
      const windows = this.#desk.windows.map((each) => (useless.includes(each) ? { ...each, snapshot: null } : each));
      this.#change({ windows });
      this.#pictures.renew();
    }
    this.#look = look;
  }

  toggleLock(id: string): void {
    this.activate(id);
    this.#update(id, { locked: !this.#find(id)?.locked });
  }

  /**
   * Brings a window forward as the picture that it is, and makes it active when the pointer is up: to show other scripts
   * takes a moment, in which the press would seem to do nothing and a drag would stand still.
   */
  press(id: string): void {
    if (id === this.#desk.activeId) {
      this.activate(id);
      return;
    }
    this.#change({ windows: this.#inFront(id), pressedId: id });
    this.#preparation.request();
    const waiting = new AbortController();
    for (const type of ["pointerup", "pointercancel"]) {
      const handleRelease = () => {
        waiting.abort();
        this.#preparation.cancel();
        if (this.#desk.pressedId === id) this.activate(id);
      };
      window.addEventListener(type, handleRelease, { signal: waiting.signal });
    }
  }

  activate(id: string): void {
    if (!this.#find(id)) return;
    const isActive = id === this.#desk.activeId;
    if (isActive && this.#find(id)!.zIndex === this.#order) return;
    if (!isActive) this.#leaveActive();
    this.#change({ windows: this.#inFront(id), activeId: id });
    if (!isActive) this.#tell();
  }

  #inFront(id: string): EditorWindow[] {
    const zIndex = ++this.#order;
    return this.#desk.windows.map((window) => (window.id === id ? { ...window, zIndex } : window));
  }

  close(id: string): void {
    noteOtherChange(this.#store);
    if (id === this.#desk.activeId) this.#finishEdits();
    this.#keep(this.#desk.windows.filter((window) => window.id !== id));
    // A click on a sprite is the way back.
    const { minimized, windows } = this.#desk;
    if (windows.length === 0 && minimized.includes(SPRITES)) this.restore(SPRITES);
  }

  /** The active window stays active if it is among them; else the one that was used last takes its place. */
  #keep(windows: readonly EditorWindow[]): void {
    const { activeId } = this.#desk;
    const isActiveKept = windows.some(({ id }) => id === activeId);
    this.#change({ windows, activeId: isActiveKept ? activeId : (byUse(windows).at(-1)?.id ?? null) });
    if (!isActiveKept) this.#tell();
  }

  /** Shows a target that the user has chosen. Without a window it begins with the scripts. */
  openEditorForTarget = (targetId: string): void => this.#open(targetId, BLOCKS_TAB_INDEX);

  /** In the window that the target has, else in the active one, else in a new one. */
  #open(targetId: string, firstTabIndex: number): void {
    if (!this.#exists(targetId)) return;
    const { windows, activeId } = this.#desk;
    const shown = windows.find((window) => window.targetId === targetId);
    const active = this.#find(activeId);
    if (shown) this.activate(shown.id);
    else if (active && !active.locked) {
      this.#finishEdits();
      this.#update(active.id, { targetId, snapshot: null });
      this.activate(active.id);
    } else {
      this.#leaveActive();
      const created = this.#create({ targetId, activeTabIndex: active?.activeTabIndex ?? firstTabIndex });
      this.#places?.open(
        created.id,
        windows.map(({ id }) => id),
      );
      this.#change({ windows: [...this.#desk.windows, created], activeId: created.id });
    }
    this.#tell();
  }

  #exists(targetId: string): boolean {
    const { sprites, stage } = this.#gui.targets;
    return targetId !== "" && (targetId === stage.id || Object.hasOwn(sprites, targetId));
  }

  /** What is being typed still belongs to the target that is shown. */
  #finishEdits(): void {
    const { activeElement } = document;
    if (activeElement && getActiveRoot()?.contains(activeElement)) (activeElement as HTMLElement).blur();
    this.#gui.vm.runtime.flushWorkspace();
  }

  #leaveActive(): void {
    const active = this.#find(this.#desk.activeId);
    if (!active) return;
    this.#finishEdits();
    const snapshot = this.#pictures.capture(active) ?? active.snapshot;
    const windows = this.#desk.windows.map((each) => (each === active ? { ...each, snapshot } : each));
    this.#desk = { ...this.#desk, windows };
  }

  // ---- runtime and store ----

  /** Runtime and store get to know what the active window shows. */
  #tell(): void {
    const active = this.#find(this.#desk.activeId);
    if (!active || this.#isTelling) return;
    const { editorTab, vm } = this.#gui;
    this.#isTelling = true;
    try {
      if (active.targetId && vm.editingTarget?.id !== active.targetId) vm.setEditingTarget(active.targetId);
      if (editorTab.activeTabIndex !== active.activeTabIndex) {
        this.#store.dispatch(activateTab(active.activeTabIndex));
        this.#pictures.checkSoon();
      }
    } finally {
      this.#isTelling = false;
    }
    this.#follow();
  }

  /** The active window gets to know what runtime and store show. */
  readonly #follow = (): void => {
    const { editorTab, pq, projectState, targets, vm } = this.#gui;
    const edited = targets.editingTarget;
    const isBack = pq.customUI && !this.#isShown;
    this.#isShown = pq.customUI;
    // While a dialog keeps the store from following the runtime there is nothing to learn from it.
    if (this.#isTelling || !pq.customUI || !edited || edited !== vm.editingTarget?.id) return;
    const stage = vm.runtime.getTargetForStage();
    if (stage !== this.#stage) {
      this.#stage = stage;
      this.#edited = edited;
      this.#memory.begin(getIsAnyCreatingNewState(projectState.loadingState));
      this.#openProject(edited);
      return;
    }
    const file = pq.fileHandle?.name ?? null;
    if (!this.#memory.isSettled && getIsShowingProject(projectState.loadingState)) {
      const stored = this.#memory.settle(file, { stageId: targets.stage.id!, sprites: this.#spriteNames() });
      if (stored) this.#openProject(edited, stored);
      return;
    }
    if (this.#memory.isSettled && this.#memory.hasMoved(file)) this.#change({});
    const isOther = edited !== this.#edited;
    this.#edited = edited;
    const active = this.#find(this.#desk.activeId);
    const { activeTabIndex } = editorTab;
    if (active && active.activeTabIndex !== activeTabIndex) {
      this.#update(active.id, { activeTabIndex });
      this.#pictures.checkSoon();
    }
    // Whoever has closed all windows is left alone until another target is edited, or the windows come back from columns.
    if (active ? active.targetId !== edited : isOther || isBack) this.#open(edited, activeTabIndex);
    const kept = this.#desk.windows.filter(({ targetId }) => this.#exists(targetId));
    if (kept.length < this.#desk.windows.length) this.#keep(kept);
  };

  /** Another project brings its windows, or has one for its edited target. */
  #openProject(edited: string, stored?: ProjectWindows): void {
    const { editorTab, targets } = this.#gui;
    const all = [targets.stage, ...Object.values(targets.sprites)];
    const taken = new Set<string>();
    const windows: EditorWindow[] = [];
    const places: Record<string, Place> = {};
    for (const each of stored?.windows ?? []) {
      const target = all.find(({ id }) => id === each.targetId) ?? all.find(({ name }) => name === each.targetName);
      if (!target?.id || taken.has(target.id)) continue;
      taken.add(target.id);
      const { locked, isFullScreen, place } = each;
      // Tabs of add-ons come later, if at all.
      const activeTabIndex = each.activeTabIndex > SOUNDS_TAB_INDEX ? BLOCKS_TAB_INDEX : each.activeTabIndex;
      const window = this.#create({ targetId: target.id, locked, activeTabIndex, isFullScreen });
      windows.push(window);
      places[window.id] = place;
    }
    if (stored && windows.length > 0) this.#places!.bringBack({ desktop: stored.desktop, places });
    else {
      const window = this.#find(this.#desk.activeId) ?? this.#create({});
      const { activeTabIndex } = editorTab;
      windows.push({ ...window, targetId: edited, activeTabIndex, locked: false, isFullScreen: false, snapshot: null });
      this.#places!.forget(window.id);
    }
    this.#change({ windows, activeId: windows.at(-1)!.id });
    this.#tell();
    this.#pictures.checkSoon();
  }

  #spriteNames = (): string[] => Object.values(this.#gui.targets.sprites).map(({ name }) => name);

  #save({ desktop, places }: Arrangement): void {
    const { sprites, stage } = this.#gui.targets;
    const { windows } = this.#desk;
    // Not before the windows are those of the project.
    if (!this.#memory.isSettled || !stage.id || !windows.every(({ targetId }) => this.#exists(targetId))) return;
    this.#memory.keep({
      stageId: stage.id,
      sprites: this.#spriteNames(),
      desktop,
      windows: byUse(windows).map(({ id, targetId, locked, activeTabIndex, isFullScreen }) => ({
        targetId,
        targetName: (sprites[targetId] ?? stage).name!,
        place: places[id] ?? places[EDITOR],
        locked,
        activeTabIndex,
        isFullScreen,
      })),
    });
  }
}

/** Those used last stand last. */
const byUse = (windows: readonly EditorWindow[]) => windows.toSorted((one, other) => one.zIndex - other.zIndex);

const windowsByStore = new WeakMap<AppStore, EditorWindows>();

/** They live as long as the page, across changes of language and layout. */
export function editorWindowsOf(store: AppStore): EditorWindows {
  let windows = windowsByStore.get(store);
  if (!windows) windowsByStore.set(store, (windows = new EditorWindows(store)));
  return windows;
}
