import { useSelector } from "react-redux";
import type { PaintState } from "./reducer.ts";

/** Reads the paint editor's part of the store, and draws anew when what it reads has changed. */
export const usePaint = <Value>(read: (paint: PaintState) => Value): Value =>
  useSelector((state: { zorbelPaint: PaintState }) => read(state.zorbelPaint));
