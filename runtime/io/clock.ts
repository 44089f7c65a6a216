/** The project's timer, which stands still during a pause. */
export class Clock {
  _paused = false;
  /** What the timer shows while paused, in milliseconds; writable, so that single steps move it on. */
  _pausedTime = 0;
  private start: number;

  constructor(private readonly now: () => number) {
    this.start = now();
  }

  /** Seconds since the last reset. */
  projectTimer(): number {
    return (this._paused ? this._pausedTime : this.now() - this.start) / 1000;
  }

  resetProjectTimer(): void {
    this.start = this.now();
    this._pausedTime = 0;
  }

  pause(): void {
    if (this._paused) return;
    this._pausedTime = this.now() - this.start;
    this._paused = true;
  }

  resume(): void {
    if (!this._paused) return;
    this._paused = false;
    this.start = this.now() - this._pausedTime;
  }
}
