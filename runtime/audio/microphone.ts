import { audioEngineLog } from "../util/logger.ts";

/** How loud it is around the user. The user is asked at the first question. */
export class Microphone {
  #stream: MediaStream | null = null;
  #meter: AnalyserNode | null = null;
  #samples = new Float32Array(0);
  #isAsked = false;
  #isClosed = false;

  constructor(readonly context: BaseAudioContext) {}

  /** 0 to 100; null until the microphone is open, or when there is none. */
  getLevel(): number | null {
    if (!this.#isAsked) void this.#open();
    if (!this.#meter) return null;
    this.#meter.getFloatTimeDomainData(this.#samples);
    return loudnessOf(this.#samples);
  }

  close(): void {
    this.#isClosed = true;
    for (const track of this.#stream?.getTracks() ?? []) track.stop();
    this.#stream = null;
    this.#meter = null;
  }

  async #open(): Promise<void> {
    this.#isAsked = true;
    try {
      this.#stream = await navigator.mediaDevices.getUserMedia({ audio: true });
      if (this.#isClosed) {
        this.close();
        return;
      }
      // Long enough that nothing between two frames is missed.
      const meter = new AnalyserNode(this.context, { fftSize: 2048 });
      new MediaStreamAudioSourceNode(this.context as AudioContext, { mediaStream: this.#stream }).connect(meter);
      this.#samples = new Float32Array(meter.fftSize);
      this.#meter = meter;
    } catch (error) {
      audioEngineLog.warn("the microphone cannot be opened", error);
    }
  }
}

/** A full sine wave gives 100. The root brings voices from the lowest tenth into the middle, as ears hear them. */
export function loudnessOf(samples: Float32Array): number {
  let sum = 0;
  for (const sample of samples) sum += sample * sample;
  const level = Math.sqrt(Math.sqrt((2 * sum) / samples.length));
  return Math.min(100, Math.round(level * 100));
}
