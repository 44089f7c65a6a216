const text = (bytes: Uint8Array, start: number, end: number) => String.fromCharCode(...bytes.subarray(start, end));

const PNG_SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];

/** Whether an animation control chunk stands before the end of the picture. */
export function isAnimatedPNG(bytes: Uint8Array): boolean {
  if (!PNG_SIGNATURE.every((byte, index) => bytes[index] === byte)) return false;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let position = PNG_SIGNATURE.length;
  while (position + 8 <= bytes.length) {
    const next = position + 12 + view.getUint32(position);
    const type = text(bytes, position + 4, position + 8);
    if (next > bytes.length || type === "IEND") return false;
    if (type === "acTL") return true;
    position = next;
  }
  return false;
}

/** More than one byte that begins a frame, wherever it stands: rather an unneeded match than a picture that stops. */
function isAnimatedGIF(bytes: Uint8Array): boolean {
  if (!["GIF87a", "GIF89a"].includes(text(bytes, 0, 6))) return false;
  const first = bytes.indexOf(0x2c);
  return first !== -1 && bytes.indexOf(0x2c, first + 1) !== -1;
}

function isAnimatedWebP(bytes: Uint8Array): boolean {
  if (bytes.length < 16 || text(bytes, 0, 4) !== "RIFF" || text(bytes, 8, 12) !== "WEBP") return false;
  const content = new TextDecoder("latin1").decode(bytes.subarray(12));
  return content.includes("ANIM") || content.includes("ANMF");
}

const tests: Record<string, (bytes: Uint8Array) => boolean> = {
  "image/png": isAnimatedPNG,
  "image/gif": isAnimatedGIF,
  "image/webp": isAnimatedWebP,
};

/** A file that cannot be read counts as not animated. */
export async function isAnimatedImageFile(file: Blob): Promise<boolean> {
  if (file.type === "image/apng") return true;
  const test = Object.hasOwn(tests, file.type) ? tests[file.type] : null;
  if (!test) return false;
  try {
    return test(new Uint8Array(await file.arrayBuffer()));
  } catch {
    return false;
  }
}
