import { audioEngineLog } from "../util/logger.ts";
import { finishInTurns } from "../util/steps.ts";
import { SoundBank } from "./bank.ts";
import { fillBuffer, makeBuffer, type SampleBuffer, toAudioBuffer } from "./buffer.ts";
import { SoundChannel } from "./channel.ts";
import { holdContext } from "./hold.ts";
import { Microphone } from "./microphone.ts";
import { SMOOTH } from "./outlet.ts";
import { Player } from "./player.ts";
import { startAudioContext } from "./start.ts";
import { isWav, readWav } from "./wav.ts";

/** Plays the sounds of a project. Several may live in one page. */
export class AudioEngine {
  #ownsContext: boolean;
  #context: AudioContext | null;
  #waitsForUser = () => false;
  #isNeeded = true;
  #letGo: (() => void) | undefined;
  #input: GainNode | null = null;
  #volume = 1;
  isPaused = false;
  readonly #microphone = new Microphone();
  readonly #channels = new Set<SoundChannel>();
  /** For players that belong to no target. */
  readonly #plain: SoundChannel;

  /** Without a context it makes its own, and throws where there is no sound. */
  constructor(audioContext?: AudioContext) {
    if (!audioContext && typeof AudioContext !== "function") throw new Error("This platform plays no sound.");
    this.#ownsContext = !audioContext;
    this.#context = audioContext ?? null;
    this.#plain = this.createChannel();
  }

  /** Its own is made when it is first needed, since the page has to wait for the system's sound. */
  get audioContext(): AudioContext {
    this.#context ??= this.#openContext();
    return this.#context;
  }

  #openContext(): AudioContext {
    try {
      const context = new AudioContext();
      this.#waitsForUser = startAudioContext(context, () => !this.isPaused);
      if (this.#isNeeded) this.#letGo = holdContext(context);
      return context;
    } catch (error) {
      audioEngineLog.error("could not create zorbel-audio", error);
      // The project goes on in silence: time stands still in this one, and its sounds end as if nobody had pressed yet.
      this.#ownsContext = false;
      this.#waitsForUser = () => true;
      return new OfflineAudioContext(2, 1, 48_000) as BaseAudioContext as AudioContext;
    }
  }

  /** While the project may play at any moment, the sound of the system stays ready for it. */
  set isNeeded(isNeeded: boolean) {
    if (this.#isNeeded === isNeeded) return;
    this.#isNeeded = isNeeded;
    if (!isNeeded) this.#letGo?.();
    else if (this.#ownsContext && this.#context) this.#letGo = holdContext(this.#context);
  }

  /** Of the whole project: 1 is its usual loudness, 0 is silence. */
  get volume(): number {
    return this.#volume;
  }

  set volume(volume: number) {
    this.#volume = volume;
    this.#input?.gain.setTargetAtTime(volume, this.#input.context.currentTime, SMOOTH);
  }

  /** All sounds pass through here. */
  get inputNode(): GainNode {
    if (!this.#input) {
      this.#input = new GainNode(this.audioContext, { gain: this.#volume });
      this.#input.connect(this.audioContext.destination);
    }
    return this.#input;
  }

  /** Only the bytes tell the format. Rejects when nobody can read them. */
  async decodeSoundPlayer({
    data,
  }: {
    md5?: string;
    name?: string;
    format?: string;
    data: Uint8Array;
  }): Promise<Player> {
    return new Player(await this.#decode(data), this.#plain);
  }

  /** Without samples it is silent. A function finds them each time that they are needed. */
  createPlayer(samples?: SampleBuffer | (() => Promise<SampleBuffer | undefined>)): Player {
    const toBuffer = (found?: SampleBuffer) =>
      found ? toAudioBuffer(found) : makeBuffer(this.audioContext.sampleRate, []);
    if (typeof samples !== "function") return new Player(toBuffer(samples), this.#plain);
    return new Player(null, this.#plain, async () => toBuffer(await samples()));
  }

  createSoundBank(): SoundBank {
    return new SoundBank();
  }

  createChannel(): SoundChannel {
    const channel = new SoundChannel(
      () => this.inputNode,
      () => this.#channels.delete(channel),
    );
    this.#channels.add(channel);
    return channel;
  }

  /** 0 to 100; null while the microphone is not open. The first call opens it. */
  getMicrophoneLevel(): number | null {
    return this.#microphone.getLevel();
  }

  /** The next question for its level opens it again. */
  closeMicrophone(): void {
    this.#microphone.rest();
  }

  /** While nothing can be heard yet, sounds end by time, since scripts wait for them. */
  passTime(seconds: number): void {
    if (!this.#waitsForUser()) return;
    for (const { players } of this.#channels) for (const player of players) player.passUnheard(seconds);
  }

  dispose(): void {
    for (const { players } of this.#channels) for (const player of players) player.stopImmediately();
    this.#microphone.close();
    this.#input?.disconnect();
    if (this.#ownsContext && this.#context && this.#context.state !== "closed") void this.#context.close();
  }

  async #decode(data: Uint8Array): Promise<AudioBuffer> {
    if (isWav(data)) {
      try {
        const { sampleRate, channels } = await finishInTurns(readWav(data));
        return await finishInTurns(fillBuffer(sampleRate, channels));
      } catch {
        // Rare codings are left to the platform, which brings all sounds to its own rate.
      }
    }
    // The platform takes the bytes away from their owner, hence the copy.
    return this.audioContext.decodeAudioData(data.slice().buffer as ArrayBuffer);
  }
}
