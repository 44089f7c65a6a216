import { audioEngineLog } from "../util/logger.ts";
import { holdContext } from "./hold.ts";
import { startAudioContext } from "./start.ts";

/** In milliseconds. After the system has taken a microphone away, the next one may need a moment. */
const BEFORE_NEXT_TRY = 1000;

/** How loud it is around the user. The user is asked at the first question. */
export class Microphone {
  /** Browsers keep it until its context closes. So it has one of its own. */
  #source: MediaStreamAudioSourceNode | null = null;
  #meter: AnalyserNode | null = null;
  #samples = new Float32Array(0);
  #isAsked = false;
  #isClosed = false;

  /** 0 to 100; null until the microphone is open, or when there is none. */
  getLevel(): number | null {
    if (!this.#isAsked && !this.#isClosed) void this.#open();
    if (!this.#meter) return null;
    this.#meter.getFloatTimeDomainData(this.#samples);
    return loudnessOf(this.#samples);
  }

  close(): void {
    this.#isClosed = true;
    this.#letGo();
  }

  /** Lets it go until somebody asks for the level again. */
  rest(): void {
    if (!this.#source) return;
    this.#letGo();
    this.#askAgain();
  }

  #letGo(): void {
    for (const track of this.#source?.mediaStream.getTracks() ?? []) track.stop();
    void (this.#source?.context as AudioContext | undefined)?.close();
    this.#source = null;
    this.#meter = null;
  }

  readonly #askAgain = () => {
    this.#isAsked = false;
  };

  async #open(): Promise<void> {
    this.#isAsked = true;
    try {
      const mediaStream = await navigator.mediaDevices.getUserMedia({ audio: true });
      const context = new AudioContext();
      // After the first press it starts by itself.
      if (!navigator.userActivation?.hasBeenActive) startAudioContext(context);
      holdContext(context);
      this.#source = new MediaStreamAudioSourceNode(context, { mediaStream });
      // Long enough that nothing between two frames is missed.
      this.#meter = new AnalyserNode(context, { fftSize: 2048 });
      this.#samples = new Float32Array(this.#meter.fftSize);
      this.#source.connect(this.#meter);
      // Unplugged, or taken away while the computer slept. Who lets it go here hears no such event.
      mediaStream.getAudioTracks()[0]!.addEventListener("ended", () => {
        this.#letGo();
        setTimeout(this.#askAgain, BEFORE_NEXT_TRY);
      });
      if (this.#isClosed) this.close();
    } catch (error) {
      audioEngineLog.warn("the microphone cannot be opened", error);
      // There is none yet. Who has refused is not asked again.
      const isMissing = error instanceof DOMException && error.name === "NotFoundError";
      if (isMissing) navigator.mediaDevices.addEventListener("devicechange", this.#askAgain, { once: true });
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
