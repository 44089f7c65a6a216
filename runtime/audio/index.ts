export { AudioEngine } from "./engine.ts";
export { startAudioContext } from "./start.ts";
export { decodeWav, encodeWav } from "./wav.ts";
