import type { Runtime } from "./runtime.ts";

/** However often a project wants to step in a frame, the page gets a turn after so many milliseconds. */
const LONGEST_FRAME = 500;

/** Clones of clones can double with every step, so the frames that they may fill are shorter. */
const LONGEST_FOR_CLONES = 250;

/** Above this rate, timers of a page are too coarse. */
const FASTEST_INTERVAL = 250;
const DISPLAY_INTERVAL = 1000 / 60;

/** Nothing must have happened for so many milliseconds before the loop rests: what follows a change late still counts. */
const REST_AFTER = 2000;

const hasDisplayFrames = (): boolean => typeof requestAnimationFrame === "function";
const isPageHidden = (): boolean => typeof document !== "undefined" && document.hidden;

/** Calls `callback` with the next display frame; returns what prevents it. */
function nextDisplayFrame(callback: () => void): () => void {
  if (hasDisplayFrames()) {
    const handle = requestAnimationFrame(callback);
    return () => cancelAnimationFrame(handle);
  }
  const timer = setTimeout(callback, DISPLAY_INTERVAL);
  return () => clearTimeout(timer);
}

/** Calls `callback` again and again, once per display frame; returns what ends it. */
function eachDisplayFrame(callback: () => void): () => void {
  let cancel = nextDisplayFrame(function frame() {
    cancel = nextDisplayFrame(frame);
    callback();
  });
  return () => cancel();
}

/** As often as possible, yet with room for events in between. */
function eachTurn(callback: () => void): () => void {
  let runs = true;
  if (typeof setImmediate === "function") {
    const turn = (): void => {
      if (!runs) return;
      callback();
      setImmediate(turn);
    };
    setImmediate(turn);
    return () => {
      runs = false;
    };
  }
  // Timers of a page wait at least 4 ms, messages do not.
  const channel = new MessageChannel();
  channel.port1.onmessage = () => {
    if (!runs) return;
    callback();
    channel.port2.postMessage(null);
  };
  channel.port2.postMessage(null);
  return () => {
    runs = false;
    channel.port1.close();
  };
}

/** Steps the runtime and draws the stage, each at its own rate. A change while running restarts it. */
export class FrameLoop {
  /** Steps per second; 0 is one per display frame. */
  framerate = 30;
  opsPerFrame = 1;
  interpolation = false;
  private ends: (() => void)[] = [];
  /** How long the last step and the last picture took, in milliseconds. */
  private readonly took = { step: 0, draw: 0 };
  /**
   * Ends the steps while there is nothing to do, until `wake` is called. Only for those who see to it that whatever changes
   * the project from outside does so.
   */
  mayRest = false;
  isResting = false;
  /** Something has happened since the last step. */
  private isUsed = false;
  private lastUse = 0;
  private lastStep = 0;
  /** When the steps under way began; they are never late while there are none. */
  private stepsBegan = Number.POSITIVE_INFINITY;
  private lastDraw = 0;
  /** Set while a display frame is awaited. */
  private cancelDraw: (() => void) | null = null;

  constructor(private readonly runtime: Runtime) {}

  /** False when a frame takes so long that the page hardly gets a turn. */
  get keepsUp(): boolean {
    return this.took.step + this.took.draw < LONGEST_FRAME;
  }

  /** True when the last frame was long, or the steps under way have held the page for long already. */
  get isLate(): boolean {
    const { step, draw } = this.took;
    return Math.max(step + draw, performance.now() - this.stepsBegan) > LONGEST_FOR_CLONES;
  }

  get isRunning(): boolean {
    return this.isResting || this.ends.length > 0;
  }

  setFramerate(framerate: number): void {
    this.framerate = framerate;
    this.restart();
  }

  setOpsPerFrame(opsPerFrame: number): void {
    this.opsPerFrame = opsPerFrame;
    this.restart();
  }

  setInterpolation(interpolation: boolean): void {
    this.interpolation = interpolation;
    this.restart();
  }

  start(): void {
    if (this.isRunning) return;
    this.lastStep = this.lastUse = performance.now();
    this.openSound(true);
    this.run();
  }

  private run(): void {
    const { runtime, framerate } = this;
    this.lastDraw = performance.now();
    if (framerate === 0) {
      runtime.currentStepTime = DISPLAY_INTERVAL;
      this.ends = [eachDisplayFrame(() => this.stepAndDraw())];
      return;
    }
    const stepTime = 1000 / framerate;
    runtime.currentStepTime = stepTime;
    if (framerate <= FASTEST_INTERVAL) {
      const timer = setInterval(() => this.step(), stepTime);
      this.ends = [() => clearInterval(timer)];
    } else {
      this.ends = [
        eachTurn(() => {
          if (performance.now() - this.lastStep >= stepTime) this.step();
        }),
      ];
    }
  }

  stop(): void {
    this.endSteps();
    this.isResting = false;
    this.cancelDraw?.();
    this.cancelDraw = null;
  }

  private endSteps(): void {
    for (const end of this.ends) end();
    this.ends = [];
  }

  /** Something happens, or may happen soon. A loop that rests makes its next step at once, if that is due. */
  wake(): void {
    this.isUsed = true;
    if (!this.isResting) return;
    this.isResting = false;
    this.openSound(true);
    this.runtime.passTime();
    if (this.framerate === 0) {
      this.run();
      return;
    }
    const wait = this.lastStep + 1000 / this.framerate - performance.now();
    const first = setTimeout(
      () => {
        this.run();
        this.step();
      },
      Math.max(0, wait),
    );
    this.ends = [() => clearTimeout(first)];
  }

  private restIfIdle(): void {
    const now = performance.now();
    if (this.isUsed || !this.mayRest || !this.runtime.isIdle) this.lastUse = now;
    this.isUsed = false;
    if (now - this.lastUse < REST_AFTER || this.ends.length === 0) return;
    this.endSteps();
    this.isResting = true;
    this.openSound(false);
  }

  private openSound(isNeeded: boolean): void {
    const { audioEngine } = this.runtime;
    if (audioEngine) audioEngine.isNeeded = isNeeded;
  }

  private restart(): void {
    if (!this.isRunning) return;
    this.stop();
    this.start();
  }

  step(): void {
    this.lastStep = performance.now();
    if (this.interpolation) this.runtime.renderer?.rememberPositions();
    this.stepOften();
    this.drawSoon();
    this.restIfIdle();
  }

  private stepOften(): void {
    const start = performance.now();
    this.stepsBegan = start;
    for (let i = 0; i < this.opsPerFrame; i++) {
      this.runtime._step();
      this.took.step = performance.now() - start;
      if (this.took.step > LONGEST_FRAME) break;
    }
    this.stepsBegan = Number.POSITIVE_INFINITY;
  }

  /** Asks for a display frame only when there is something to draw, so that an idle page rests. */
  private drawSoon(): void {
    if (this.cancelDraw || !this.runtime.renderer?.needsDraw) return;
    this.cancelDraw = nextDisplayFrame(() => {
      this.cancelDraw = null;
      this.draw();
    });
  }

  /** Frame rate 0: the step time is what passes between two pictures. */
  private stepAndDraw(): void {
    const now = performance.now();
    const passed = now - this.lastDraw;
    // After a hidden or frozen page, one long gap must not count as a step.
    if (passed > 0 && passed < 1000) this.runtime.currentStepTime = passed;
    this.lastDraw = now;
    this.stepOften();
    const { renderer } = this.runtime;
    if (renderer?.needsDraw && !isPageHidden()) this.measureDraw(() => renderer.draw());
    this.restIfIdle();
  }

  private measureDraw(draw: () => void): void {
    const start = performance.now();
    draw();
    this.took.draw = performance.now() - start;
  }

  private draw(): void {
    const { renderer, currentStepTime } = this.runtime;
    if (!renderer || isPageHidden()) return;
    const part = this.interpolation ? Math.min(1, (performance.now() - this.lastStep) / currentStepTime) : undefined;
    this.measureDraw(() => renderer.draw(part));
    if (this.interpolation || renderer.isAnimating) this.drawSoon();
  }
}
