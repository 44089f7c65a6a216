import type { RuntimeEvents } from "../events.ts";
import type { ExtensionRecord } from "../extensions/records.ts";
import { Clock } from "../io/clock.ts";
import { Cloud } from "../io/cloud.ts";
import type { Peripheral } from "../io/device-link.ts";
import { Keyboard } from "../io/keyboard.ts";
import { Microphone } from "../io/microphone.ts";
import { Mouse } from "../io/mouse.ts";
import { MouseWheel } from "../io/mouse-wheel.ts";
import { UserData } from "../io/user-data.ts";
import { Video } from "../io/video.ts";
import { Blocks } from "../model/blocks.ts";
import { duplicateTarget } from "../model/duplicate.ts";
import type { RendererLike, RuntimeHost } from "../model/host.ts";
import type { Target } from "../model/target.ts";
import { SCALAR, type Variable } from "../model/variable.ts";
import type { ProjectOptions } from "../options.ts";
import { clamp } from "../util/numbers.ts";
import { Bubbles } from "./bubbles.ts";
import { FrameLoop } from "./frame-loop.ts";
import { MonitorBlocks, Monitors, type MonitorUpdate } from "./monitors.ts";
import { PauseControl } from "./pause.ts";
import { Questions } from "./questions.ts";
import { ScriptState } from "./scripts.ts";
import { Sequencer } from "./sequencer.ts";
import { VariableUses } from "./variable-uses.ts";

/** Timers can wait no longer, and no page steps faster. */
const framerates = { slowest: 0.001, fastest: 10_000 };
/** More would keep the page from ever answering. */
const MOST_OPS_PER_FRAME = 1000;

/** The editor's kit of blocks, as far as the runtime uses it. */
export interface BlockKit {
  VERSION?: string;
  Events?: { flush?(): void };
}

/** The engine: it runs the scripts of the open project frame by frame. */
export class Runtime extends ScriptState implements RuntimeHost {
  /** Records of loaded extensions. */
  _blockInfo: ExtensionRecord[] = [];

  readonly sequencer = new Sequencer(this);
  readonly frameLoop = new FrameLoop(this);
  readonly pauseControl = new PauseControl(this);

  /** Clock of all waits; it stands still during a frame. */
  currentMSecs = this.now();
  readonly stepClock = (): number => this.currentMSecs;
  /** Length of a frame in milliseconds. */
  currentStepTime = 1000 / 30;
  /** Something is to be drawn, so the frame ends after the present round. */
  redrawRequested = false;
  private targetsChanged = false;
  /** Some hat's condition was tested in this frame. */
  private isWatching = false;
  private isRunningProject = false;
  /** Top blocks of the scripts that glow in the code area. */
  glowingScripts: ReadonlySet<string> = new Set();

  readonly flyoutBlocks = new Blocks(this, true);
  readonly monitors = new Monitors(this);
  readonly monitorBlocks = new MonitorBlocks(this);
  readonly variableUses = new VariableUses(this);
  readonly bubbles = new Bubbles(this);
  readonly questions = new Questions(this);
  /** For the counter blocks of old projects. */
  counter = 0;
  zorbelBlocks: BlockKit | null = null;
  zorbelBlocksVersion: string | null = null;
  debug = false;
  /** A guard of the editor; nothing in the engine depends on it. */
  enforcePrivacy = true;
  testingApparatus: { report(sourceText: string): void } | null = null;

  readonly ioDevices = {
    clock: new Clock(() => this.now()),
    cloud: new Cloud(this),
    keyboard: new Keyboard((names) => {
      // A hat that was given this key just now must hear it; what is open in fields or being drawn stays open.
      this.zorbelBlocks?.Events?.flush?.();
      for (const key of [...names, "any"]) this.startHats("event_whenkeypressed", { KEY_OPTION: key });
    }),
    mouse: new Mouse(this, (target) => {
      const opcode = target.isStage ? "event_whenstageclicked" : "event_whenthisspriteclicked";
      this.startHats(opcode, undefined, target);
    }),
    mouseWheel: new MouseWheel((key) => {
      this.startHats("event_whenkeypressed", { KEY_OPTION: key });
    }),
    microphone: new Microphone(this),
    userData: new UserData(),
    video: new Video(this),
  };
  readonly cloudOptions = this.ioDevices.cloud.options;
  /** Devices that connect, by extension id. */
  readonly peripherals = new Map<string, Peripheral>();

  /** Gets every event too, so that the editor can listen in one place. */
  relay: (<Name extends keyof RuntimeEvents>(event: Name, values: RuntimeEvents[Name]) => boolean) | null = null;
  /** One palette category per loaded extension. Injected with the extension manager. */
  getBlocksXML: (target?: Target | null) => { id: string; xml: string }[] = () => [];

  override emit<Name extends keyof RuntimeEvents>(event: Name, ...values: RuntimeEvents[Name]): boolean {
    this.frameLoop?.wake();
    const heard = super.emit(event, ...values);
    return this.relay?.(event, values) || heard;
  }

  // ---- frames ----

  /** One tick. */
  _step(): void {
    this.passTime();
    this.ioDevices.video.step();
    this.ioDevices.microphone.step();
    this.isWatching = false;
    for (const opcode of Object.keys(this._hats)) {
      if (this._hats[opcode]!.edgeActivated && this.startHats(opcode).length > 0) this.isWatching = true;
    }
    this.redrawRequested = false;
    this.sequencer.stepThreads();
    if (!this.pauseControl.isPaused()) this.bubbles.step();
    this.questions.step();
    this.updateGlows();
    this.updateRunState();
    this.ranThisFrame = [];
    if (this.targetsChanged) {
      this.targetsChanged = false;
      this.emit("TARGETS_UPDATE", false);
    }
    this.monitors.refresh();
  }

  /** Brings the clock of all waits up to date. */
  passTime(): void {
    const now = this.now();
    if (!this.pauseControl.isPaused()) this.audioEngine?.passTime((now - this.currentMSecs) / 1000);
    this.currentMSecs = now;
  }

  /** Nothing runs, and nothing can begin or look different by itself. Extensions of others do what they like. */
  get isIdle(): boolean {
    const { bubbles, extensionManager, ioDevices, monitors, renderer, threads } = this;
    return (
      threads.length === 0 &&
      !(this.isWatching || this.glowsChanged || this.targetsChanged) &&
      !(ioDevices.video.isOn || ioDevices.microphone.isListening) &&
      !(bubbles.areTimed || monitors.areLive || renderer?.isAnimating) &&
      !extensionManager.hasForeign
    );
  }

  /** The clock behind `currentMSecs`. It goes on when the computer's is set back, or a short wait would take hours. */
  now(): number {
    return Math.floor(performance.timeOrigin + performance.now());
  }

  start(): void {
    if (this._steppingInterval !== null) return;
    this.frameLoop.start();
    this.emit("RUNTIME_STARTED");
  }

  /** Stops everything and leaves no timer behind; the project stays. */
  quit(): void {
    this.stopAll();
    // Whoever waits for the end of the project hears of it, since no further step will tell.
    this.updateRunState();
    this.frameLoop.stop();
    this.emit("RUNTIME_STOPPED");
  }

  /** Null exactly while the frame loop stands still. */
  get _steppingInterval(): true | null {
    return this.frameLoop.isRunning ? true : null;
  }

  requestRedraw(): void {
    this.redrawRequested = true;
    this.frameLoop.wake();
  }

  requestTargetsUpdate(target: Target): void {
    if (target.isOriginal) this.targetsChanged = true;
    this.frameLoop.wake();
  }

  private updateRunState(): void {
    const isRunning = this.threads.length - this._getMonitorThreadCount(this.threads) > 0;
    // A script that began and ended within the frame ran too.
    if ((isRunning || this.ranThisFrame.length > 0) && !this.isRunningProject) {
      this.isRunningProject = true;
      this.emit("PROJECT_RUN_START");
    }
    if (!isRunning && this.isRunningProject) {
      this.isRunningProject = false;
      this.emit("PROJECT_RUN_STOP");
    }
  }

  private updateGlows(): void {
    if (!this.glowsChanged) return;
    // What ran only in this frame ends its glow in the next.
    this.glowsChanged = this.ranThisFrame.length > 0;
    const { editingTarget } = this;
    const glowing = new Set<string>();
    for (const threads of [this.threads, this.ranThisFrame]) {
      for (const { target, topBlock, blockContainer, updateMonitor } of threads) {
        if (target === editingTarget && !updateMonitor && !blockContainer.forceNoGlow) glowing.add(topBlock);
      }
    }
    for (const id of this.glowingScripts) if (!glowing.has(id)) this.emit("SCRIPT_GLOW_OFF", { id });
    for (const id of glowing) if (!this.glowingScripts.has(id)) this.emit("SCRIPT_GLOW_ON", { id });
    this.glowingScripts = glowing;
  }

  glowBlock(id: string, isGlowing: boolean): void {
    this.emit(isGlowing ? "BLOCK_GLOW_ON" : "BLOCK_GLOW_OFF", { id });
  }

  /** Shows a reporter's value at its block, when that belongs to the editing target. */
  visualReport(
    blockId: string,
    value: unknown,
    target: Target | undefined = this.sequencer.activeThread?.target,
  ): void {
    if (!target || target === this.editingTarget) this.emit("VISUAL_REPORT", { id: blockId, value });
  }

  // ---- scripts ----

  /** Ends a pause first. */
  greenFlag(): void {
    this.pauseControl.end();
    this.flushWorkspace();
    this.stopAll();
    this.ioDevices.clock.resetProjectTimer();
    this.questions.answer = "";
    for (const target of this.targets) target.edgeValues.clear();
    this.startHats("event_whenflagclicked");
    this.emit("PROJECT_START");
  }

  /** Ends all scripts and sounds; clones go. */
  stopAll(): void {
    for (const thread of this.threads) this.stopThread(thread);
    this.removeDoneThreads();
    this.removeClones();
    for (const target of [...this.targets]) target.onStopAll();
    this.emit("PROJECT_STOP_ALL");
  }

  override takeRenderer(renderer: RendererLike): void {
    super.takeRenderer(renderer);
    renderer.onAltered = () => this.frameLoop.wake();
    this.ioDevices.video.forgetRenderer();
    this.bubbles.drawAnew();
  }

  // ---- targets ----

  /**
   * Where the project sets no limit, the machine does: nobody could stop it any more. Clones of clones can double their
   * number within a step, so for them the step under way counts, too.
   */
  override clonesAvailable(original?: Target): boolean {
    if (!super.clonesAvailable()) return false;
    if (Number.isFinite(this.runtimeOptions.maxClones)) return true;
    return this.frameLoop.keepsUp && !(original?.isOriginal === false && this.frameLoop.isLate);
  }

  fireTargetWasCreated(target: Target, original?: Target): void {
    if (original) this.inheritCompiledProjectData(target, original);
    this.emit("targetWasCreated", target, original);
  }

  fireTargetWasRemoved(target: Target): void {
    this.removeCompiledProjectDataForTarget(target);
    this.emit("targetWasRemoved", target);
  }

  override setEditingTarget(target: Target | null): void {
    // Late edits belong to the target that was edited.
    if (target !== this.editingTarget) this.emit("EDITING_ENDS");
    this.flushWorkspace();
    super.setEditingTarget(target);
    this.glowsChanged = true;
  }

  override removeTarget(target: Target): void {
    this.stopForTarget(target);
    super.removeTarget(target);
  }

  duplicateTarget(target: Target): Promise<Target> {
    return duplicateTarget(target, this);
  }

  /** Empties the runtime; attachments stay. */
  dispose(): void {
    this.emit("EDITING_ENDS");
    this.flushWorkspace();
    const hadProject = this.targets.length > 0;
    const hadCloudData = this.hasCloudData();
    this.stopAll();
    // The next project begins as after a start.
    this.pauseControl.end();
    this.ioDevices.clock.resetProjectTimer();
    this.questions.answer = "";
    for (const target of this.targets) {
      target.sprite.freeSkins();
      target.dispose();
    }
    this.targets = [];
    this.editingTarget = null;
    this.ioDevices.cloud.requestCloseConnection();
    this.audioEngine?.closeMicrophone();
    this.clearCompiledProjectData();
    this.monitors.clear();
    // The palette stays as it is, and tells by itself which of its blocks go with the project.
    this.flyoutBlocks.resetCache();
    this.counter = 0;
    this._cloneCounter = 0;
    this.extensionStorage = {};
    // Before the first project, the settings are those that the program around the runtime has chosen.
    if (hadProject) this.resetOptions();
    if (hadCloudData) this.emit("HAS_CLOUD_DATA_UPDATE", false);
  }

  // ---- cloud variables ----

  getNumberOfCloudVariables(): number {
    return this.ioDevices.cloud.variables().length;
  }

  canAddCloudVariable(): boolean {
    return this.getNumberOfCloudVariables() < this.cloudOptions.limit;
  }

  hasCloudData(): boolean {
    return this.getNumberOfCloudVariables() > 0;
  }

  makeCloudVariable(variable: Variable): void {
    const stage = this.getTargetForStage();
    if (stage?.variables[variable.id] !== variable) {
      // A project that is just being read; it tells of its cloud data when it is in.
      variable.isCloud = true;
      return;
    }
    if (variable.type !== SCALAR || !this.canAddCloudVariable()) return;
    variable.isCloud = true;
    // First the event: only then is there a provider for the first one.
    if (this.getNumberOfCloudVariables() === 1) this.emit("HAS_CLOUD_DATA_UPDATE", true);
    this.ioDevices.cloud.requestCreateVariable(variable);
  }

  // ---- monitors ----

  getMonitorState(): Monitors["state"] {
    return this.monitors.state;
  }

  requestAddMonitor(monitor: MonitorUpdate): void {
    this.frameLoop.wake();
    this.monitors.add(monitor);
  }

  /** Fields that hold nothing keep the old value; false when there is no such monitor. */
  requestUpdateMonitor(update: MonitorUpdate): boolean {
    this.frameLoop.wake();
    return this.monitors.update(update);
  }

  // ---- settings of the frame loop ----

  /** Steps per second. Negative ones become 1; 0 is one per display frame; what is no number is ignored. */
  setFramerate(framerate: number): void {
    if (!Number.isFinite(framerate)) return;
    const { slowest, fastest } = framerates;
    this.frameLoop.setFramerate(framerate < 0 ? 1 : framerate === 0 ? 0 : clamp(framerate, slowest, fastest));
    this.emit("FRAMERATE_CHANGED", this.frameLoop.framerate);
  }

  setOpsPerFrame(count: number): void {
    if (!Number.isFinite(count)) return;
    this.frameLoop.setOpsPerFrame(clamp(Math.round(count), 1, MOST_OPS_PER_FRAME));
    this.emit("OPSPERFRAME_CHANGED", this.frameLoop.opsPerFrame);
  }

  getOpsPerFrame(): number {
    return this.frameLoop.opsPerFrame;
  }

  setInterpolation(flag: boolean): void {
    this.frameLoop.setInterpolation(Boolean(flag));
    this.emit("INTERPOLATION_CHANGED", this.frameLoop.interpolation);
  }

  _generateAllProjectOptions(): Required<ProjectOptions> {
    return {
      framerate: this.frameLoop.framerate,
      opsPerFrame: this.frameLoop.opsPerFrame,
      runtimeOptions: { ...this.runtimeOptions },
      interpolation: this.frameLoop.interpolation,
      turbo: this.turboMode,
      hq: this.renderer?.useHighQualityRender ?? false,
      width: this.stageWidth,
      height: this.stageHeight,
    };
  }

  protected applyFrameOptions({ framerate, opsPerFrame, interpolation }: ProjectOptions): void {
    if (typeof framerate === "number") this.setFramerate(framerate);
    if (typeof opsPerFrame === "number") this.setOpsPerFrame(opsPerFrame);
    if (typeof interpolation === "boolean") this.setInterpolation(interpolation);
  }

  // ---- editor ----

  /** Once per window. */
  attachBlocks(kit: BlockKit): void {
    this.zorbelBlocks = kit;
    this.zorbelBlocksVersion = kit.VERSION ?? null;
  }

  /** The palette's label of an extension block; nothing for others. */
  getLabelForOpcode(opcode: string): { category: "extension"; label: string } | undefined {
    return this.extensionManager.getLabelForOpcode(opcode);
  }

  /** Edits that the code area or the paint editor have not delivered yet come in now. */
  flushWorkspace(): void {
    this.emit("EDITS_WANTED");
    this.zorbelBlocks?.Events?.flush?.();
  }

  setEnforcePrivacy(flag: boolean): void {
    this.enforcePrivacy = flag;
  }

  get currentQuestion(): string | null {
    return this.questions.current;
  }
}
