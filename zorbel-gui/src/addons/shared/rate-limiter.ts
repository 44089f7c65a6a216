/** Of many calls in a row runs only the last, when nobody has called for a while. */
export class RateLimiter {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #callback: (() => void) | null = null;

  /** @param wait In milliseconds. */
  constructor(readonly wait: number) {}

  limit(callback: () => void): void {
    this.abort(false);
    this.#callback = callback;
    this.#timer = setTimeout(() => this.abort(), this.wait);
  }

  /** Ends the wait: what was to come runs now, or never. */
  abort(run = true): void {
    clearTimeout(this.#timer);
    const callback = this.#callback;
    this.#callback = null;
    if (run) callback?.();
  }
}
