/** Begins the element that describes the whole recording. Its size follows, and stands in the file's first bytes. */
const INFO = [0x15, 0x49, 0xa9, 0x66];
const HEAD = 4096;

/** Of as many bytes as the first one has leading zeros, and one more; behind these zeros and a one is the value. */
function readSize(bytes: Uint8Array<ArrayBuffer>, start: number): { size: number; length: number } {
  const length = Math.clz32(bytes[start]!) - 23;
  const digits = bytes.subarray(start + 1, start + length);
  return { length, size: digits.reduce((value, byte) => value * 256 + byte, bytes[start]! & (0xff >> length)) };
}

/** Browsers write WebM without its length, so that players can neither show it nor go to a place in it. */
export async function withDuration(video: Blob, milliseconds: number): Promise<Blob> {
  const bytes = new Uint8Array(await video.slice(0, HEAD).arrayBuffer());
  const found = bytes.findIndex((_, i) => INFO.every((byte, k) => bytes[i + k] === byte));
  if (found < 0) return video;
  const start = found + INFO.length;
  const { length, size } = readSize(bytes, start);
  const end = start + length + size;

  const duration = new DataView(new ArrayBuffer(11));
  duration.setUint32(0, 0x44898800);
  duration.setFloat64(3, milliseconds);
  const newSize = new DataView(new ArrayBuffer(8));
  newSize.setUint8(0, 1);
  newSize.setUint32(4, size + duration.byteLength);
  return new Blob([video.slice(0, start), newSize, video.slice(start + length, end), duration, video.slice(end)], {
    type: video.type,
  });
}
