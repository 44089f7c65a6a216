import { Emitter } from "../util/emitter.ts";
import type { Timer } from "../util/timer.ts";
import { leaveCompiled } from "./compiled-stack.ts";
import type { Runtime } from "./runtime.ts";
import { STATUS_DONE, STATUS_PROMISE_WAIT } from "./status.ts";
import type { Thread } from "./thread.ts";

/** These go on while paused, since running scripts wait for them; so do clicked scripts. */
const startsWhilePaused = new Set([
  "event_whenbackdropswitchesto",
  "event_whenbroadcastreceived",
  "control_start_as_clone",
]);

interface Frozen {
  /** The clock of all waits, when the thread was frozen or last brought up to date. */
  time: number;
  /** What the thread gets back. */
  status: number;
}

/** One pause for all who ask for it. Raises "change" with the new state, and "step". */
export class PauseControl extends Emitter<{ change: [isPaused: boolean]; step: [] }> {
  private paused = false;
  private since = 0;
  private readonly frozen = new Map<Thread, Frozen>();
  /** The thread that a breakpoint stopped in, or that the next single step runs. */
  private running: Thread | null = null;
  private stepping = false;
  /** The sound takes its time to stop and to go on, and must do so in order. */
  private sound: Promise<unknown> = Promise.resolve();

  constructor(private readonly runtime: Runtime) {
    super();
  }

  isPaused(): boolean {
    return this.paused;
  }

  getRunningThread(): Thread | null {
    return this.running?.status === STATUS_DONE ? null : this.running;
  }

  /** Pausing once more also freezes the scripts that were started since. */
  setPaused(paused: boolean): void {
    const { runtime } = this;
    const isChange = this.paused !== paused;
    this.paused = paused;
    if (isChange) {
      this.emit("change", paused);
      runtime.emit(paused ? "RUNTIME_PAUSED" : "RUNTIME_UNPAUSED");
      this.sound = this.sound.then(() => this.switchSound(paused)).catch(() => {});
    }
    if (paused) this.freezeAll();
    else if (isChange) this.resume();
  }

  /** Ends the pause for a start from the beginning: nobody finishes the frame that it interrupted. */
  end(): void {
    this.running = null;
    this.setPaused(false);
  }

  private switchSound(isOff: boolean): Promise<void> | undefined {
    const { audioEngine } = this.runtime;
    if (!audioEngine) return undefined;
    audioEngine.isPaused = isOff;
    return isOff ? audioEngine.audioContext?.suspend() : audioEngine.audioContext?.resume();
  }

  private freezeAll(): void {
    const { currentMSecs, ioDevices, sequencer, threads } = this.runtime;
    if (!ioDevices.clock._paused) this.since = currentMSecs;
    ioDevices.clock.pause();
    for (const thread of threads) this.freeze(thread);
    if (!sequencer.activeThread) return;
    this.running = sequencer.activeThread;
    this.emit("step");
  }

  private resume(): void {
    const { runtime, running } = this;
    runtime.ioDevices.clock.resume();
    this.running = null;
    const moved = new Set<Timer>();
    for (const [thread, { time, status }] of this.frozen) {
      for (const timer of moveTimers(thread, runtime.currentMSecs - time)) moved.add(timer);
      if (thread.status === STATUS_PROMISE_WAIT) thread.status = status;
    }
    this.frozen.clear();
    runtime.bubbles.moveTimers(runtime.currentMSecs - this.since, moved);
    // The frame that a breakpoint or single steps interrupted is completed before the next begins. It may pause again.
    const index = running ? this.indexOf(running) : -1;
    if (index >= 0) runtime.sequencer.finishRound(index);
  }

  /** Where a thread stands in the frame; a script that was started anew has taken its place. */
  private indexOf({ stackClick, target, topBlock, updateMonitor }: Thread): number {
    return this.runtime.threads.findIndex(
      (each) =>
        each.topBlock === topBlock &&
        each.target === target &&
        each.stackClick === stackClick &&
        each.updateMonitor === updateMonitor,
    );
  }

  private freeze(thread: Thread): void {
    if (thread.updateMonitor || thread.status === STATUS_DONE || this.frozen.has(thread)) return;
    this.frozen.set(thread, { time: this.runtime.currentMSecs, status: thread.status });
    thread.status = STATUS_PROMISE_WAIT;
  }

  /** At the start of each frame: a wait that ended meanwhile must not set its thread going. */
  holdThreads(): void {
    for (const [thread, record] of this.frozen) {
      if (thread.status !== STATUS_PROMISE_WAIT && thread.status !== STATUS_DONE) {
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
    const { running } = this;
    if (running) {
      const index = this.indexOf(running);
      if (!this.runBlock(running)) this.running = this.nextThread(index + 1);
    }
    if (!this.running) this.beginFrame();
    // From here on, its blocks can be followed.
    if (this.running?.isCompiled) leaveCompiled(this.running, this.runtime.sequencer.interpreter);
    this.emit("step");
  }

  private runBlock(thread: Thread): boolean {
    const { runtime } = this;
    const record = this.frozen.get(thread);
    if (!record) return false;
    moveTimers(thread, runtime.currentMSecs - record.time);
    record.time = runtime.currentMSecs;
    this.stepping = true;
    const goesOn = runtime.sequencer.stepBlock(thread);
    this.stepping = false;
    if (thread.status !== STATUS_DONE) {
      record.status = thread.status;
      thread.status = STATUS_PROMISE_WAIT;
    }
    return goesOn;
  }

  private nextThread(from: number): Thread | null {
    const { threads } = this.runtime;
    for (let i = from; i < threads.length; i++) {
      const thread = threads[i]!;
      if (thread.updateMonitor) continue;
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
    for (const { isOriginal, sprite } of runtime.targets) {
      if (isOriginal) sprite.soundBank?.advance(currentStepTime / 1000);
    }
    for (const record of this.frozen.values()) record.time += currentStepTime;
    this.stepping = true;
    for (const opcode of Object.keys(runtime._hats)) {
      if (runtime.getIsEdgeActivatedHat(opcode)) runtime.startHats(opcode);
    }
    this.stepping = false;
  }
}

/** Moves the running waits of a thread, and gives their timers. */
function moveTimers(thread: Thread, milliseconds: number): Set<Timer> {
  const timers = new Set<Timer>();
  for (const timer of [
    thread.timer,
    thread.compatibilityStackFrame?.timer,
    thread.peekStackFrame()?.executionContext?.timer,
    thread.peekStackFrame()?.valueContext?.timer,
  ]) {
    if (timer) timers.add(timer);
  }
  for (const timer of timers) timer.startTime += milliseconds;
  return timers;
}
