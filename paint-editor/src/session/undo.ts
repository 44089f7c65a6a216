import { putDownStrayItems } from "../bitmap/floating-selection.ts";
import { recordDrawing, restoreDrawing } from "../canvas/drawing-record.ts";
import { paintHooks, withoutGuides } from "../hooks.ts";
import { selectedLeafItems } from "../items/selection.ts";
import paper from "../paper.ts";
import { type Format, isBitmap, isBitmapMode, type Mode } from "../store/enums.ts";
import type { PaintStore } from "../store/paint-store.ts";
import { changeHoveredItem, changeSelectedItems } from "../store/selection.ts";
import { redo, shouldShowRedo, shouldShowUndo, type UndoSnapshot, undo, undoSnapshot } from "../store/undo.ts";

/** Puts the drawing as it is onto the undo stack. */
export function takeUndoSnapshot(store: PaintStore, format: Format): void {
  const json = withoutGuides(() => recordDrawing(isBitmap(format)));
  store.dispatch(undoSnapshot({ json, paintEditorFormat: format }));
}

/** The format that says that the drawing needs no conversion. */
const asItIs = (format: Format): Format => (isBitmap(format) ? "BITMAP_SKIP_CONVERT" : "VECTOR_SKIP_CONVERT");

/** Shows the drawing of a snapshot as a costume that was just opened. Gives its format. */
export function showSnapshot({ json, paintEditorFormat }: UndoSnapshot): Format {
  restoreDrawing(json);
  // Nothing floats above a bitmap then, whatever the tool.
  if (isBitmap(paintEditorFormat)) putDownStrayItems("BIT_BRUSH");
  paper.project.deselectAll();
  return asItIs(paintEditorFormat);
}

/** Tools that have nothing selected. A selection would change the colour that they draw with. */
const modesWithoutSelection: Mode[] = ["BRUSH", "FILL", "LINE", "BIT_BRUSH", "BIT_ERASER", "BIT_FILL", "BIT_LINE"];

/** Shows the drawing of a snapshot and reports it. The costume gets it without a new snapshot. */
export function restoreUndoSnapshot(
  { json, paintEditorFormat }: UndoSnapshot,
  store: PaintStore,
  onUpdateImage: (skipSnapshot: boolean, format: Format) => void,
): void {
  const { mode } = store.getState().zorbelPaint;
  restoreDrawing(json);
  if (isBitmap(paintEditorFormat)) putDownStrayItems(mode);
  // The tool of a bitmap would put down what is selected in a drawing before it makes way for another.
  const isOfOtherKind = isBitmapMode(mode) !== isBitmap(paintEditorFormat);
  if (isOfOtherKind || modesWithoutSelection.includes(mode)) paper.project.deselectAll();
  paintHooks.snapshotRestored.send();
  store.dispatch(changeHoveredItem(null));
  store.dispatch(changeSelectedItems(selectedLeafItems(), isBitmap(paintEditorFormat)));
  onUpdateImage(true, paintEditorFormat);
}

type Report = (skipSnapshot: boolean, format: Format) => void;

export function handleUndo(store: PaintStore, onUpdateImage: Report): void {
  const state = store.getState().zorbelPaint.undo;
  if (!shouldShowUndo(state)) return;
  const snapshot = state.stack[state.pointer - 1]!;
  restoreUndoSnapshot(snapshot, store, onUpdateImage);
  store.dispatch(undo(asItIs(snapshot.paintEditorFormat)));
}

export function handleRedo(store: PaintStore, onUpdateImage: Report): void {
  const state = store.getState().zorbelPaint.undo;
  if (!shouldShowRedo(state)) return;
  const snapshot = state.stack[state.pointer + 1]!;
  restoreUndoSnapshot(snapshot, store, onUpdateImage);
  store.dispatch(redo(asItIs(snapshot.paintEditorFormat)));
}
