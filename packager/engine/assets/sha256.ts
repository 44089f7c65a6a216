/**
 * Computes SHA-256 in plain script. The constants are derived once on load from the first 64
 * primes. Each call then pads a copy of the data and folds it block by block into eight 32-bit
 * words, which are written out big-endian as 32 bytes.
 */
const primes = [2];
for (let n = 3; primes.length < 64; n += 2) if (primes.every((prime) => n % prime !== 0)) primes.push(n);

/** The first 32 bits behind the point. */
const fraction = (value: number): number => ((value % 1) * 2 ** 32) >>> 0;
const start = primes.slice(0, 8).map((prime) => fraction(Math.sqrt(prime)));
const constants = primes.map((prime) => fraction(Math.cbrt(prime)));

const turn = (value: number, bits: number): number => (value >>> bits) | (value << (32 - bits));

export function sha256(data: Uint8Array): Uint8Array {
  // Nine bytes more hold the end mark 0x80 and the 64-bit length: 55 bytes of data fill one block,
  // 56 need a second.
  const padded = new Uint8Array(Math.ceil((data.length + 9) / 64) * 64);
  padded.set(data);
  padded[data.length] = 0x80;
  const view = new DataView(padded.buffer);
  view.setBigUint64(padded.length - 8, BigInt(data.length) * 8n);
  const state = Uint32Array.from(start);
  const words = new Uint32Array(64);
  for (let block = 0; block < padded.length; block += 64) {
    for (let i = 0; i < 16; i++) words[i] = view.getUint32(block + 4 * i);
    for (let i = 16; i < 64; i++) {
      const [w15, w2] = [words[i - 15]!, words[i - 2]!];
      const s0 = turn(w15, 7) ^ turn(w15, 18) ^ (w15 >>> 3);
      const s1 = turn(w2, 17) ^ turn(w2, 19) ^ (w2 >>> 10);
      // The typed array keeps the sum modulo 2 ** 32, as does `state` below.
      words[i] = words[i - 16]! + s0 + words[i - 7]! + s1;
    }
    // Copies; `state` keeps the former values for the addition after the rounds.
    let [a, b, c, d, e, f, g, h] = state as unknown as number[];
    for (let i = 0; i < 64; i++) {
      const s1 = turn(e!, 6) ^ turn(e!, 11) ^ turn(e!, 25);
      const t1 = (h! + s1 + ((e! & f!) ^ (~e! & g!)) + constants[i]! + words[i]!) | 0;
      const s0 = turn(a!, 2) ^ turn(a!, 13) ^ turn(a!, 22);
      const t2 = (s0 + ((a! & b!) ^ (a! & c!) ^ (b! & c!))) | 0;
      [h, g, f, e, d, c, b, a] = [g, f, e, (d! + t1) | 0, c, b, a, (t1 + t2) | 0];
    }
    [a, b, c, d, e, f, g, h].forEach((value, i) => {
      state[i]! += value!;
    });
  }
  const digest = new Uint8Array(32);
  state.forEach((value, i) => {
    new DataView(digest.buffer).setUint32(4 * i, value);
  });
  return digest;
}
