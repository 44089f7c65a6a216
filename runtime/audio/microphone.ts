import { audioEngineLog } from "../util/logger.ts";

/** How loud it is around the user. The user is asked at the first question. */
export class Microphone {
  /** Kept so that it is not cleared away while the meter reads it. */
  #source: MediaStreamAudioSourceNode | null = null;
  #meter: AnalyserNode | null = null;
  #samples = new Float32Array(0);
  #isAsked = false;
  #isClosed = false;

  constructor(private readonly openContext: () => AudioContext) {}

  /** 0 to 100; null until the microphone is open, or when there is none. */
  getLevel(): number | null {
    if (!this.#isAsked && !this.#isClosed) void this.#open();
    if (!this.#meter) return null;
    this.#meter.getFloatTimeDomainData(this.#samples);
    return loudnessOf(this.#samples);
  }

  close(): void {
    this.#isClosed = true;
    for (const track of this.#source?.mediaStream.getTracks() ?? []) track.stop();
    this.#source?.disconnect();
    this.#source = null;
    this.#meter = null;
  }

  async #open(): Promise<void> {
    this.#isAsked = true;
    try {
      const mediaStream = await navigator.mediaDevices.getUserMedia({ audio: true });
      const context = this.openContext();
      this.#source = new MediaStreamAudioSourceNode(context, { mediaStream });
      // Long enough that nothing between two frames is missed.
      this.#meter = new AnalyserNode(context, { fftSize: 2048 });
      this.#samples = new Float32Array(this.#meter.fftSize);
      this.#source.connect(this.#meter);
      if (this.#isClosed) this.close();
    } catch (error) {
      audioEngineLog.warn("the microphone cannot be opened", error);
    }
  }
}

/** A full sine wave gives 100. The root brings voices from the lowest tenth into the middle, as ears hear them. */
function loudnessOf(samples: Float32Array): number {
  let sum = 0;
  for (const sample of samples) sum += sample * sample;
  const level = Math.sqrt(Math.sqrt((2 * sum) / samples.length));
  return Math.min(100, Math.round(level * 100));
}
