import type { Events } from "blockly/core";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { NameChange } from "#runtime/events.ts";
import type { Target } from "#runtime/model/target.ts";
import { renameInSteps } from "./rename-in-steps.ts";

interface History {
  /** The scripts to which the steps belong; null if others have worked on these since. */
  scripts: string | null;
  undo: Events.Abstract[];
  redo: Events.Abstract[];
  /** Places count from the other side then. */
  isRtl: boolean;
}

/** So many are kept of a target. */
const MOST = 3;

/**
 * The last one is that of the scripts as the target was left. Those before it belong to others, which may come back: with
 * a variable, its blocks go out of all scripts until that is undone. A change of language makes the code area anew, and
 * the new one goes on with these.
 */
const histories = new WeakMap<Target, readonly History[]>();

/** The text of a workspace without its variables, which come and go while other targets are edited. */
export const scriptsIn = (xml: string): string => xml.slice(xml.indexOf("</variables>"));

/** Of the scripts themselves. What their fields name gets other names while other targets are edited. */
const withoutFields = (scripts: string): string => scripts.replace(/<field [^>]*>[^<]*/g, "");
const haveSameBlocks = (one: string, other: string): boolean =>
  one === other || withoutFields(one) === withoutFields(other);

/** What can be undone in targets that are not on screen. */
export class UndoHistories {
  readonly #workspace: CodeWorkspace;

  constructor(workspace: CodeWorkspace) {
    this.#workspace = workspace;
  }

  /** `readXml` gives its scripts as they are left. */
  keep(target: Target, readXml: () => string): void {
    const undo = [...this.#workspace.getUndoStack()];
    const redo = [...this.#workspace.getRedoStack()];
    const others = histories.get(target) ?? [];
    if (undo.length + redo.length + others.length === 0) return;
    const history = { scripts: scriptsIn(readXml()), undo, redo, isRtl: this.#workspace.RTL };
    histories.set(target, [...others, history].slice(-MOST));
  }

  /** The target's steps hold although others work on its scripts: each does what is left to do. */
  allowOthers(target: Target): void {
    const history = histories.get(target)?.at(-1);
    if (history) history.scripts = null;
  }

  /** Something was added to the scripts of a target that is not on screen. There, it is the first thing to be undone. */
  add(target: Target, steps: readonly Events.Abstract[]): void {
    const { RTL: isRtl } = this.#workspace;
    const [history] = histories.get(target)?.slice(-1) ?? [];
    const undo = history?.isRtl === isRtl ? history.undo : [];
    histories.set(target, [{ scripts: null, undo: [...undo, ...steps], redo: [], isRtl }]);
  }

  /** The same for the target on screen. */
  addOnScreen(steps: readonly Events.Abstract[]): void {
    this.#workspace.getUndoStack().push(...steps);
    this.#workspace.getRedoStack().length = 0;
  }

  /** Things have other names now, by which the target's steps are to know them. */
  rename(target: Target, isOnScreen: boolean, changes: readonly NameChange[]): void {
    const shown = isOnScreen ? [...this.#workspace.getUndoStack(), ...this.#workspace.getRedoStack()] : [];
    const others = (histories.get(target) ?? []).flatMap(({ redo, undo }) => [...undo, ...redo]);
    renameInSteps([...shown, ...others], target, changes);
  }

  /** Puts the target's steps back, unless its scripts are no longer those to which they belong. */
  bringBack(target: Target, xml: string): void {
    this.#workspace.clearUndo();
    const all = histories.get(target) ?? [];
    const scripts = scriptsIn(xml);
    const history = all.findLast(
      (each) => each.isRtl === this.#workspace.RTL && (each.scripts === null || haveSameBlocks(each.scripts, scripts)),
    );
    if (!history) return;
    histories.set(
      target,
      all.filter((each) => each !== history),
    );
    for (const step of [...history.undo, ...history.redo]) step.workspaceId = this.#workspace.id;
    this.#workspace.getUndoStack().push(...history.undo);
    this.#workspace.getRedoStack().push(...history.redo);
  }
}
