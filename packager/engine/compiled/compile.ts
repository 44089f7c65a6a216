import type { CompiledProjectData } from "#runtime/engine/compiled-data.ts";
import type { StoredProject, StoredTarget } from "#runtime/serialise/stored.ts";
import { GAMEPAD_MARK } from "#runtime/stage/gamepad/project-hints.ts";
import { getAdapter } from "../adapter.ts";

/** A camera that never shows anything. */
const noVideo = {
  enableVideo: async () => {},
  disableVideo() {},
  getFrame: () => null,
};

/** Scripts leave the project; what it says about controllers stays. */
function keepGamepadComments(data: CompiledProjectData, { targets }: StoredProject): void {
  for (const [i, target] of (data.targets as StoredTarget[]).entries()) {
    const own = Object.entries(targets[i]?.comments ?? {}).filter(([, { text }]) => text?.includes(GAMEPAD_MARK));
    target.comments = { ...target.comments, ...Object.fromEntries(own) };
  }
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
    // Only foreign extensions may look for the rest.
    if (urls.length > 0 && typeof document !== "undefined") {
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
    keepGamepadComments(data, project);
    return data;
  } finally {
    for (const cleanUp of cleanUps.reverse()) cleanUp();
  }
}
