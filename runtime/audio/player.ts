import { Emitter } from "../util/emitter.ts";
import { type SampleBuffer, toAudioBuffer } from "./buffer.ts";
import { SoundChannel } from "./channel.ts";

/** Seconds in which a change of loudness goes two thirds of its way, so that it makes no click. */
const SMOOTH = 0.004;
/** Seconds until a sound that fades out counts as silent. */
const FADE = 0.025;

/** Anything that sound can go into. */
export type SoundOutput = AudioNode | { readonly inputNode: AudioNode };

/** One sound, which sounds once at a time. Raises "stop" once for each run, however it ends. */
export class Player extends Emitter {
  /** The source that is playing. */
  outputNode: AudioBufferSourceNode | null = null;
  /**
   * The context's time at which the sound would have had to start, at its present speed, to be where it is now.
   * Setting it back moves the sound on.
   */
  startingUntil = 0;
  #buffer: AudioBuffer;
  /** Settings for all that goes into no channel of a target. */
  readonly #plain: SoundChannel;
  #channel: SoundChannel;
  #output: AudioNode;
  #speed = 1;
  #loudness: GainNode | null = null;
  #side: StereoPannerNode | null = null;

  constructor(buffer: AudioBuffer, plain: SoundChannel) {
    super();
    this.#buffer = buffer;
    this.#plain = plain;
    this.#channel = plain;
    this.#output = plain.inputNode;
  }

  /** The same sound once more, to be played beside this one. */
  copy(): Player {
    return new Player(this.#buffer, this.#plain);
  }

  get buffer(): AudioBuffer {
    return this.#buffer;
  }

  /** A run under way goes on with the old samples. */
  setBuffer(buffer: SampleBuffer): void {
    this.#buffer = toAudioBuffer(buffer);
  }

  get isPlaying(): boolean {
    return this.outputNode !== null;
  }

  connect(target: SoundOutput): void {
    this.#channel.players.delete(this);
    this.#output = target instanceof AudioNode ? target : target.inputNode;
    this.#channel = target instanceof SoundChannel ? target : this.#plain;
    if (!this.isPlaying) return;
    this.#channel.players.add(this);
    this.#side?.disconnect();
    this.#side?.connect(this.#output);
    this.followChannel();
  }

  /** Begins anew when it is playing already. */
  play(): void {
    this.stop();
    const { context } = this.#output;
    const { volume, pan } = this.#channel;
    this.#loudness = new GainNode(context, { gain: gainFor(volume, pan) });
    // Sounds with one channel would be softer in the middle than those with two.
    this.#side = new StereoPannerNode(context, { pan: pan / 100, channelCount: 2, channelCountMode: "explicit" });
    this.#loudness.connect(this.#side).connect(this.#output);
    this._createSource().start();
    this.startingUntil = context.currentTime;
    this.#channel.players.add(this);
  }

  /** Fades out, so quickly that it seems to end at once. */
  stop(): void {
    const { outputNode: source } = this;
    if (!source) return;
    const { context } = this.#output;
    // While the context stands still nothing can click, and no time passes in which to fade.
    if (context.state !== "running") {
      this.stopImmediately();
      return;
    }
    const side = this.#side;
    this.#loudness?.gain.setTargetAtTime(0, context.currentTime, SMOOTH);
    source.onended = () => side?.disconnect();
    source.stop(context.currentTime + FADE);
    this.#end();
  }

  stopImmediately(): void {
    if (!this.outputNode) return;
    this.outputNode.stop();
    this.#side?.disconnect();
    this.#end();
  }

  /** Moves a playing sound on by seconds, also while the context is suspended. */
  advance(seconds: number): void {
    const { outputNode: replaced } = this;
    if (!replaced) return;
    this.startingUntil -= seconds;
    const position = (this.#output.context.currentTime - this.startingUntil) * this.#speed;
    if (position >= this.#buffer.duration) {
      this.stopImmediately();
      return;
    }
    replaced.stop();
    replaced.disconnect();
    this._createSource().start(0, position);
  }

  /** Makes the source that plays from now on; the caller starts it and stops the one before. */
  _createSource(): AudioBufferSourceNode {
    const { context } = this.#output;
    this.#speed = speedFor(this.#channel.pitch);
    const source = new AudioBufferSourceNode(context, { buffer: this.#buffer, playbackRate: this.#speed });
    if (this.#loudness) source.connect(this.#loudness);
    source.onended = () => {
      if (this.outputNode !== source) return;
      this.#side?.disconnect();
      this.#end();
    };
    this.outputNode = source;
    return source;
  }

  /** The channel has changed. */
  followChannel(): void {
    if (!this.outputNode || !this.#loudness || !this.#side) return;
    const { volume, pitch, pan } = this.#channel;
    const now = this.#output.context.currentTime;
    this.#loudness.gain.setTargetAtTime(gainFor(volume, pan), now, SMOOTH);
    this.#side.pan.setTargetAtTime(pan / 100, now, SMOOTH);
    const speed = speedFor(pitch);
    if (speed === this.#speed) return;
    this.startingUntil = now - ((now - this.startingUntil) * this.#speed) / speed;
    this.#speed = speed;
    this.outputNode.playbackRate.value = speed;
  }

  #end(): void {
    this.outputNode = null;
    this.#loudness = null;
    this.#side = null;
    this.#channel.players.delete(this);
    this.emit("stop");
  }
}

const speedFor = (pitch: number) => 2 ** (pitch / 120);

/** The panner adds what it takes from one side to the other, which must not become louder by that. */
const gainFor = (volume: number, pan: number) => volume / 100 / (1 + Math.sin((Math.abs(pan) / 100) * (Math.PI / 2)));
