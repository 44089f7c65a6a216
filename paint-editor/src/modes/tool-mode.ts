import type { PaintSession } from "../session/session.ts";
import type { Mode } from "../store/enums.ts";
import type { PaintState } from "../store/reducer.ts";

/** A tool of the canvas. Its handlers (`onMouseDown` and so on) work while it is the library's active tool. */
export interface PaintTool extends paper.Tool {
  /** Something is being dragged. */
  active?: boolean;
  /** Cleans up what the tool shows on the canvas. It is removed right after that. */
  deactivateTool(): void;
}

/** What a tool mode is: a row that `ToolRunner` reads. */
export interface ToolModeRow<Tool extends PaintTool, Values extends object> {
  mode: Mode;
  /** What the tool follows in the store. It can also read `session.state` when it needs a value. */
  read?(paint: PaintState): Values;
  /**
   * Puts right the colours that the tool cannot draw with (`session.dispatch`), makes the tool and gives it its values.
   */
  start(session: PaintSession, read: () => Values): Tool;
  /** Hands changed values to the tool. */
  update?(tool: Tool, values: Values, previous: Values, session: PaintSession): void;
}

/** A row whose types the runner need not know. */
export interface ToolMode {
  mode: Mode;
  run(session: PaintSession): RunningTool;
}
export interface RunningTool {
  tool: PaintTool;
  /** The store has changed. */
  follow(): void;
}

const isSame = (one: object, other: object): boolean =>
  Object.entries(one).every(([key, value]) => Object.is(value, (other as Record<string, unknown>)[key]));

/** Makes a tool mode: which tool works in it, and what of the store it follows. */
export const toolMode = <Tool extends PaintTool, Values extends object>(row: ToolModeRow<Tool, Values>): ToolMode => ({
  mode: row.mode,
  run(session) {
    const read = () => row.read?.(session.state) ?? ({} as Values);
    const tool = row.start(session, read);
    let values = read();
    return {
      tool,
      follow() {
        const next = read();
        if (isSame(next, values)) return;
        const previous = values;
        values = next;
        row.update?.(tool, next, previous, session);
      },
    };
  },
});
