import { isRecord } from "#runtime/serialise/stored.ts";
import type { Point, Size } from "#widgets/geometry.ts";
import { guiLog } from "../../lib/log.ts";
import type { StoredProject } from "./stored-windows.ts";

/** What is kept of a window. Each kind of window fills in what it has. */
interface WindowState {
  position: Point;
  size: Size;
  isFullScreen: boolean;
  isMinimized: boolean;
  /** Only of the stage's window: whether the stage follows its size. */
  autoFit: boolean;
  /** Only of the desktop: the window that the stage had at first. */
  stageSize: Size;
  /** Of an entry that is no window: the editor windows of the projects that were open last. */
  projects: StoredProject[];
  /** Milliseconds since 1970. */
  lastUpdated: number;
}

const KEY = "zorbel-gui-window-states";
/** A week: whoever has not seen a window for longer finds it at its first place. */
const LIFETIME = 7 * 24 * 60 * 60 * 1000;

/** Does without when the browser's storage is full, blocked or holds something else. */
function attempt<Result>(what: string, act: () => Result, otherwise: Result): Result {
  try {
    return act();
  } catch (error) {
    guiLog.warn(`Failed to ${what}:`, error);
    return otherwise;
  }
}

type WindowStates = Record<string, Partial<WindowState>>;

function getAllWindowStates(): WindowStates {
  const stored: WindowStates = attempt("parse window states", () => JSON.parse(localStorage.getItem(KEY) ?? "{}"), {});
  return isRecord(stored) ? stored : {};
}

const saveAll = (all: WindowStates): void =>
  attempt("save window state", () => localStorage.setItem(KEY, JSON.stringify(all)), undefined);

const isExpired = (state?: Partial<WindowState> | null): boolean =>
  !state?.lastUpdated || Date.now() - state.lastUpdated > LIFETIME;

/** Where the editor's windows stand, by their ids. All editors of this computer share it. */
export const WindowStateManager = {
  /** What is not given stays as it was, unless that has been forgotten. */
  saveWindowState(id: string, state: Partial<WindowState>): void {
    const all = getAllWindowStates();
    all[id] = { ...(!isExpired(all[id]) && all[id]), ...state, lastUpdated: Date.now() };
    saveAll(all);
  },

  /** However old it is. */
  getWindowState: (id: string): Partial<WindowState> => getAllWindowStates()[id] ?? {},

  /** Nothing for a window that was not shown for a week. */
  getValidWindowState(id: string): Partial<WindowState> {
    const state = this.getWindowState(id);
    return isExpired(state) ? {} : state;
  },

  /** The windows are shown: their week begins anew, though nobody may move them. */
  renewWindowStates(): void {
    const all = getAllWindowStates();
    const valid = Object.entries(all).filter(([, state]) => !isExpired(state));
    if (valid.length === 0) return;
    for (const [, state] of valid) state.lastUpdated = Date.now();
    saveAll(all);
  },

  clearAllWindowStates(): void {
    attempt("clear all window states", () => localStorage.removeItem(KEY), undefined);
  },
};
