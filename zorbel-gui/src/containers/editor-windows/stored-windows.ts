import type { Point, Size } from "#widgets/geometry.ts";
import { type Arrangement, EDITOR, isSamePlace, type Place, type Places, SPRITES, STAGE } from "./places.ts";
import { WindowStateManager } from "./window-states.ts";

/** An editor window as it is kept for the next time that its project is open. */
interface StoredEditorWindow {
  targetId: string;
  /** Finds the target in a version of the project whose ids are others. */
  targetName: string;
  place: Place;
  locked: boolean;
  activeTabIndex: number;
  isFullScreen: boolean;
}

/** The windows of a project, by what tells it from others. */
export interface ProjectWindows {
  /** The id of its stage, which most files keep. Projects that began alike may share it. */
  stageId: string;
  /** The names of its sprites. Files of other programs may have no ids. */
  sprites: string[];
  desktop: Size;
  /** Those used last stand last, so the last one is active. */
  windows: StoredEditorWindow[];
}

export interface StoredProject extends ProjectWindows {
  /** The name of its file. */
  file: string;
}

// Beside the windows themselves the store has these two entries.
const DESKTOP = "desktop";
const PROJECTS = "projects";
/** Of how many projects the windows are kept. */
const MOST_PROJECTS = 20;

const areNumbers = (...values: unknown[]) => values.every(Number.isFinite);
export const isPoint = (value?: Partial<Point>): value is Point => areNumbers(value?.x, value?.y);
const isSize = (value?: Partial<Size>): value is Size => areNumbers(value?.width, value?.height);
const isSameSize = (one?: Size, other?: Size) => one?.width === other?.width && one?.height === other?.height;

/** The places that were left at last, with the first ones for whatever is missing; null when there are none. */
export function readArrangement(desktop: Size, first: Places): Arrangement | null {
  const stored = Object.keys(first).flatMap((id) => {
    const { position, size } = WindowStateManager.getValidWindowState(id);
    if (!isPoint(position) && !isSize(size)) return [];
    return [[id, { ...first[id], ...(isPoint(position) && position), ...(isSize(size) && size) }] as const];
  });
  if (stored.length === 0) return null;
  const { size, stageSize } = WindowStateManager.getValidWindowState(DESKTOP);
  const stage = isSize(stageSize) ? stageSize : undefined;
  return { desktop: isSize(size) ? size : desktop, stage, places: { ...first, ...Object.fromEntries(stored) } };
}

/** What stands where it stood `before` may have been moved on the same desktop of another editor, and stays there. */
export function saveArrangement({ desktop, places, stage }: Arrangement, before: Places): void {
  const stored = WindowStateManager.getValidWindowState(DESKTOP);
  const isSameDesktop = isSameSize(stored.size, desktop) && isSameSize(stored.stageSize, stage);
  WindowStateManager.saveWindowState(DESKTOP, { size: desktop, stageSize: stage });
  for (const id of [STAGE, SPRITES, EDITOR]) {
    if (isSameDesktop && isSamePlace(places[id], before[id])) continue;
    const { x, y, width, height } = places[id];
    WindowStateManager.saveWindowState(id, { position: { x, y }, size: { width, height } });
  }
}

const storedProjects = (): StoredProject[] => {
  const { projects } = WindowStateManager.getValidWindowState(PROJECTS);
  return Array.isArray(projects) ? projects : [];
};

const isSameProject = (one: StoredProject, other: Omit<StoredProject, "desktop" | "windows">): boolean =>
  one.file === other.file &&
  (one.stageId === other.stageId || JSON.stringify(one.sprites) === JSON.stringify(other.sprites));

export function readProjectWindows(wanted: Parameters<typeof isSameProject>[1]): ProjectWindows | undefined {
  const project = storedProjects().find((each) => isSameProject(each, wanted));
  const isSound = isSize(project?.desktop) && project.windows?.every(({ place }) => isPoint(place) && isSize(place));
  return isSound ? project : undefined;
}

export function saveProjectWindows(project: StoredProject): void {
  const others = storedProjects().filter((each) => !isSameProject(each, project));
  WindowStateManager.saveWindowState(PROJECTS, { projects: [project, ...others].slice(0, MOST_PROJECTS) });
}
