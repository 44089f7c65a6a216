import type { Events } from "blockly/core";
import type { Target } from "#runtime/model/target.ts";
import type { CodeWorkspace } from "./workspace.ts";

interface History {
  /** The scripts to which the steps belong. */
  scripts: string;
  undo: Events.Abstract[];
  redo: Events.Abstract[];
}

/** The text of a workspace without its variables, which come and go while other targets are edited. */
const scriptsIn = (xml: string): string => xml.slice(xml.indexOf("</variables>"));

/** What can be undone in targets that are not on screen. */
export class UndoHistories {
  readonly #workspace: CodeWorkspace;
  readonly #histories = new WeakMap<Target, History>();

  constructor(workspace: CodeWorkspace) {
    this.#workspace = workspace;
  }

  /** `readXml` gives its scripts as they are left. */
  keep(target: Target, readXml: () => string): void {
    const undo = [...this.#workspace.getUndoStack()];
    const redo = [...this.#workspace.getRedoStack()];
    if (undo.length + redo.length === 0) this.#histories.delete(target);
    else this.#histories.set(target, { scripts: scriptsIn(readXml()), undo, redo });
  }

  /** Puts the target's steps back, unless somebody else has changed its scripts meanwhile. */
  bringBack(target: Target, xml: string): void {
    this.#workspace.clearUndo();
    const history = this.#histories.get(target);
    this.#histories.delete(target);
    if (history?.scripts !== scriptsIn(xml)) return;
    this.#workspace.getUndoStack().push(...history.undo);
    this.#workspace.getRedoStack().push(...history.redo);
  }
}
