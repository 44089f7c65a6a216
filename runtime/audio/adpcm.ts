/** How the step moves on after each four-bit code, by the code without its sign. */
export const stepMoves = [-1, -1, -1, -1, 2, 4, 6, 8];

export const steps = Int16Array.of(
  ...[7, 8, 9, 10, 11, 12, 13, 14, 16, 17, 19, 21, 23, 25, 28, 31, 34, 37, 41, 45, 50, 55, 60, 66, 73, 80, 88, 97, 107],
  ...[
    118, 130, 143, 157, 173, 190, 209, 230, 253, 279, 307, 337, 371, 408, 449, 494, 544, 598, 658, 724, 796, 876, 963,
  ],
  ...[1060, 1166, 1282, 1411, 1552, 1707, 1878, 2066, 2272, 2499, 2749, 3024, 3327, 3660, 4026, 4428, 4871, 5358, 5894],
  ...[6484, 7132, 7845, 8630, 9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794],
  32767,
);

/**
 * IMA ADPCM as WAV files hold it: blocks that begin with one whole sample for each channel, followed by four bits
 * a sample, eight samples of one channel at a time.
 */
export function decodeAdpcm(view: DataView, channelCount: number, blockSize: number): Float32Array[] {
  const headerSize = 4 * channelCount;
  if (blockSize <= headerSize) throw new Error("The blocks of the sound have no room for samples.");
  const samplesIn = (bytes: number) => (bytes < headerSize ? 0 : 1 + Math.floor((bytes - headerSize) / headerSize) * 8);
  const blockCount = Math.floor(view.byteLength / blockSize);
  // The last block may be cut short.
  const length = blockCount * samplesIn(blockSize) + samplesIn(view.byteLength % blockSize);
  return Array.from({ length: channelCount }, (_, channel) => {
    const samples = new Float32Array(length);
    let written = 0;
    for (let start = 0; start + headerSize <= view.byteLength; start += blockSize) {
      const end = Math.min(start + blockSize, view.byteLength);
      let sample = view.getInt16(start + 4 * channel, true);
      let index = Math.min(view.getUint8(start + 4 * channel + 2), steps.length - 1);
      samples[written++] = sample / 32768;
      for (let group = start + headerSize; group + headerSize <= end; group += headerSize) {
        let codes = view.getUint32(group + 4 * channel, true);
        for (let i = 0; i < 8; i++, codes >>>= 4) {
          const step = steps[index]!;
          let change = step >> 3;
          if (codes & 4) change += step;
          if (codes & 2) change += step >> 1;
          if (codes & 1) change += step >> 2;
          sample = Math.max(-32768, Math.min(32767, codes & 8 ? sample - change : sample + change));
          index = Math.max(0, Math.min(steps.length - 1, index + stepMoves[codes & 7]!));
          samples[written++] = sample / 32768;
        }
      }
    }
    return samples;
  });
}
