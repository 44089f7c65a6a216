import type { MigrateOperations, MigrationStep } from "#bridge/types.ts";
import { answers } from "./app-window.ts";
import { SmallWindow } from "./small-window.ts";

/** Runs one step of the data migration in a page of the origin whose storage it fills. */
export class MigrateWindow extends SmallWindow {
  private finish!: (error: string | null) => void;
  private readonly finished = new Promise<string | null>((resolve) => (this.finish = resolve));

  constructor(private readonly step: MigrationStep) {
    super("migrate", { address: "pq-editor://./migrate/index.html", size: { width: 440, height: 240 } });
  }

  /** Rejects when the step failed; it runs again at the next start. */
  async run(): Promise<void> {
    await this.open();
    const error = await this.finished;
    await this.shellWindow.close();
    if (error !== null) throw new Error(error);
  }

  protected override operations() {
    return answers<MigrateOperations>({
      getStep: () => this.step,
      finished: (error) => this.finish(error === null ? null : String(error)),
    });
  }

  protected override handleClosed(): void {
    this.finish("The window was closed before the step was complete");
  }
}
