import { coreBlocks } from "../blocks/index.ts";
import { scriptCompiler } from "../compiler/index.ts";
import { Runtime } from "../engine/runtime.ts";
import type { MachineEvents, RuntimeEvents } from "../events.ts";
import { ExtensionManager } from "../extensions/manager.ts";
import { extensionCategories } from "../extensions/palette.ts";
import { FontManager } from "../fonts/font-manager.ts";
import type { CloudProvider } from "../io/cloud.ts";
import type { VideoProvider } from "../io/video.ts";
import { freeCommentsToXml, variableToXml } from "../model/block-xml.ts";
import type { AudioEngineLike, BitmapAdapterLike, RendererLike, StorageLike } from "../model/host.ts";
import type { Target } from "../model/target.ts";
import type { WorkspaceEvent } from "../model/workspace-events.ts";
import { bringBuiltinsBack, loadCostume, openSound, SoundsReady } from "../serialise/index.ts";
import { Emitter } from "../util/emitter.ts";
import { type Messages, setMessages } from "../util/messages.ts";

/** The editor's side of the runtime: its life, what is attached to it, and what the editor shows. */
export class MachineBase extends Emitter<MachineEvents> {
  readonly runtime = new Runtime();
  readonly extensionManager: ExtensionManager;
  /** Free for the editor; the runtime never touches it. */
  initialized = false;
  private locale = "en";

  constructor() {
    super();
    const { runtime } = this;
    for (const blocks of coreBlocks) runtime.registerBlocks(blocks);
    runtime.compiler = scriptCompiler;
    runtime.fontManager = new FontManager(() => runtime.renderer);
    runtime.fontManager.on("change", () => runtime.emitProjectChanged());
    this.extensionManager = new ExtensionManager(this);
    runtime.extensionManager = this.extensionManager;
    runtime.getBlocksXML = (target) => extensionCategories(runtime._blockInfo, target);
    runtime.relay = (event, values) => {
      // Emitted before its listener exists: the blocks area comes before the editor around it.
      if (event !== "ZORBEL_BLOCKS_READY") return (this as Emitter<RuntimeEvents>).emit(event, ...values);
      queueMicrotask(() => (this as Emitter<RuntimeEvents>).emit(event, ...values));
      return false;
    };
    runtime.on("TARGETS_UPDATE", () => this.emitTargetsUpdate(false));
    // Both are added to and removed from workspaces by identity.
    this.blockListener = this.blockListener.bind(this);
    this.flyoutBlockListener = this.flyoutBlockListener.bind(this);
    this.monitorBlockListener = this.monitorBlockListener.bind(this);
  }

  get renderer(): RendererLike | null {
    return this.runtime.renderer;
  }

  get storage(): StorageLike | null {
    return this.runtime.storage;
  }

  get editingTarget(): Target | null {
    return this.runtime.editingTarget;
  }

  get securityManager(): ExtensionManager["securityManager"] {
    return this.extensionManager.securityManager;
  }

  get metadata(): Runtime["metadata"] {
    return this.runtime.metadata;
  }

  set metadata(metadata: Runtime["metadata"]) {
    this.runtime.metadata = metadata;
  }

  /** For what takes its time: tells later whether the project that is open now is still there. */
  rememberProject(): () => boolean {
    const stage = this.runtime.getTargetForStage();
    return () => this.runtime.getTargetForStage() === stage;
  }

  // ---- life ----

  /** 30 frames per second, which is the start value anyway. */
  setCompatibilityMode(_flag: boolean): void {
    this.runtime.setFramerate(30);
  }

  /** Starts the frame loop; nothing happens when it runs already. */
  start(): void {
    this.runtime.start();
  }

  /** Stops everything and leaves no timer behind, so that a process can end. */
  quit(): void {
    this.runtime.quit();
  }

  /** Empties the runtime. */
  clear(): void {
    this.runtime.dispose();
    this.emitTargetsUpdate(false);
  }

  // ---- attachments, in any order and again ----

  attachStorage(storage: StorageLike): void {
    this.runtime.storage = storage;
  }

  attachRenderer(renderer: RendererLike): void {
    const { runtime } = this;
    if (runtime.renderer === renderer) return;
    const originals = runtime.targets.filter(({ isOriginal }) => isOriginal);
    // The numbers of the old skins mean others to the new renderer.
    for (const { sprite } of originals) sprite.freeSkins();
    runtime.takeRenderer(renderer);
    runtime.fontManager.updateRenderer();
    for (const target of runtime.targets) target.drawableID = null;
    // Drawables come from back to front, so that each stands before the last.
    for (const target of [runtime.getTargetForStage(), ...runtime.drawOrder]) target?.initDrawable();
    for (const target of originals) void this.showCostumes(target);
  }

  /** Makes the skins anew; a costume that cannot be drawn shows a stand-in. */
  protected async showCostumes(target: Target): Promise<void> {
    const { runtime } = this;
    await Promise.all(
      target.getCostumes().map(async (costume) => {
        if (costume.asset) await loadCostume(costume.md5ext, costume, runtime);
      }),
    );
    for (const clone of target.sprite.clones) clone.updateAllDrawableProperties();
  }

  attachAudioEngine(engine: AudioEngineLike): void {
    const { runtime } = this;
    if (runtime.audioEngine === engine) return;
    runtime.audioEngine = engine;
    for (const target of runtime.targets) {
      target.soundChannel?.dispose();
      target.soundChannel = engine.createChannel();
      target.applySoundSettings();
      if (!target.isOriginal) continue;
      target.sprite.soundBank = engine.createSoundBank();
      void this.openSounds(target);
    }
  }

  protected async openSounds(target: Target): Promise<void> {
    const { soundBank } = target.sprite;
    const ready = new SoundsReady();
    await Promise.all(target.getSounds().map((sound) => openSound(sound, this.runtime, soundBank, ready)));
  }

  attachV2BitmapAdapter(adapter: BitmapAdapterLike): void {
    this.runtime.v2BitmapAdapter = adapter;
    adapter.setStageSize?.(this.runtime.stageWidth, this.runtime.stageHeight);
  }

  setVideoProvider(provider: VideoProvider): void {
    this.runtime.ioDevices.video.setProvider(provider);
  }

  setCloudProvider(provider: CloudProvider | null): void {
    this.runtime.ioDevices.cloud.setProvider(provider);
  }

  /** Extension blocks show their texts in this language. */
  async setLocale(locale: string, messages: Messages): Promise<void> {
    this.locale = locale;
    setMessages(locale, messages);
    await this.extensionManager.refreshBlocks();
  }

  getLocale(): string {
    return this.locale;
  }

  // ---- running ----

  greenFlag(): void {
    this.runtime.greenFlag();
  }

  stopAll(): void {
    this.runtime.stopAll();
  }

  setPaused(flag: boolean): void {
    this.runtime.pauseControl.setPaused(flag);
  }

  isPaused(): boolean {
    return this.runtime.pauseControl.isPaused();
  }

  setTurboMode(flag: boolean): void {
    this.runtime.setTurboMode(flag);
  }

  setFramerate(framerate: number): void {
    this.runtime.setFramerate(framerate);
  }

  setOpsPerFrame(count: number): void {
    this.runtime.setOpsPerFrame(count);
  }

  getOpsPerFrame(): number {
    return this.runtime.getOpsPerFrame();
  }

  setInterpolation(flag: boolean): void {
    this.runtime.setInterpolation(flag);
  }

  setRuntimeOptions(options: Parameters<Runtime["setRuntimeOptions"]>[0]): void {
    this.runtime.setRuntimeOptions(options);
  }

  setCompilerOptions(options: Parameters<Runtime["setCompilerOptions"]>[0]): void {
    this.runtime.setCompilerOptions(options);
  }

  setStageSize(width: number, height: number): void {
    this.runtime.setStageSize(width, height);
  }

  /** Shows or hides the grid over the backdrop. */
  triggerCoordinate(visible = false): void {
    this.runtime.coordinateGrid.show(visible);
  }

  setCoordinateFontSize(pixels: number): void {
    this.runtime.coordinateGrid.setFontSize(pixels);
  }

  storeProjectOptions(): void {
    this.runtime.storeProjectOptions();
    // They stand in a comment of the stage.
    if (this.editingTarget?.isStage) this.refreshWorkspace();
  }

  requestUpdateMonitor(update: Parameters<Runtime["requestUpdateMonitor"]>[0]): boolean {
    return this.runtime.requestUpdateMonitor(update);
  }

  getLabelForOpcode(opcode: string): ReturnType<Runtime["getLabelForOpcode"]> {
    return this.runtime.getLabelForOpcode(opcode);
  }

  addAddonBlock(block: Parameters<Runtime["addAddonBlock"]>[0]): void {
    this.runtime.addAddonBlock(block);
  }

  getAddonBlock(procedureCode: string): ReturnType<Runtime["getAddonBlock"]> {
    return this.runtime.getAddonBlock(procedureCode);
  }

  /** Hands input to a device: "keyboard", "mouse", "mouseWheel", "userData", "video" or "cloud". */
  postIOData(device: string, data: object): void {
    const devices = this.runtime.ioDevices as unknown as Record<string, { postData?(data: object): void } | undefined>;
    if (Object.hasOwn(devices, device)) devices[device]?.postData?.(data);
    this.runtime.frameLoop.wake();
  }

  // ---- edits that are still under way ----

  /** Pictures that are still being encoded, sounds that are still being worked out. */
  readonly pendingEdits = new Set<Promise<void>>();

  /** For whoever reads the project: afterwards it holds what the editor shows, down to the letter typed last. */
  async settleEdits(): Promise<void> {
    this.runtime.flushWorkspace();
    await Promise.all(this.pendingEdits);
  }

  // ---- the edited target and its workspace ----

  /** For a clone its sprite: what is written into a clone, such as comments, goes with it. */
  setEditingTarget(targetId: string): void {
    const target = this.runtime.getTargetById(targetId)?.sprite.clones[0];
    if (!target) return;
    const former = this.editingTarget;
    this.runtime.setEditingTarget(target);
    this.emitTargetsUpdate(false);
    if (this.editingTarget !== former) this.refreshWorkspace();
    else this.emit("workspaceUpdate", { xml: this.workspaceXml(), isSelectedAgain: true });
  }

  /** The scripts of a target as the workspace takes them. */
  workspaceXml(target = this.editingTarget): string {
    if (!target) return "";
    const stage = this.runtime.getTargetForStage();
    const variables = Object.values(target.variables).map((variable) => variableToXml(variable, !target.isStage));
    if (stage && stage !== target) {
      variables.unshift(...Object.values(stage.variables).map((variable) => variableToXml(variable, false)));
    }
    const { blocks, comments } = target;
    const scripts = blocks.getScripts().map((id) => blocks.blockToXML(id, comments));
    const parts = ["<variables>", ...variables, "</variables>", ...scripts, freeCommentsToXml(comments)];
    return `<xml xmlns="http://www.w3.org/1999/xhtml">${parts.join("")}</xml>`;
  }

  /** The workspace may skip XML that it shows already. */
  refreshWorkspace(): void {
    if (this.editingTarget) this.emit("workspaceUpdate", { xml: this.workspaceXml() });
  }

  /** The workspace draws blocks and toolbox anew, even if the XML is the same. */
  emitWorkspaceUpdate(): void {
    if (this.editingTarget) this.emit("workspaceUpdate", { xml: this.workspaceXml(), rebuild: true });
  }

  /** Set while updates wait: whether there was one, and whether it has changed the project. */
  private waitingUpdate: { isDue: boolean; projectChanged: boolean } | null = null;

  /** Does many changes of which the editor hears only in the end. */
  asOneUpdate(change: () => void): void {
    if (this.waitingUpdate) {
      change();
      return;
    }
    const waiting = { isDue: false, projectChanged: false };
    this.waitingUpdate = waiting;
    try {
      change();
    } finally {
      this.waitingUpdate = null;
      if (waiting.isDue) this.emitTargetsUpdate(waiting.projectChanged);
    }
  }

  emitTargetsUpdate(projectChanged = true): void {
    if (this.waitingUpdate) {
      this.waitingUpdate.isDue = true;
      this.waitingUpdate.projectChanged ||= projectChanged;
      return;
    }
    const targetList = this.runtime.targets.filter((target) => target.isOriginal).map((target) => target.toListEntry());
    this.emit("targetsUpdate", { targetList, editingTarget: this.editingTarget?.id ?? null });
    if (projectChanged) this.runtime.emitProjectChanged();
  }

  /** Main workspace -> blocks of the editing target. */
  blockListener(event: WorkspaceEvent): void {
    const blocks = this.editingTarget?.blocks;
    blocks?.blocklyListen(event);
    if (event.type !== "create") return;
    bringBuiltinsBack(
      this.runtime,
      (event.ids ?? []).flatMap((id) => blocks?.getBlock(id)?.opcode ?? []),
    );
  }

  flyoutBlockListener(event: WorkspaceEvent): void {
    this.runtime.flyoutBlocks.blocklyListen(event);
  }

  /** Both containers hear of the palette's blocks; a click there is the flyout's, or it would start and stop them. */
  monitorBlockListener(event: WorkspaceEvent): void {
    if (event.type !== "ui") this.runtime.monitorBlocks.blocklyListen(event);
  }

  clearFlyoutBlocks(): void {
    this.runtime.flyoutBlocks.clear();
  }

  /** Tells those who wait for the code area that it now shows the target. */
  reportWorkspaceShown(targetId: string): void {
    this.runtime.emit("WORKSPACE_SHOWN", targetId);
  }

  handleExtensionButtonPress(data: string): void {
    this.extensionManager.pressButton(data);
  }

  /** Compiled source of the script whose top block has that id; empty when there is none. */
  getBlockCompiledSource(blockId: string): string {
    return this.runtime.getCompiledSource(blockId);
  }

  // ---- devices that connect ----

  scanForPeripheral(extensionId: string): void {
    this.runtime.peripherals.get(extensionId)?.scan();
  }

  connectPeripheral(extensionId: string, peripheralId: string): void {
    this.runtime.peripherals.get(extensionId)?.connect(peripheralId);
  }

  disconnectPeripheral(extensionId: string): void {
    this.runtime.peripherals.get(extensionId)?.disconnect();
  }

  getPeripheralIsConnected(extensionId: string): boolean {
    return this.runtime.peripherals.get(extensionId)?.isConnected() ?? false;
  }
}
