import { getSvgSize } from "../svg/index.ts";

/** Segments of a JPEG that tell its size. */
const isJpegFrame = (marker: number): boolean =>
  marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc;

function jpegSize(view: DataView): [number, number] {
  for (let at = 2; at + 9 < view.byteLength; ) {
    if (view.getUint8(at) !== 0xff) break;
    if (isJpegFrame(view.getUint8(at + 1))) return [view.getUint16(at + 7), view.getUint16(at + 5)];
    at += 2 + view.getUint16(at + 2);
  }
  return [0, 0];
}

/** The three kinds of WebP files keep it in three places. */
function webpSize(view: DataView): [number, number] {
  const kind = view.getUint8(15);
  if (kind === 0x58) return [1 + (view.getUint32(23, true) >>> 8), 1 + (view.getUint32(26, true) >>> 8)];
  if (kind === 0x20) return [view.getUint16(26, true) & 0x3fff, view.getUint16(28, true) & 0x3fff];
  const bits = view.getUint32(21, true);
  return [1 + (bits & 0x3fff), 1 + ((bits >>> 14) & 0x3fff)];
}

/** Width and height in pixels as a picture's first bytes tell them; needs no page. [0, 0] when they don't. */
export function imageSize(data: Uint8Array, format: string): [number, number] {
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  if (format === "svg") return getSvgSize(new TextDecoder().decode(data));
  if (format === "jpg") return jpegSize(view);
  if (data.byteLength < 26) return [0, 0];
  if (format === "png") return [view.getUint32(16), view.getUint32(20)];
  if (format === "gif") return [view.getUint16(6, true), view.getUint16(8, true)];
  if (format === "webp" && data.byteLength >= 30) return webpSize(view);
  if (format === "bmp") return [view.getInt32(18, true), Math.abs(view.getInt32(22, true))];
  return [0, 0];
}
