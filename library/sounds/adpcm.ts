/*
 * Packs a mono Signal into WAV bytes, block by block, with the step tables of the runtime.
 * `encodeAdpcmWav` writes the headers, turns the sound into 16-bit samples and passes each block
 * to `encode`, which picks the codes. Each block stores its first sample whole, but the step index
 * carries over from the block before, so blocks must be encoded in order.
 */
import { stepMoves, steps } from "#runtime/audio/adpcm.ts";
import { rate, type Signal } from "./signal.ts";

const blockSize = 1024;
/**
 * A block spends 4 bytes on a header that holds one whole sample, then packs two codes into a
 * byte: 1 + 1020 * 2 = 2041 samples.
 */
const samplesPerBlock = 1 + (blockSize - 4) * 2;
/** Ways through the sound that are followed at the same time. */
const ways = 12;

/**
 * Writes a WAV file with four bits a sample. The nearest code for one sample can be a bad start for the next ones, so
 * several ways are followed, and the one that strays least from the sound is taken: that leaves less hiss.
 */
export function encodeAdpcmWav(sound: Signal): Uint8Array {
  const blocks = Math.ceil(sound.length / samplesPerBlock);
  // Groups of eight samples fill the last block as far as needed.
  const rest = sound.length - (blocks - 1) * samplesPerBlock;
  // For 5000 samples there are 3 blocks with 918 samples in the last: 4 + 4 * 115 = 464 bytes. For
  // an empty sound this comes to 1024, which cancels the -1 block below and leaves a data size of
  // 0.
  const lastSize = 4 + 4 * Math.ceil((rest - 1) / 8);
  const dataSize = (blocks - 1) * blockSize + lastSize;
  const bytes = new Uint8Array(60 + dataSize);
  const view = new DataView(bytes.buffer);
  const text = (at: number, letters: string) => bytes.set(new TextEncoder().encode(letters), at);
  text(0, "RIFF");
  view.setUint32(4, bytes.length - 8, true);
  text(8, "WAVEfmt ");
  view.setUint32(16, 20, true);
  view.setUint16(20, 17, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, Math.round((rate * blockSize) / samplesPerBlock), true);
  view.setUint16(32, blockSize, true);
  view.setUint16(34, 4, true);
  view.setUint16(36, 2, true);
  view.setUint16(38, samplesPerBlock, true);
  text(40, "fact");
  view.setUint32(44, 4, true);
  view.setUint32(48, sound.length, true);
  text(52, "data");
  view.setUint32(56, dataSize, true);

  // A sample of 1 would become 32768, which wraps to -32768 in 16 bits, so values are clamped
  // first.
  const whole = Int16Array.from(sound, (sample) => Math.max(-32768, Math.min(32767, Math.round(sample * 32768))));
  let index = firstIndex(whole);
  for (let block = 0; block < blocks; block++) {
    const start = block * samplesPerBlock;
    const at = 60 + block * blockSize;
    view.setInt16(at, whole[start]!, true);
    view.setUint8(at + 2, index);
    const { codes, lastIndex } = encode(whole.subarray(start, start + samplesPerBlock), index);
    codes.forEach((code, i) => {
      // The earlier sample of a pair takes the low four bits.
      bytes[at + 4 + (i >> 1)]! |= code << (4 * (i % 2));
    });
    index = lastIndex;
  }
  return bytes;
}

/** The step that fits how fast the sound begins. */
function firstIndex(whole: Int16Array): number {
  const change = Math.abs((whole[1] ?? 0) - whole[0]!);
  return Math.max(
    0,
    steps.findIndex((step) => step >= change),
  );
}

function encode(targets: Int16Array, startIndex: number): { codes: Uint8Array; lastIndex: number } {
  const count = targets.length - 1;
  const chosen = new Uint8Array(count * ways);
  const parents = new Uint8Array(count * ways);
  let now = { size: 1, value: new Int32Array(ways), index: new Uint8Array(ways), error: new Float64Array(ways) };
  let next = { size: 0, value: new Int32Array(ways), index: new Uint8Array(ways), error: new Float64Array(ways) };
  now.value[0] = targets[0]!;
  now.index[0] = startIndex;

  for (let i = 0; i < count; i++) {
    const target = targets[i + 1]!;
    next.size = 0;
    for (let way = 0; way < now.size; way++) {
      const value = now.value[way]!;
      const step = steps[now.index[way]!]!;
      const away = target - value;
      // A size moves the value by about (size + 0.5) * step / 4. With a step of 16 and a distance
      // of 25, `nearest` is 6; sizes 5, 6 and 7 move by 22, 26 and 30, and all three are tried.
      const nearest = Math.min(7, Math.floor((Math.abs(away) * 4) / step));
      for (let size = Math.max(0, nearest - 1); size <= Math.min(7, nearest + 1); size++) {
        const change = (step >> 3) + (size & 4 ? step : 0) + (size & 2 ? step >> 1 : 0) + (size & 1 ? step >> 2 : 0);
        const reached = Math.max(-32768, Math.min(32767, away < 0 ? value - change : value + change));
        const error = now.error[way]! + (target - reached) ** 2;
        const index = Math.max(0, Math.min(steps.length - 1, now.index[way]! + stepMoves[size]!));
        insert(i * ways, error, reached, index, away < 0 ? size | 8 : size, way);
      }
    }
    [now, next] = [next, now];
  }

  /** Keeps the best ways in order; two that have come to the same point are one. */
  function insert(row: number, error: number, value: number, index: number, code: number, parent: number): void {
    let place = next.size;
    while (place > 0 && next.error[place - 1]! > error) place--;
    for (let i = 0; i < place; i++) if (next.value[i] === value && next.index[i] === index) return;
    if (place >= ways) return;
    // A worse way at the same point gives up its slot; otherwise the list grows, or its last way
    // falls out when it is full.
    let end = place;
    while (end < next.size && !(next.value[end] === value && next.index[end] === index)) end++;
    if (end === next.size) {
      if (next.size < ways) next.size++;
      else end--;
    }
    for (let i = end; i > place; i--) {
      next.error[i] = next.error[i - 1]!;
      next.value[i] = next.value[i - 1]!;
      next.index[i] = next.index[i - 1]!;
      chosen[row + i] = chosen[row + i - 1]!;
      parents[row + i] = parents[row + i - 1]!;
    }
    next.error[place] = error;
    next.value[place] = value;
    next.index[place] = index;
    chosen[row + place] = code;
    parents[row + place] = parent;
  }

  const codes = new Uint8Array(count);
  // Codes come out back to front: the best way of the last sample is in slot 0, and `parents`
  // names the slot it came from in the row before. Rows stay untouched once their sample is done,
  // so the slots still fit.
  for (let i = count - 1, way = 0; i >= 0; i--) {
    codes[i] = chosen[i * ways + way]!;
    way = parents[i * ways + way]!;
  }
  return { codes, lastIndex: now.index[0]! };
}
