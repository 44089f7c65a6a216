import type { PaintAction, PaintState } from "./reducer.ts";

/** What the paint editor knows of the store around it. */
export interface PaintStore {
  getState(): { zorbelPaint: PaintState };
  dispatch(action: PaintAction): unknown;
  subscribe(listener: () => void): () => void;
}
