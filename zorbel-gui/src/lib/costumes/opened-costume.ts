import { mounted } from "#paint-editor/session/session.ts";
import { snapshotWriter } from "#paint-editor/session/written-version.ts";
import { isUntouched, type UndoSnapshot, type UndoState } from "#paint-editor/store/undo.ts";
import type { Costume } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { guiLog } from "../log.ts";
import { isSameVersion, mergeVersions, RESOLUTION, readVersion, type Version } from "../merge-drawings/index.ts";
import { noteStored, noteUnderWay, whenStored } from "./under-way.ts";

interface Step {
  /** What it has changed. It is written only when it is needed. */
  write(): { before: Version; after: Version };
  /** The costume before the step, if it had a file that the editor has not written. */
  opened: Costume | null;
  /** The costume after a step that was undone: it can hold more than the editor has recorded. */
  closed?: Costume;
}

/** So many steps are kept from before a costume was opened again. */
const MOST_EARLIER = 100;

interface Size {
  width: number;
  height: number;
}

const undoState = (): UndoState => mounted.session?.state.undo ?? { stack: [], pointer: -1 };

/** Names what a costume shows: the same picture has the same file wherever it is. */
const fileOf = ({ md5ext, rotationCenterX, rotationCenterY }: Costume): string =>
  [md5ext, rotationCenterX, rotationCenterY].join();

/**
 * A costume as it was opened in the paint editor. Its edits find their way also when another one is chosen by then, and
 * leave what others have drawn in the meantime.
 */
export class OpenedCostume {
  /** What the user has done since he chose the costume, up to when it was last opened again. */
  private earlier: Step[];
  /** What he has undone, the last one at the end. It can be done again until he draws. */
  private undone: Step[];
  /** The steps of the editor whose undone ones are among `undone` already. */
  private counted: readonly UndoSnapshot[] | null = null;
  /** What the editor shows: what was opened, or drawn last. */
  private shown: () => Promise<Version | null>;
  /** The file that holds just that. Another one means that somebody else has drawn as well. */
  private file: string | null;
  /** The one that was stored last. */
  private lastFile: string;
  private hasOthersStrokes: boolean;
  /** Strokes that are being put together with those of others. */
  private merging: Promise<void> | null = null;
  /** As it was opened. */
  private readonly opened: Costume;
  /** How the editor records just that. */
  private first: UndoSnapshot | undefined;
  private stores = 0;
  /** The steps of the editor from when it was closed. */
  private kept: UndoState | null = null;

  constructor(
    private readonly vm: VirtualMachine,
    readonly costume: Costume,
    private readonly targetId: string,
    private readonly artBoard: Size,
    former?: OpenedCostume,
  ) {
    const opened = { ...costume };
    this.opened = opened;
    this.shown = async () => (opened.asset ? readVersion(opened.asset, opened) : null);
    this.file = fileOf(costume);
    this.earlier = former?.stepsBehind() ?? [];
    this.undone = former?.stepsAhead() ?? [];
    this.lastFile = fileOf(costume);
    this.hasOthersStrokes = former?.isShared ?? false;
  }

  /** Whether the costume has strokes that no step of the user's tells of. */
  private get isShared(): boolean {
    return this.hasOthersStrokes || fileOf(this.costume) !== this.lastFile;
  }

  get hasEarlierSteps(): boolean {
    return this.earlier.length > 0;
  }
  get hasLaterSteps(): boolean {
    return this.undone.length > 0;
  }

  /** What can be undone and done again in the editor, which shows this costume. The next one stands last. */
  private steps(): { taken: Step[]; undone: Step[] } {
    const { stack, pointer } = this.kept ?? undoState();
    const write = snapshotWriter();
    const steps = stack.slice(1).map((after, i) => ({
      write: () => ({ before: write(stack[i]!), after: write(after) }),
      opened: stack[i] === this.first ? this.opened : null,
    }));
    return { taken: steps.slice(0, Math.max(0, pointer)), undone: steps.slice(Math.max(0, pointer)).reverse() };
  }

  /** All that can be undone, here and in the editor. */
  private stepsBehind(): Step[] {
    return [...this.earlier, ...this.steps().taken].slice(-MOST_EARLIER);
  }

  /** All that can be done again, here and in the editor. */
  private stepsAhead(): Step[] {
    const state = this.kept ?? undoState();
    return isUntouched(state) || state.stack === this.counted ? this.undone : this.steps().undone;
  }

  /** To be called before the editor closes, which forgets its steps. */
  keepSteps(): void {
    this.kept = undoState();
  }

  /** The steps with which the editor can go on as if it had not been closed; null when the drawing has changed since. */
  takeSteps({ width, height }: Size): UndoState | null {
    const { artBoard, file, kept } = this;
    const isSame = width === artBoard.width && height === artBoard.height && fileOf(this.costume) === file;
    // A costume that was left too soon had no steps yet.
    if (!isSame || this.merging || !kept || kept.pointer < 0) return null;
    this.kept = null;
    return kept;
  }

  /** Stores a new version of the drawing, which may still be open in the editor. */
  update(version: Version, isOpen: boolean): void {
    const { merging, shown } = this;
    this.shown = async () => version;
    if (!merging && fileOf(this.costume) === this.file) {
      this.track(this.store(version, true, isOpen && this.isUndone(version) ? this.opened : null));
      return;
    }
    const edit = (merging ?? Promise.resolve())
      .then(() => this.storeWithOthers(shown, version))
      .finally(() => {
        if (this.merging === edit) this.merging = null;
      });
    this.merging = edit;
    this.track(edit);
  }

  /** Whether all that was done to the costume is undone. Then it gets its own file back, which may be smaller or tell more. */
  private isUndone(version: Version): boolean {
    const { stack, pointer } = undoState();
    this.first ??= stack[0];
    return pointer === 0 && stack[0] === this.first && isSameVersion(version, snapshotWriter()(stack[0]!));
  }

  /** Whoever saves the project waits for the edit, and so does whoever opens the costume. */
  private track(edit: Promise<void>): void {
    const { costume, vm } = this;
    const done = edit.finally(() => {
      vm.pendingEdits.delete(done);
      noteStored(costume, done);
    });
    vm.pendingEdits.add(done);
    noteUnderWay(costume, done);
  }

  /** Keeps what others have drawn in the meantime, which the editor does not show yet. */
  private async storeWithOthers(shown: () => Promise<Version | null>, version: Version): Promise<void> {
    let merged: Version | null = null;
    try {
      merged = await mergeVersions(await shown(), await this.read(), version);
    } catch (error) {
      guiLog.error("A drawing could not be put together with what others have drawn:", error);
    }
    this.hasOthersStrokes ||= merged !== null;
    await this.store(merged ?? version, merged === null);
  }

  private async read(): Promise<Version | null> {
    const { costume } = this;
    return costume.asset ? readVersion(costume.asset, costume) : null;
  }

  /** Drawings are stored at once, bitmaps when they are encoded. `opened` has a file with the same picture. */
  private async store(version: Version, holdsShown: boolean, opened: Costume | null = null): Promise<void> {
    const { costume, targetId, vm } = this;
    const place = vm.runtime.getTargetById(targetId)?.getCostumes().indexOf(costume) ?? -1;
    if (place === -1) return;
    const { centreX, centreY } = version;
    const count = ++this.stores;
    if (opened) await vm.putCostume(place, opened, targetId);
    else if (version.isVector) vm.updateSvg(place, version.text, centreX, centreY, targetId);
    else await vm.updateBitmap(place, version.image, centreX, centreY, RESOLUTION, targetId);
    // Of several bitmaps in a row only the last one is stored.
    if (count !== this.stores) return;
    this.lastFile = fileOf(costume);
    this.file = holdsShown ? fileOf(costume) : null;
  }

  /**
   * Takes back a step that the editor no longer knows, and leaves what others have drawn since. Gives whether that changes
   * the costume, which has to be opened again then.
   */
  async undoEarlier(): Promise<boolean> {
    await this.settled();
    if (this.merging || undoState().pointer > 0) return false;
    const step = this.earlier.pop();
    if (!step) return false;
    const closed = { ...this.costume };
    const { before, after } = step.write();
    const isChanged = await this.change(after, before, step.opened);
    if (isChanged) {
      this.undone = [...this.stepsAhead(), { ...step, closed }];
      this.counted = undoState().stack;
    }
    return isChanged;
  }

  /** Does a step again that was undone before the costume was opened. */
  async redoLater(): Promise<boolean> {
    await this.settled();
    if (this.merging || !isUntouched(undoState())) return false;
    const step = this.undone.pop();
    if (!step) return false;
    const { before, after } = step.write();
    const isChanged = await this.change(before, after, step.closed ?? null);
    if (isChanged) this.earlier.push(step);
    return isChanged;
  }

  private async settled(): Promise<void> {
    await whenStored(this.costume)?.catch(() => {});
  }

  /** Leads from one version to another, whose file may be known. Gives whether that changes the costume. */
  private async change(from: Version, to: Version, file: Costume | null): Promise<boolean> {
    const { isShared } = this;
    const changed = isShared ? await mergeVersions(from, await this.read(), to) : to;
    if (changed) this.track(this.store(changed, false, isShared ? null : file));
    return changed !== null;
  }
}
