import { settledWithin } from "../util/settled-within.ts";
import { addButtons } from "./buttons.ts";
import { LocalStorageProvider, type PackagedProvider, WebSocketProvider } from "./cloud.ts";
import { FIRST_PROGRESS, loadProject } from "./load-project.ts";
import { Scaffolding } from "./scaffolding.ts";
import type { PageOptions, PageSettings } from "./settings.ts";
import { loadStageFonts } from "./stage-fonts.ts";

/** How long the project waits for the page's extensions, in milliseconds. It waits by itself for those that it uses. */
const EXTENSIONS_TIME = 1000;

const NO_GRAPHICS =
  "This project needs WebGL, which this browser does not offer. Try another browser, switch on graphics acceleration in its settings, or restart the computer.";

type Addons = { run(scaffolding: Scaffolding, options: Record<string, boolean>): void };

const byId = (id: string): HTMLElement => document.getElementById(id)!;

/** Shows the first failure; the page has one place for it. */
function handleError(error: unknown): void {
  console.error(error);
  const screen = byId("error");
  if (!screen.hidden) return;
  screen.hidden = false;
  byId("error-message").textContent = String(error);
  const stack = (error as Error | null)?.stack || "no stack";
  byId("error-stack").textContent = `${stack}\nUser agent: ${navigator.userAgent}`;
}

function setProgress(progress: number): void {
  const bar = document.getElementById("loading-inner");
  if (bar) bar.style.width = `${progress * 100}%`;
}

function connectCloud(scaffolding: Scaffolding, { cloudHosts, options }: PageSettings): void {
  const { cloudVariables, projectId } = options;
  const { custom, mode } = cloudVariables;
  const made = new Map<string, PackagedProvider | null>();
  const providerFor = (wanted: string): PackagedProvider | null => {
    if (!made.has(wanted)) {
      const provider =
        wanted === "ws"
          ? new WebSocketProvider(cloudHosts, projectId)
          : wanted === "local"
            ? new LocalStorageProvider(`cloudvariables:${projectId}`)
            : null;
      made.set(wanted, provider);
      if (provider) scaffolding.addCloudProvider(provider);
    }
    return made.get(wanted)!;
  };
  if (mode !== "custom") providerFor(mode);
  else for (const [name, own] of Object.entries(custom)) scaffolding.addCloudProviderOverride(name, providerFor(own));
}

function applyOptions({ runtime, renderer }: Scaffolding, options: PageOptions): void {
  const { compiler, fencing, framerate, highQualityPen, interpolation, maxClones, miscLimits, turbo } = options;
  runtime.applyOptions({
    framerate,
    interpolation,
    turbo,
    hq: highQualityPen,
    runtimeOptions: { fencing, maxClones, miscLimits },
  });
  runtime.setCompilerOptions({ enabled: compiler.enabled, warpTimer: compiler.warpTimer });
  // A guard of the editor, for which extensions look.
  runtime.setEnforcePrivacy(false);
  renderer.setMaxTextureDimension(options.maxTextureDimension);
}

function publish(scaffolding: Scaffolding): void {
  const { renderer, runtime, vm } = scaffolding;
  const { audioEngine, ioDevices, v2BitmapAdapter: bitmapAdapter } = runtime;
  const parts = { audioEngine, bitmapAdapter, videoProvider: ioDevices.video.provider };
  Object.assign(globalThis, { scaffolding, vm, Zorbel: { vm, renderer, ...parts } });
  // Each extension puts a `Zorbel` of its own in that place.
  runtime.on("CREATE_UNSANDBOXED_EXTENSION_API", (api) => Object.assign(api, parts));
}

/** Desktop shells of one kind leave links to the page; only what belongs to the web leaves it. */
function guardDesktopWindow(): void {
  const { nw } = globalThis as { nw?: any };
  if (!nw) return;
  const openOutside = (_frame: unknown, url: string, policy: { ignore(): void }) => {
    policy.ignore();
    if (/^(https?|mailto):/i.test(url)) nw.Shell.openExternal(url);
  };
  for (const type of ["new-win-policy", "navigation"]) nw.Window.get().on(type, openOutside);
  document.addEventListener("keyup", ({ key }) => {
    if (key === "Escape" && document.fullscreenElement) void document.exitFullscreen();
  });
}

/** Builds the page's project out of its settings. */
export function boot(settings: PageSettings): void {
  try {
    start(settings);
  } catch (error) {
    handleError(error);
  }
}

function start(settings: PageSettings): void {
  setProgress(FIRST_PROGRESS);
  const scaffolding = new Scaffolding();
  const { runtime, vm } = scaffolding;
  const { options } = settings;
  const isPrivate = options.extensionsPrivateZorbelContext;
  Object.assign(scaffolding, {
    width: options.stageWidth,
    height: options.stageHeight,
    resizeMode: options.resizeMode,
    editableLists: options.monitors.editableLists,
    usePackagedRuntime: options.packagedRuntime,
  });
  scaffolding.setup();
  if (!scaffolding.renderer.gl) throw new Error(NO_GRAPHICS);
  scaffolding.appendTo(byId("app"));
  if (!isPrivate) publish(scaffolding);
  scaffolding.setUsername(options.username.replace(/#/g, () => String(Math.floor(Math.random() * 10))));
  scaffolding.setAccentColor(settings.colours.accent);
  try {
    connectCloud(scaffolding, settings);
  } catch (error) {
    console.error(error);
  }
  addButtons(scaffolding, settings);
  applyOptions(scaffolding, options);
  const { ScaffoldingAddons: addons } = globalThis as { ScaffoldingAddons?: Addons };
  addons?.run(scaffolding, settings.addons);
  scaffolding.setExtensionSecurityManager({
    getSandboxMode: () => "unsandboxed",
    canLoadExtensionFromProject: () => true,
    canFetch: () => true,
    canOpenWindow: () => true,
    canRedirect: () => true,
    canEmbed: () => true,
    canDownload: () => true,
    canRecordAudio: () => true,
    canRecordVideo: () => true,
    canReadClipboard: () => true,
    canNotify: () => true,
    canGeolocate: () => true,
    canRunCustomCode: (code) => settings.allowedCode.includes(code),
    usePrivateUnsandboxedExtensionAPI: () => isPrivate,
  });
  const { extensionManager } = scaffolding;
  for (const [url, source] of Object.entries(settings.extensionScripts)) extensionManager.ownScripts.set(url, source);
  const extensions = settings.extensions.map((url) =>
    extensionManager.loadExtensionURL(url).catch((error) => console.error(error)),
  );
  if (options.closeWhenStopped) {
    runtime.on("PROJECT_RUN_STOP", () => {
      if (!vm.isPaused()) window.close();
    });
    // What stands still in a pause has told already that it does not run.
    runtime.on("PROJECT_STOP_ALL", () => {
      if (vm.isPaused()) window.close();
    });
  }
  guardDesktopWindow();
  try {
    // In a block, where it may give these names to things of its own.
    new Function("scaffolding", "vm", `{${settings.customScript}\n}`)(scaffolding, vm);
  } catch (error) {
    handleError(error);
  }
  const fonts = loadStageFonts();
  // What the author has chosen comes before what the project names; one that does not answer holds nobody up.
  void settledWithin(EXTENSIONS_TIME, Promise.all(extensions))
    .then(() => run(scaffolding, settings, fonts))
    .catch(handleError);
}

async function run(scaffolding: Scaffolding, { options, project }: PageSettings, fonts: Promise<void>): Promise<void> {
  await loadProject(scaffolding, project, setProgress);
  await fonts;
  setProgress(1);
  byId("loading").hidden = true;
  // The system's sound takes a while to open, for which the first picture need not wait.
  requestAnimationFrame(() => setTimeout(() => void scaffolding.runtime.audioEngine?.audioContext));
  if (options.autoplay) {
    scaffolding.start();
    return;
  }
  const launch = byId("launch");
  launch.hidden = false;
  launch.focus();
  const begin = () => {
    launch.hidden = true;
    scaffolding.start();
  };
  launch.addEventListener("click", begin, { once: true });
  launch.addEventListener("keydown", ({ key }) => {
    if (key === "Enter" || key === " ") launch.click();
    // The ring is for players who come back to it with the keyboard.
    if (key === "Tab") launch.classList.add("was-left");
  });
}
