import { type ProjectWindows, readProjectWindows, saveProjectWindows } from "./stored-windows.ts";

/** Keeps the windows of the open project with its file. A project without one has them only while this page is open. */
export class WindowMemory {
  /** Those of the former project until this one has its own. */
  private last: ProjectWindows | null = null;
  private file: string | null = null;
  private isNew = false;
  /** False until it is known which file the project came from. */
  isSettled = false;

  /** Another project is there. One that is `isNew` has no windows yet, though others may have begun like it. */
  begin(isNew: boolean): void {
    this.isNew = isNew;
    this.isSettled = false;
  }

  /** The windows with which the project was left. From now on those on show are its own. */
  settle(file: string | null, project: Pick<ProjectWindows, "stageId" | "sprites">): ProjectWindows | null {
    this.isSettled = true;
    this.file = file;
    if (file) return readProjectWindows({ ...project, file }) ?? null;
    return !this.isNew && this.last?.stageId === project.stageId ? this.last : null;
  }

  /** Whether the project was saved to another file, which does not have its windows yet. */
  hasMoved(file: string | null): boolean {
    const isOther = file !== this.file;
    this.file = file;
    return isOther;
  }

  keep(windows: ProjectWindows): void {
    this.last = windows;
    if (this.file) saveProjectWindows({ ...windows, file: this.file });
  }
}
