/*
 * Gives a component the renderer of the virtual machine, creating it from the stage size in the
 * store if there is none yet. Creation also attaches the renderer and the video provider and
 * starts reporting the pen quality to the store. Reuse skips all that, so no second listener is
 * added.
 */
import { useState } from "react";
import { Renderer } from "#runtime/renderer/index.ts";
import { VideoProvider } from "#runtime/stage/camera.ts";
import { BitmapAdapter } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Size } from "#widgets/geometry.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { setHighQualityPenState } from "../../reducers/pq.ts";

/** The renderer of this window. It is made once and stays with the runtime, however often the stage is built anew. */
export function useRenderer(vm: VirtualMachine): Renderer {
  const { dispatch, getState } = useEditorStore();
  const [renderer] = useState(() => {
    const { customStageSize } = getState().zorbelGui;
    const opened =
      (vm.renderer as Renderer | null) ??
      createRenderer(vm, customStageSize, (isOn) => dispatch(setHighQualityPenState(isOn)));
    // Runs for a reused renderer too, unlike the setup in createRenderer.
    vm.attachV2BitmapAdapter(new BitmapAdapter());
    return opened;
  });
  return renderer;
}

function createRenderer(vm: VirtualMachine, { width, height }: Size, onHighQualityPenChanged: (isOn: boolean) => void) {
  const canvas = document.createElement("canvas");
  // The origin is the centre of the stage: 480 by 360 spans -240 to 240 and -180 to 180.
  const renderer = new Renderer(canvas, -width / 2, width / 2, -height / 2, height / 2);
  vm.attachRenderer(renderer);
  vm.setVideoProvider(new VideoProvider());
  renderer.draw();
  renderer.on("UseHighQualityRenderChanged", onHighQualityPenChanged);
  return renderer;
}
