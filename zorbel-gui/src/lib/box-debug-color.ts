// A generator of its own, so that a box keeps its colour from one load of the page to the next.
let w = 601;
let z = 987654321;

/** From 0.5 to 1.5. */
function nextRandom(): number {
  z = (36969 * (z & 65535) + (z >> 16)) | 0;
  w = (18000 * (w & 65535) + (w >> 16)) | 0;
  return (((z << 16) + w) | 0) / 4294967296 + 1;
}

const channel = () => Math.max(Math.trunc(100 * nextRandom()) % 256, 1);

/** The next background colour for showing where layout boxes lie. */
export function boxDebugColor(): string {
  const [red, green, blue] = [channel(), channel(), channel()];
  return `rgb(${red},${green},${blue})`;
}
