/*
 * Puts the project's canvas on the page and keeps its displayed size in step with the layout. The
 * canvas lives outside the components, and the renderer that draws on it is attached to the
 * virtual machine, so both outlast a single mount.
 */
import { useEffect } from "react";
import { Renderer } from "#runtime/renderer/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { STAGE_DIMENSION_DEFAULTS, type StageDisplaySize } from "../../lib/layout-constants.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { Box } from "../box/box.tsx";
import { DOMElementRenderer } from "../dom-element-renderer/dom-element-renderer.tsx";
import styles from "./stage-wrapper.module.css";

interface Props {
  isEmbedded: boolean;
  isFullScreen: boolean;
  isRendererSupported: boolean;
  isRtl: boolean;
  loading: boolean;
  stageSize: StageDisplaySize;
  vm: VirtualMachine;
}

/** One canvas for the life of the page. */
let canvas: HTMLCanvasElement | null = null;

/** The picture of the running project. */
export function StageWrapper({ isRendererSupported, stageSize, vm }: Props) {
  return (
    <Box className={styles.stageWrapper}>
      <Box className={styles.stageCanvasWrapper}>{isRendererSupported && <Stage stageSize={stageSize} vm={vm} />}</Box>
    </Box>
  );
}

function Stage({ stageSize, vm }: Pick<Props, "stageSize" | "vm">) {
  const size = useEditorState((state) => state.zorbelGui.customStageSize);
  const drawn = STAGE_DIMENSION_DEFAULTS[stageSize];
  // Sizes without a fixed scale give a width to fill. With a drawn width of 240, a stage of 480 by
  // 360 gets the scale 0.5 and is shown at 240 by 180.
  const scale = "scale" in drawn ? drawn.scale : drawn.width / size.width;
  const width = Math.round(size.width * scale);
  const height = Math.round(size.height * scale);
  canvas ??= document.createElement("canvas");

  // The stage's coordinates have their origin in the middle: a width of 480 runs from -240 to 240.
  // A renderer that is already attached is kept, so a new mount does not build a second one on the
  // same canvas.
  useEffect(() => {
    if (vm.runtime.renderer) return;
    vm.attachRenderer(new Renderer(canvas!, -size.width / 2, size.width / 2, -size.height / 2, size.height / 2));
  }, [vm, size]);
  // Stands after the effect that attaches the renderer, since effects run in order and the first
  // pass needs it here.
  useEffect(() => {
    vm.runtime.renderer?.resize(width, height);
    vm.runtime.renderer?.draw();
  }, [vm, width, height]);

  return <DOMElementRenderer domElement={canvas} style={{ width, height }} />;
}
