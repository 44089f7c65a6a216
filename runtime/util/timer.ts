/** A stopwatch in milliseconds. `startTime` may be moved from outside, as a pause does. */
export class Timer {
  startTime = 0;

  /** `now` is the clock that the watch reads. */
  constructor(private readonly now: () => number = Date.now) {}

  time(): number {
    return this.now();
  }

  start(): void {
    this.startTime = this.now();
  }

  timeElapsed(): number {
    return this.now() - this.startTime;
  }
}
