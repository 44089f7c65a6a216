import { Renderer } from "#runtime/renderer/index.ts";
import { VideoProvider } from "#runtime/stage/camera.ts";
import { BitmapAdapter } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Size } from "#widgets/geometry.ts";

/** The renderer of this window. It is made once and stays with the runtime, however often the stage is built anew. */
export function openRenderer(
  vm: VirtualMachine,
  stage: Size,
  onHighQualityPenChanged: (isOn: boolean) => void,
): Renderer {
  const renderer = (vm.renderer as Renderer | null) ?? createRenderer(vm, stage, onHighQualityPenChanged);
  vm.attachV2BitmapAdapter(new BitmapAdapter());
  return renderer;
}

function createRenderer(vm: VirtualMachine, { width, height }: Size, onHighQualityPenChanged: (isOn: boolean) => void) {
  const canvas = document.createElement("canvas");
  const renderer = new Renderer(canvas, -width / 2, width / 2, -height / 2, height / 2);
  vm.attachRenderer(renderer);
  vm.setVideoProvider(new VideoProvider());
  renderer.draw();
  renderer.on("UseHighQualityRenderChanged", onHighQualityPenChanged);
  return renderer;
}
