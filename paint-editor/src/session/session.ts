import { createContext, useContext } from "react";
import { isDialogOpen } from "#widgets/dialogs/dialog-window.tsx";
import { isCovered } from "#widgets/is-covered.ts";
import { selectedLeafItems } from "../items/selection.ts";
import paper from "../paper.ts";
import { changeCursor } from "../store/cursor.ts";
import type { Cursor, Format, Mode } from "../store/enums.ts";
import { isBitmap } from "../store/enums.ts";
import { changeMode } from "../store/modes.ts";
import type { PaintStore } from "../store/paint-store.ts";
import type { PaintState } from "../store/reducer.ts";
import { changeHoveredItem, changeSelectedItems, changeTextEditTarget } from "../store/selection.ts";
import { shouldShowRedo, shouldShowUndo } from "../store/undo.ts";
import { copyToClipboard, pasteFromClipboard } from "./clipboard.ts";
import { EditQueue } from "./edit-queue.ts";
import type { PaintHost } from "./host.ts";
import { ImageReports } from "./image-reports.ts";
import { handleRedo, handleUndo } from "./undo.ts";

/**
 * One mounted paint editor, as its tools and bars see it. Its members can be handed on as callbacks.
 */
export class PaintSession {
  private readonly reports: ImageReports;
  private openEdit: { imageId: string | undefined } | null = null;
  /** The drawing has something that no report has told of. */
  private untold: { imageId: string | undefined } | null = null;
  /** Edits that the user has made and that are still being worked out. */
  readonly edits = new EditQueue();
  /** Takes back what a tool only shows. Nothing of that may be copied, stored or undone. */
  endPreview: (() => void) | null = null;
  /** Through it the text tool receives typing. */
  textArea: HTMLTextAreaElement | null = null;
  /** The conversion to a bitmap that is under way. Whoever makes it pointless puts null here. */
  conversion: symbol | null = null;
  /** What ends later has nothing left to do once this is false. */
  isMounted = true;

  constructor(
    readonly store: PaintStore,
    /** What the program around the editor has handed in last. */
    readonly host: () => PaintHost,
  ) {
    this.reports = new ImageReports(store, host);
  }

  get state(): PaintState {
    return this.store.getState().zorbelPaint;
  }
  get dispatch(): PaintStore["dispatch"] {
    return this.store.dispatch;
  }

  /** Whether a key means the drawing. Others are for a text, a dialog, or the project that is played. */
  hearsKey({ ctrlKey, metaKey, target }: KeyboardEvent): boolean {
    if (target instanceof Element && target.matches("input, textarea, select")) return false;
    // No key may change what nobody sees, or the costume before.
    if (this.host().isOutdated || isDialogOpen() || isCovered(paper.view.element.parentElement!)) return false;
    return ctrlKey || metaKey || !this.host().isPlaying?.();
  }

  /** To be called once after each finished edit: stores the costume and takes an undo step. */
  readonly onUpdateImage = (skipSnapshot = false, format?: Format): void => {
    this.openEdit = null;
    this.untold = null;
    this.reports.handleUpdateImage(skipSnapshot, format);
  };
  /** The drawing has changed in the middle of an edit, which reports it at its end, or somebody who needs it before. */
  readonly noteChange = (): void => {
    this.untold = { imageId: this.host().imageId };
  };
  /** The drawing has changed, and goes on changing until `finishEdit`: a colour is being chosen. */
  readonly continueEdit = (): void => {
    this.openEdit = { imageId: this.host().imageId };
    this.noteChange();
  };
  /** To be called before anything reads the drawing or changes it that is not its tool. */
  readonly settle = (): void => {
    this.endPreview?.();
    this.edits.finish();
  };
  /** Reports what has changed since the last report, as one undo step. */
  readonly finishEdit = (): void => {
    this.settle();
    if (this.openEdit && this.openEdit.imageId === this.host().imageId) this.onUpdateImage();
  };
  /** The costume is as the drawing shows it afterwards. An edit that goes on gets its undo step at its end. */
  readonly finishReports = (): void => {
    this.settle();
    if (this.untold && this.untold.imageId === this.host().imageId) this.reports.handleUpdateImage(true);
    this.untold = null;
    this.reports.flush();
  };

  readonly onUndo = (): void => {
    this.finishEdit();
    if (shouldShowUndo(this.state.undo)) handleUndo(this.store, this.onUpdateImage);
    else this.host().onUndoEarlier?.();
  };
  readonly onRedo = (): void => {
    this.finishEdit();
    if (shouldShowRedo(this.state.undo)) handleRedo(this.store, this.onUpdateImage);
    else this.host().onRedoLater?.();
  };

  readonly onCopyToClipboard = (): void => copyToClipboard(this);
  readonly onPasteFromClipboard = (): void => void pasteFromClipboard(this);

  /** Tells the store what is selected in the drawing. */
  readonly setSelectedItems = (bitmapMode: boolean | undefined = isBitmap(this.state.format)): void => {
    this.dispatch(changeSelectedItems(selectedLeafItems(), bitmapMode));
  };
  readonly clearSelectedItems = (): void => {
    this.dispatch(changeSelectedItems([]));
  };
  readonly setHoveredItem = (id: number): void => {
    this.dispatch(changeHoveredItem(id));
  };
  readonly clearHoveredItem = (): void => {
    this.dispatch(changeHoveredItem(null));
  };
  readonly setCursor = (cursor: Cursor): void => {
    this.dispatch(changeCursor(cursor));
  };
  readonly setTextEditTarget = (id?: number | null): void => {
    this.dispatch(changeTextEditTarget(id));
  };
  readonly changeMode = (mode: Mode): void => {
    this.dispatch(changeMode(mode));
  };
}

/** The editor in the page. There is one at most, as the vector library has one drawing. */
export const mounted: { session: PaintSession | null } = { session: null };

export const SessionContext = createContext<PaintSession | null>(null);

/** The editor that a component belongs to. */
export const useSession = (): PaintSession => useContext(SessionContext)!;
