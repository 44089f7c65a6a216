import type { PaintSession } from "../session/session.ts";
import type { Mode } from "../store/enums.ts";
import type { RunningTool, ToolMode } from "./tool-mode.ts";

/**
 * Runs the tool of the current mode. It listens to the store itself, not through components: a tool that corrects colours
 * when it starts has done so before the dispatch that chose it returns.
 */
export class ToolRunner {
  private running: (RunningTool & { mode: Mode }) | null = null;
  private isFollowing = false;
  private hasNews = false;
  private readonly unsubscribe: () => void;

  constructor(
    private readonly session: PaintSession,
    /** The modes of the palette that is shown. */
    private readonly modes: () => readonly ToolMode[],
  ) {
    this.unsubscribe = session.store.subscribe(() => this.follow());
    this.follow();
  }

  /** Changed values reach the tool before another one takes its place. */
  follow(): void {
    this.hasNews = true;
    // A tool's own dispatches come back here: the outer call sees to what they changed.
    if (this.isFollowing) return;
    this.isFollowing = true;
    try {
      while (this.hasNews) {
        this.hasNews = false;
        this.running?.follow();
        this.changeTool();
      }
    } finally {
      this.isFollowing = false;
    }
  }

  private changeTool(): void {
    const { mode } = this.session.state;
    const wanted = this.modes().find((each) => each.mode === mode);
    if (this.running?.mode === wanted?.mode) return;
    this.stop();
    if (!wanted) return;
    this.running = { mode, ...wanted.run(this.session) };
    this.running.tool.activate();
  }

  /** Ends a drag in a costume that is being closed. The rest of it must not be drawn in the next one. */
  readonly dropDrag = (): void => {
    if (!this.running?.tool.active) return;
    this.stop();
    this.follow();
  };

  private stop(): void {
    const { running } = this;
    this.running = null;
    running?.tool.deactivateTool();
    running?.tool.remove();
  }

  dispose(): void {
    this.unsubscribe();
    this.stop();
  }
}
