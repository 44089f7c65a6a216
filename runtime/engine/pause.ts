import type { Target } from "../model/target.ts";
import { Emitter } from "../util/emitter.ts";
import type { Timer } from "../util/timer.ts";
import type { Runtime } from "./runtime.ts";
import { STATUS_DONE, STATUS_PROMISE_WAIT } from "./status.ts";
import type { Thread } from "./thread.ts";

/** These go on while paused, since running scripts wait for them; so do clicked scripts. */
const startsWhilePaused = new Set(["event_whenbroadcastreceived", "control_start_as_clone"]);

interface Frozen {
  /** The clock of all waits, when the thread was frozen or last brought up to date. */
  time: number;
  /** What the thread gets back. */
  status: number;
}

/** One pause for all who ask for it. Raises "change" with the new state, and "step". */
export class PauseControl extends Emitter<{ change: [isPaused: boolean]; step: [] }> {
  private paused = false;
  private readonly frozen = new Map<Thread, Frozen>();
  /** The thread that a breakpoint stopped in, or that the next single step runs. */
  private running: Thread | null = null;
  private stepping = false;

  constructor(private readonly runtime: Runtime) {
    super();
  }

  isPaused(): boolean {
    return this.paused;
  }

  getRunningThread(): Thread | null {
    return this.running;
  }

  setPaused(paused: boolean): void {
    const { runtime } = this;
    const changed = this.paused !== paused;
    this.paused = paused;
    if (paused) {
      runtime.ioDevices.clock.pause();
      for (const thread of runtime.threads) this.freeze(thread);
      const { activeThread } = runtime.sequencer;
      if (activeThread) {
        this.running = activeThread;
        this.emit("step");
      }
    }
    if (!changed) return;
    const { audioContext } = runtime.audioEngine ?? {};
    void (paused ? audioContext?.suspend() : audioContext?.resume());
    this.emit("change", paused);
    runtime.emit(paused ? "RUNTIME_PAUSED" : "RUNTIME_UNPAUSED");
    if (!paused) this.resume();
  }

  private resume(): void {
    const { runtime } = this;
    runtime.ioDevices.clock.resume();
    const { running } = this;
    this.running = null;
    for (const [thread, { time, status }] of this.frozen) {
      shiftTimers(thread, runtime.currentMSecs - time);
      if (thread.status === STATUS_PROMISE_WAIT) thread.status = status;
    }
    this.frozen.clear();
    // The frame that a breakpoint or single steps interrupted is completed before the next begins.
    const index = running ? runtime.threads.indexOf(running) : -1;
    if (index >= 0) runtime.sequencer.finishRound(index);
  }

  private freeze(thread: Thread): void {
    if (thread.updateMonitor || thread.status === STATUS_DONE || this.frozen.has(thread)) return;
    this.frozen.set(thread, { time: this.runtime.currentMSecs, status: thread.status });
    thread.status = STATUS_PROMISE_WAIT;
  }

  /** At the start of each frame: a wait that ended meanwhile must not set its thread going. */
  holdThreads(): void {
    for (const [thread, record] of this.frozen) {
      if (thread.status === STATUS_DONE) this.frozen.delete(thread);
      else if (thread.status !== STATUS_PROMISE_WAIT) {
        record.status = thread.status;
        thread.status = STATUS_PROMISE_WAIT;
      }
    }
  }

  countFrozen(threads: readonly Thread[]): number {
    return this.paused ? threads.filter((thread) => this.frozen.has(thread)).length : 0;
  }

  mayStart(opcode: string): boolean {
    return (
      !this.paused || startsWhilePaused.has(opcode) || (this.stepping && this.runtime.getIsEdgeActivatedHat(opcode))
    );
  }

  /** Scripts that a single step starts wait for their own steps. */
  scriptsStarted(threads: readonly Thread[]): void {
    if (this.stepping) for (const thread of threads) this.freeze(thread);
  }

  /** Runs one block, or begins a new frame. */
  singleStep(): void {
    const { runtime, running } = this;
    if (running) {
      const index = runtime.threads.indexOf(running);
      if (!this.runBlock(running)) this.running = this.nextThread(index + 1);
    }
    if (!this.running) this.beginFrame();
    this.emit("step");
  }

  private runBlock(thread: Thread): boolean {
    const { sequencer, currentMSecs } = this.runtime;
    const record = this.frozen.get(thread);
    if (!record) return false;
    shiftTimers(thread, currentMSecs - record.time);
    record.time = currentMSecs;
    this.stepping = true;
    sequencer.activeThread = thread;
    let goesOn = false;
    try {
      goesOn = sequencer.stepBlock(thread);
    } finally {
      this.stepping = false;
      sequencer.activeThread = null;
      if (thread.status !== STATUS_DONE) {
        record.status = thread.status;
        thread.status = STATUS_PROMISE_WAIT;
      }
    }
    return goesOn;
  }

  /** Compiled scripts cannot be stepped; they stand until the pause ends. */
  private nextThread(from: number): Thread | null {
    const { threads } = this.runtime;
    for (let i = from; i < threads.length; i++) {
      const thread = threads[i]!;
      if (thread.updateMonitor || thread.isCompiled) continue;
      const status = this.frozen.get(thread)?.status ?? thread.status;
      if (status === STATUS_PROMISE_WAIT || status === STATUS_DONE) continue;
      this.freeze(thread);
      return thread;
    }
    return null;
  }

  /** Timer, sounds and waits move on by one frame. */
  private beginFrame(): void {
    const { runtime } = this;
    const { currentStepTime } = runtime;
    this.running = this.nextThread(0);
    runtime.ioDevices.clock._pausedTime += currentStepTime;
    for (const { sprite } of runtime.targets.filter((target: Target) => target.isOriginal)) {
      sprite.soundBank?.advance(currentStepTime / 1000);
    }
    for (const record of this.frozen.values()) record.time += currentStepTime;
    this.stepping = true;
    for (const opcode of Object.keys(runtime._hats)) {
      if (runtime.getIsEdgeActivatedHat(opcode)) runtime.startHats(opcode);
    }
    this.stepping = false;
  }
}

function shiftTimers(thread: Thread, milliseconds: number): void {
  const timers = new Set<Timer | null | undefined>([
    thread.timer,
    thread.compatibilityStackFrame?.timer,
    thread.peekStackFrame()?.executionContext?.timer,
  ]);
  for (const timer of timers) if (timer) timer.startTime += milliseconds;
}
