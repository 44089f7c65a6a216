/** An edit in steps of a few milliseconds. Only the last one changes the drawing. */
export type Edit = Generator<void, void, void>;

/** How long an edit can wait for a quiet moment, in milliseconds. */
const MAX_WAIT = 200;

/**
 * Edits that take a while to compute, such as joining a stroke with what it touches. They are worked on while nothing else
 * happens, one after the other, so that the next stroke can begin at once.
 */
export class EditQueue {
  private readonly edits: { edit: Edit; isWanted(): boolean }[] = [];
  private idle = 0;

  /** An edit is dropped when it is no longer wanted: another costume may be open by then. */
  add(edit: Edit, isWanted: () => boolean): void {
    this.edits.push({ edit, isWanted });
    if (this.edits.length === 1) this.schedule();
  }

  private schedule(): void {
    this.idle = requestIdleCallback(
      (deadline) => {
        do this.step();
        while (this.edits.length > 0 && deadline.timeRemaining() > 5);
        if (this.edits.length > 0) this.schedule();
      },
      { timeout: MAX_WAIT },
    );
  }

  private step(): void {
    const [first] = this.edits;
    if (!first) return;
    if (!first.isWanted() || first.edit.next().done) this.edits.shift();
  }

  /** Ends all edits now. Whatever reads the drawing or changes it counts on that. */
  readonly finish = (): void => {
    cancelIdleCallback(this.idle);
    while (this.edits.length > 0) this.step();
  };
}
