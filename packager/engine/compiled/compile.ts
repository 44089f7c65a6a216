import type { CompiledProjectData } from "#runtime/engine/compiled-data.ts";
import type { VideoProvider } from "#runtime/io/video.ts";
import { extensionsOf } from "#runtime/serialise/index.ts";
import type { StoredProject, StoredTarget } from "#runtime/serialise/stored.ts";
import { getDefaultAxisMappings, getDefaultButtonMappings } from "#runtime/stage/gamepad/mappings.ts";
import { GAMEPAD_MARK, hintsOfProject } from "#runtime/stage/gamepad/project-hints.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { getAdapter } from "../adapter.ts";

/** A camera that never shows anything. */
const noVideo: VideoProvider = {
  enableVideo: async () => noVideo,
  disableVideo: () => {},
  getFrame: () => null,
};

/** Of the controllers that browsers know best; others take as many of the mappings as they have use for. */
const STANDARD = { buttons: 17, axes: 4 };

/** Scripts leave the project, and with them the keys that controllers would press. So it has to say what these do. */
function keepGamepadMappings(data: CompiledProjectData, { targets }: StoredProject, vm: VirtualMachine): void {
  const index = targets.findIndex(({ isStage }) => isStage);
  const stage = (data.targets as StoredTarget[])[index];
  if (!stage) return;
  const hints = hintsOfProject(vm);
  let comments = Object.entries(targets[index]!.comments ?? {}).filter(([, { text }]) => text?.includes(GAMEPAD_MARK));
  if (!hints.importedSettings) {
    const axes = getDefaultAxisMappings(hints, STANDARD.axes);
    const buttons = getDefaultButtonMappings(hints, STANDARD.buttons);
    const place = { blockId: null, x: 0, y: 0, width: 200, height: 200, minimized: true };
    comments = [["gamepad", { ...place, text: JSON.stringify({ axes, buttons }) + GAMEPAD_MARK }]];
  }
  stage.comments = { ...stage.comments, ...Object.fromEntries(comments) };
}

/** Turns all scripts of a project into texts, on a machine that nobody sees and that is gone afterwards. */
export async function compileProject(
  project: StoredProject,
  warpTimer: boolean,
  allowedCode: readonly string[],
): Promise<CompiledProjectData> {
  const urls = Object.values(project.extensionURLs ?? {});
  if (urls.length > 0 && !(await getAdapter().mayRunExtensions(urls))) {
    throw new Error("The scripts cannot be compiled: the project's extensions are not allowed to run.");
  }
  const { AudioEngine, BitmapAdapter, Renderer, VirtualMachine, ZorbelStorage } = await import("#runtime/index.ts");
  const vm = new VirtualMachine();
  const cleanUps: (() => void)[] = [() => vm.quit()];
  try {
    vm.attachStorage(new ZorbelStorage());
    // Only foreign extensions may look for the rest. Those of the gallery need no address in the project.
    const { ids } = extensionsOf(project.targets, project);
    const hasForeign = [...ids].some((id) => !vm.extensionManager.isBuiltinExtension(id));
    if (hasForeign && typeof document !== "undefined") {
      const canvas = document.createElement("canvas");
      const renderer = new Renderer(canvas, -240, 240, -180, 180);
      cleanUps.push(() => renderer.destroy());
      vm.attachRenderer(renderer);
      vm.attachV2BitmapAdapter(new BitmapAdapter());
      if (typeof AudioContext === "function") {
        const engine = new AudioEngine();
        cleanUps.push(() => engine.dispose());
        vm.attachAudioEngine(engine);
      }
    }
    vm.setVideoProvider(noVideo);
    Object.assign(vm.securityManager, {
      getSandboxMode: () => "unsandboxed",
      canLoadExtensionFromProject: () => true,
      canRunCustomCode: (code: string) => allowedCode.includes(code),
    });
    vm.setCompilerOptions({ enabled: true, warpTimer });
    const data = await vm.compileProjectFromJSON(project);
    keepGamepadMappings(data, project, vm);
    return data;
  } finally {
    for (const cleanUp of cleanUps.reverse()) cleanUp();
  }
}
