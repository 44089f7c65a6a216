import { finishInTurns } from "../util/steps.ts";
import { SoundBank } from "./bank.ts";
import { fillBuffer, makeBuffer, type SampleBuffer, toAudioBuffer } from "./buffer.ts";
import { SoundChannel } from "./channel.ts";
import { Microphone } from "./microphone.ts";
import { Player } from "./player.ts";
import { startAudioContext } from "./start.ts";
import { isWav, readWav } from "./wav.ts";

/** Plays the sounds of a project. Several may live in one page. */
export class AudioEngine {
  readonly audioContext: AudioContext;
  /** All sounds pass through here; its gain is the volume of the whole project. */
  readonly inputNode: GainNode;
  readonly #ownsContext: boolean;
  readonly #microphone: Microphone;
  readonly #channels = new Set<SoundChannel>();
  /** For players that belong to no target. */
  readonly #plain: SoundChannel;

  /** Without a context it makes its own, and throws where there is no sound. */
  constructor(audioContext?: AudioContext) {
    this.#ownsContext = !audioContext;
    this.audioContext = audioContext ?? new AudioContext();
    if (this.#ownsContext) startAudioContext(this.audioContext);
    this.inputNode = new GainNode(this.audioContext);
    this.inputNode.connect(this.audioContext.destination);
    this.#microphone = new Microphone(this.audioContext);
    this.#plain = this.createChannel();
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

  /** Without samples it is silent. */
  createPlayer(buffer?: SampleBuffer): Player {
    return new Player(buffer ? toAudioBuffer(buffer) : makeBuffer(this.audioContext.sampleRate, []), this.#plain);
  }

  createSoundBank(): SoundBank {
    return new SoundBank();
  }

  createChannel(): SoundChannel {
    const channel = new SoundChannel(this.inputNode, () => this.#channels.delete(channel));
    this.#channels.add(channel);
    return channel;
  }

  /** 0 to 100; null while the microphone is not open. The first call opens it. */
  getMicrophoneLevel(): number | null {
    return this.#microphone.getLevel();
  }

  dispose(): void {
    for (const { players } of this.#channels) for (const player of players) player.stopImmediately();
    this.#microphone.close();
    this.inputNode.disconnect();
    if (this.#ownsContext && this.audioContext.state !== "closed") void this.audioContext.close();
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
