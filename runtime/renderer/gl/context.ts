import type { GL } from "./shaders.ts";

/** What drivers without a graphics card call themselves. */
const SOFTWARE = /swiftshader|llvmpipe|softpipe|software|basic render/i;

function open(canvas: HTMLCanvasElement, antialias: boolean): GL | null {
  const options = { alpha: false, depth: false, stencil: false, antialias };
  return (canvas.getContext("webgl2", options) ?? canvas.getContext("webgl", options)) as GL | null;
}

let hasCard: boolean | undefined;

/**
 * Whether a graphics card draws the stage; null when nothing can. Asked with a small context of its own, since what the
 * browser says about slow drivers leaves out the one that it brings along.
 */
export function findGraphicsCard(): boolean | null {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 1;
  const gl = open(canvas, false);
  if (!gl) return null;
  const info = gl.getExtension("WEBGL_debug_renderer_info");
  hasCard = !SOFTWARE.test(String(gl.getParameter(info ? info.UNMASKED_RENDERER_WEBGL : gl.RENDERER)));
  // Browsers allow few contexts at a time.
  gl.getExtension("WEBGL_lose_context")?.loseContext();
  return hasCard;
}

/** Smooth edges cost little on a graphics card and much without one. */
export const openContext = (canvas: HTMLCanvasElement): GL | null =>
  open(canvas, hasCard ?? findGraphicsCard() ?? false);
