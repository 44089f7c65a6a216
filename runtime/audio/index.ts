export { fillBuffer, makeBuffer } from "./buffer.ts";
export { AudioEngine } from "./engine.ts";
export { startAudioContext } from "./start.ts";
export { decodeWav, encodeWav, inStretches, readWav, type Samples, writeWav } from "./wav.ts";
