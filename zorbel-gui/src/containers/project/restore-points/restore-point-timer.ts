/**
 * Takes a restore point one interval after the first change that followed the last one. Changes during the wait and
 * during the creation start nothing.
 */
export class RestorePointTimer {
  private current: { timeout: ReturnType<typeof setTimeout> } | null = null;

  constructor(private readonly create: () => Promise<void>) {}

  /** A negative interval means never. */
  queue(interval: number): void {
    if (this.current || interval < 0) return;
    const entry = {
      timeout: setTimeout(async () => {
        await this.create();
        // A change of interval may have begun a new wait meanwhile.
        if (this.current === entry) this.current = null;
      }, interval),
    };
    this.current = entry;
  }

  /** Begins a wait under way, or a creation under way, anew with another interval. */
  changeInterval(interval: number): void {
    if (!this.current) return;
    this.cancel();
    this.queue(interval);
  }

  cancel(): void {
    if (this.current) clearTimeout(this.current.timeout);
    this.current = null;
  }
}
