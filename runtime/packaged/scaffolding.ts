import { AudioEngine } from "../audio/index.ts";
import type { CompiledProjectData } from "../engine/compiled-data.ts";
import { LARGEST_STAGE } from "../engine/project.ts";
import type { SecurityManager } from "../extensions/security-manager.ts";
import { Renderer } from "../renderer/index.ts";
import { VideoProvider } from "../stage/camera.ts";
import { attachKeyboard } from "../stage/keyboard.ts";
import { StageInput } from "../stage/stage-input.ts";
import { ZorbelStorage } from "../storage/storage.ts";
import { BitmapAdapter } from "../svg/index.ts";
import { element } from "../util/element.ts";
import { VirtualMachine } from "../vm.ts";
import { CloudHub, type PackagedProvider } from "./cloud.ts";
import { MonitorLayer } from "./monitors/layer.ts";
import { questionBox } from "./question.ts";
import { styles } from "./styles.ts";

export type ResizeMode = "preserve-ratio" | "stretch" | "dynamic-resize";

const CONTROLS_HEIGHT = 48;

interface CompiledProject {
  /** The bytes of a project file whose sprites have no scripts. */
  assetArchive: Uint8Array;
  projectData: CompiledProjectData;
}

/** Lets go of the files of costumes and sounds, which nobody saves here; pictures and players are made of them. */
function dropFiles({ targets }: VirtualMachine["runtime"]): void {
  for (const target of targets) {
    for (const record of [...target.getCostumes(), ...target.getSounds()]) record.asset = null;
  }
}

/** A project on a page of its own: its machine, its stage and what the player needs. */
export class Scaffolding extends EventTarget {
  width = 480;
  height = 360;
  resizeMode: ResizeMode = "preserve-ratio";
  editableLists = false;
  /** Lets the files of costumes and sounds go once they are loaded. */
  usePackagedRuntime = false;

  readonly vm = new VirtualMachine();
  readonly runtime = this.vm.runtime;
  readonly extensionManager = this.vm.extensionManager;
  readonly storage = new ZorbelStorage();
  renderer!: Renderer;

  private readonly cloud = new CloudHub(this.vm);
  private username = "player";
  private readonly root = element("div", "sc-root");
  private readonly stage = element("div", "sc-stage");
  private readonly overlay = element("div", "sc-overlay");
  private readonly controls = { "top-left": element("div", ""), "top-right": element("div", "") };
  private readonly controlsBar = element("div", "sc-controls", ...Object.values(this.controls));
  private input!: StageInput;

  setup(): void {
    const { height, overlay, runtime, vm, width } = this;
    const canvas = element("canvas", "sc-canvas");
    // As large as it will be, unless buttons take some of the room.
    const size = this.fit({ width: innerWidth, height: innerHeight });
    canvas.width = Math.round(size.width * devicePixelRatio);
    canvas.height = Math.round(size.height * devicePixelRatio);
    // Showing it costs time, most of all where pictures are drawn without a graphics card, and there is nothing to see yet.
    canvas.style.visibility = "hidden";
    const sides = [-width / 2, width / 2, -height / 2, height / 2] as const;
    this.renderer = new Renderer(canvas, ...sides, [size.width, size.height]);
    this.storage.keepAssets = !this.usePackagedRuntime;
    vm.setStageSize(width, height);
    vm.attachStorage(this.storage);
    vm.attachRenderer(this.renderer);
    vm.attachV2BitmapAdapter(new BitmapAdapter());
    vm.setVideoProvider(new VideoProvider());
    if (typeof AudioContext === "function") vm.attachAudioEngine(new AudioEngine());
    overlay.append(new MonitorLayer(vm, () => this.editableLists).root, questionBox(vm));
    this.stage.append(canvas, overlay);
    // Before the page's own, which may say otherwise.
    document.head.prepend(element("style", "", styles));
    this.root.append(this.controlsBar, this.stage);
    // Projects may bring a size along, and some change it while they run.
    runtime.on("STAGE_SIZE_CHANGED", (newWidth, newHeight) => {
      if (newWidth === this.width && newHeight === this.height) return;
      Object.assign(this, { width: newWidth, height: newHeight });
      this.layOut();
    });
    runtime.on("PROJECT_RUN_START", () => this.dispatchEvent(new Event("PROJECT_RUN_START")));
    runtime.on("PROJECT_RUN_STOP", () => this.dispatchEvent(new Event("PROJECT_RUN_STOP")));
    this.input = new StageInput(vm, this.renderer, {
      getDragCanvas: () => null,
      isColorPicking: () => false,
      onColorChosen() {},
      onDragChange() {},
      onPickPoint() {},
    });
    attachKeyboard(vm);
  }

  appendTo(parent: HTMLElement): void {
    parent.append(this.root);
    this.input.attachMouseEvents();
    new ResizeObserver(() => this.layOut()).observe(this.root);
    this.layOut();
  }

  /** The size of the stage in this room. */
  private fit(room: { width: number; height: number }) {
    if (this.resizeMode !== "preserve-ratio") return room;
    const scale = Math.min(room.width / this.width, room.height / this.height);
    return { width: this.width * scale, height: this.height * scale };
  }

  /** Gives the stage its size in the window. */
  private layOut(): void {
    const hasControls = Object.values(this.controls).some(({ childElementCount }) => childElementCount > 0);
    this.controlsBar.hidden = !hasControls;
    const { clientHeight, clientWidth } = this.root;
    const room = {
      width: Math.max(1, clientWidth),
      height: Math.max(1, clientHeight - (hasControls ? CONTROLS_HEIGHT : 0)),
    };
    if (this.resizeMode === "dynamic-resize") {
      // Windows may be larger than any stage, and a hidden frame has no size at all.
      const [width, height] = [Math.min(room.width, LARGEST_STAGE), Math.min(room.height, LARGEST_STAGE)];
      if (width !== this.width || height !== this.height) {
        Object.assign(this, { width, height });
        this.vm.setStageSize(width, height);
      }
    }
    const size = this.fit(room);
    Object.assign(this.stage.style, { width: `${size.width}px`, height: `${size.height}px` });
    this.controlsBar.style.width = `${size.width}px`;
    Object.assign(this.overlay.style, {
      width: `${this.width}px`,
      height: `${this.height}px`,
      transform: `scale(${size.width / this.width}, ${size.height / this.height})`,
    });
    this.renderer.resize(size.width, size.height);
    this.input.updateRect();
  }

  /** Bytes of a project file, or of its `project.json`. */
  async loadProject(data: unknown): Promise<void> {
    await this.vm.loadProject(data);
    this.afterLoad();
  }

  /** A project whose scripts were compiled when it was packaged. */
  async loadCompiledProject({ assetArchive, projectData }: CompiledProject): Promise<void> {
    await this.vm.loadProject(assetArchive);
    this.runtime.installCompiledProjectData(projectData);
    this.afterLoad();
  }

  private afterLoad(): void {
    if (this.usePackagedRuntime) dropFiles(this.runtime);
    this.renderer.canvas.style.visibility = "";
    this.vm.setCloudProvider(this.cloud);
    if (this.runtime.hasCloudData()) this.cloud.open(this.username);
    this.renderer.draw();
    this.layOut();
  }

  start(): void {
    this.vm.start();
    this.greenFlag();
  }

  greenFlag(): void {
    this.vm.start();
    this.vm.greenFlag();
  }

  stopAll(): void {
    this.vm.stopAll();
  }

  setUsername(name: string): void {
    this.username = name;
    this.vm.postIOData("userData", { username: name });
  }

  /** As "#rrggbb". */
  setAccentColor(colour: string): void {
    this.root.style.setProperty("--sc-accent", colour);
    // Desktop shells are too old to mix colours.
    this.root.style.setProperty("--sc-accent-glow", `${colour}59`);
  }

  addControlButton({ element: button, where }: { element: HTMLElement; where: "top-left" | "top-right" }): void {
    this.controls[where].append(button);
    this.layOut();
  }

  /** Lays something over the stage, measured in its units. */
  addOverlay(layer: HTMLElement): void {
    this.overlay.append(layer);
  }

  setExtensionSecurityManager(members: Partial<SecurityManager>): void {
    Object.assign(this.vm.securityManager, members);
  }

  addCloudProvider(provider: PackagedProvider): void {
    this.cloud.add(provider);
  }

  /** Null leaves the variable to the project alone. */
  addCloudProviderOverride(name: string, provider: PackagedProvider | null): void {
    this.cloud.override(name, provider);
  }
}
