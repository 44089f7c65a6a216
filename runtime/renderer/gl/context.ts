import type { GL } from "./shaders.ts";

export function openContext(canvas: HTMLCanvasElement): GL | null {
  const open = (options: WebGLContextAttributes) =>
    (canvas.getContext("webgl2", options) ?? canvas.getContext("webgl", options)) as GL | null;
  const options = { alpha: false, depth: false, stencil: false };
  // Smooth edges cost little on a graphics card and much without one.
  return (
    open({ ...options, antialias: true, failIfMajorPerformanceCaveat: true }) ?? open({ ...options, antialias: false })
  );
}
