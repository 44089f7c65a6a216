/** Work that is done once in the next frame, however often it is asked for. */
export class NextFrame {
  #frame = 0;
  readonly #work: () => void;

  constructor(work: () => void) {
    this.#work = work;
  }

  request(): void {
    this.#frame ||= requestAnimationFrame(() => this.run());
  }

  /** Does it now instead of later. */
  run(): void {
    this.cancel();
    this.#work();
  }

  cancel(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }
}

/** The same once the next frame is drawn, for what would hold that up. */
export class AfterNextFrame {
  readonly #frame: NextFrame;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(work: () => void) {
    this.#frame = new NextFrame(() => {
      clearTimeout(this.#timer);
      this.#timer = setTimeout(work);
    });
  }

  request(): void {
    this.#frame.request();
  }

  cancel(): void {
    this.#frame.cancel();
    clearTimeout(this.#timer);
  }
}
