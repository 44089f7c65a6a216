import { action, slice } from "#widgets/slice.ts";
import type { DrawingRecord } from "../canvas/drawing-record.ts";
import { refuse } from "../log.ts";
import type { Format } from "./enums.ts";

export interface UndoSnapshot {
  /** The drawing as a structured value, without the layers that only help. */
  json: DrawingRecord;
  paintEditorFormat: Format;
}
export interface UndoState {
  stack: UndoSnapshot[];
  /** Which snapshot shows the drawing as it is; -1 when there is none. */
  pointer: number;
}
const initialState: UndoState = { stack: [], pointer: -1 };
const MAX_STACK_SIZE = 100;

/** `format` is that of the snapshot gone back to, which the format slice follows. */
export const undo = action("zorbel-paint/undo/UNDO", (format: Format | null) => ({ format }));
export const redo = action("zorbel-paint/undo/REDO", (format: Format | null) => ({ format }));
export const undoSnapshot = action("zorbel-paint/undo/SNAPSHOT", (snapshot: UndoSnapshot) => ({ snapshot }));
/** Goes on with the steps of the same drawing from when it was open before. */
export const resumeUndo = action("zorbel-paint/undo/RESUME", (steps: UndoState) => ({ steps }));
export const clearUndo = action("zorbel-paint/undo/CLEAR");

export const shouldShowUndo = ({ pointer }: UndoState): boolean => pointer > 0;
export const shouldShowRedo = ({ stack, pointer }: UndoState): boolean => pointer > -1 && pointer !== stack.length - 1;

/** Nothing has been drawn since the costume was opened. */
export const isUntouched = ({ stack }: UndoState): boolean => stack.length < 2;

export const undoReducer = slice(initialState)
  .on(undo, (state) =>
    shouldShowUndo(state) ? { ...state, pointer: state.pointer - 1 } : refuse(state, "Can't undo, undo stack is empty"),
  )
  .on(redo, (state) =>
    shouldShowRedo(state) ? { ...state, pointer: state.pointer + 1 } : refuse(state, "Can't redo, redo stack is empty"),
  )
  .on(undoSnapshot, (state, { snapshot }) => {
    if (!snapshot) return refuse(state, "Couldn't create undo snapshot, no data provided");
    const kept = state.stack.slice(0, state.pointer + 1).slice(1 - MAX_STACK_SIZE);
    return { stack: [...kept, snapshot], pointer: kept.length };
  })
  .on(resumeUndo, (_before, { steps }) => steps)
  .on(clearUndo, () => initialState);
