import { finishAtOnce, type Steps } from "../util/steps.ts";

const constants = Int32Array.from({ length: 64 }, (_, i) => Math.floor(Math.abs(Math.sin(i + 1)) * 2 ** 32));

const turn = (sum: number, shift: number): number => (sum << shift) | (sum >>> (32 - shift));

/**
 * Mixes one block of 64 bytes, given as 16 little-endian words, into the state. Long sounds have a million blocks: four
 * steps are written out, so that nothing has to be looked up or handed on between them.
 */
function mix(state: Int32Array, words: Int32Array): void {
  const k = constants;
  const w = words;
  let [a, b, c, d] = state as unknown as [number, number, number, number];
  for (let i = 0; i < 16; i += 4) {
    a = (b + turn((a + ((b & c) | (~b & d)) + k[i]! + w[i]!) | 0, 7)) | 0;
    d = (a + turn((d + ((a & b) | (~a & c)) + k[i + 1]! + w[i + 1]!) | 0, 12)) | 0;
    c = (d + turn((c + ((d & a) | (~d & b)) + k[i + 2]! + w[i + 2]!) | 0, 17)) | 0;
    b = (c + turn((b + ((c & d) | (~c & a)) + k[i + 3]! + w[i + 3]!) | 0, 22)) | 0;
  }
  for (let i = 16; i < 32; i += 4) {
    a = (b + turn((a + ((d & b) | (~d & c)) + k[i]! + w[(5 * i + 1) & 15]!) | 0, 5)) | 0;
    d = (a + turn((d + ((c & a) | (~c & b)) + k[i + 1]! + w[(5 * i + 6) & 15]!) | 0, 9)) | 0;
    c = (d + turn((c + ((b & d) | (~b & a)) + k[i + 2]! + w[(5 * i + 11) & 15]!) | 0, 14)) | 0;
    b = (c + turn((b + ((a & c) | (~a & d)) + k[i + 3]! + w[(5 * i + 16) & 15]!) | 0, 20)) | 0;
  }
  for (let i = 32; i < 48; i += 4) {
    a = (b + turn((a + (b ^ c ^ d) + k[i]! + w[(3 * i + 5) & 15]!) | 0, 4)) | 0;
    d = (a + turn((d + (a ^ b ^ c) + k[i + 1]! + w[(3 * i + 8) & 15]!) | 0, 11)) | 0;
    c = (d + turn((c + (d ^ a ^ b) + k[i + 2]! + w[(3 * i + 11) & 15]!) | 0, 16)) | 0;
    b = (c + turn((b + (c ^ d ^ a) + k[i + 3]! + w[(3 * i + 14) & 15]!) | 0, 23)) | 0;
  }
  for (let i = 48; i < 64; i += 4) {
    a = (b + turn((a + (c ^ (b | ~d)) + k[i]! + w[(7 * i) & 15]!) | 0, 6)) | 0;
    d = (a + turn((d + (b ^ (a | ~c)) + k[i + 1]! + w[(7 * i + 7) & 15]!) | 0, 10)) | 0;
    c = (d + turn((c + (a ^ (d | ~b)) + k[i + 2]! + w[(7 * i + 14) & 15]!) | 0, 15)) | 0;
    b = (c + turn((b + (d ^ (c | ~a)) + k[i + 3]! + w[(7 * i + 21) & 15]!) | 0, 21)) | 0;
  }
  state[0] = (state[0]! + a) | 0;
  state[1] = (state[1]! + b) | 0;
  state[2] = (state[2]! + c) | 0;
  state[3] = (state[3]! + d) | 0;
}

function readWords(bytes: Uint8Array, offset: number, words: Int32Array): void {
  for (let i = 0; i < 16; i++, offset += 4) {
    words[i] = bytes[offset]! | (bytes[offset + 1]! << 8) | (bytes[offset + 2]! << 16) | (bytes[offset + 3]! << 24);
  }
}

/** Bytes that are mixed in one go: a few milliseconds of work. */
const STRETCH = 2 ** 20;

/** The MD5 of the bytes as 32 lower-case hexadecimal digits: the name of an asset by its content. */
export function* digest(bytes: Uint8Array): Steps<string> {
  const state = Int32Array.of(0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476);
  const words = new Int32Array(16);
  const whole = bytes.length & ~63;
  const mixStretch = (start: number, end: number) => {
    for (let offset = start; offset < end; offset += 64) {
      readWords(bytes, offset, words);
      mix(state, words);
    }
  };
  for (let start = 0; start < whole; start += STRETCH) {
    if (start > 0) yield;
    mixStretch(start, Math.min(start + STRETCH, whole));
  }
  // The rest is followed by one set bit, zeros, and the length in bits.
  const rest = bytes.length - whole;
  const end = new Uint8Array(rest < 56 ? 64 : 128);
  end.set(bytes.subarray(whole));
  end[rest] = 0x80;
  const length = new DataView(end.buffer, end.length - 8);
  length.setUint32(0, (bytes.length * 8) >>> 0, true);
  length.setUint32(4, Math.floor(bytes.length / 2 ** 29), true);
  for (let offset = 0; offset < end.length; offset += 64) {
    readWords(end, offset, words);
    mix(state, words);
  }
  return Array.from(new Uint8Array(state.buffer), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

export const md5 = (bytes: Uint8Array): string => finishAtOnce(digest(bytes));
