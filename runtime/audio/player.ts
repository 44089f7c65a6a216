import { Emitter } from "../util/emitter.ts";
import { makeBuffer, type SampleBuffer, toAudioBuffer } from "./buffer.ts";
import { SoundChannel } from "./channel.ts";
import { FADE, Outlet } from "./outlet.ts";

/** Never rejects. */
export type FindBuffer = () => Promise<AudioBuffer>;

/** One sound, which sounds once at a time. Raises "stop" once for each run, however it ends. */
export class Player extends Emitter<{ stop: [] }> {
  /** The source that is playing. */
  outputNode: AudioBufferSourceNode | null = null;
  /**
   * The context's time at which the sound would have had to start, at its present speed, to be where it is now.
   * Setting it back moves the sound on.
   */
  startingUntil = 0;
  /** Null while nobody needs the samples and `#find` can find them again. */
  #buffer: AudioBuffer | null;
  #find: FindBuffer | null;
  /** It plays as soon as its samples are found. */
  #isWaiting = false;
  /** Settings for all that goes into no channel of a target. */
  readonly #plain: SoundChannel;
  #channel: SoundChannel;
  /** Null for that of the plain channel, which opens the sound of the system. */
  #goal: AudioNode | null = null;
  #outlet: Outlet | null = null;
  #speed = 1;
  /** In seconds of the sound. */
  #unheard = 0;

  constructor(buffer: AudioBuffer | null, plain: SoundChannel, find: FindBuffer | null = null) {
    super();
    this.#buffer = buffer;
    this.#find = find;
    this.#plain = plain;
    this.#channel = plain;
  }

  get #destination(): AudioNode {
    return this.#goal ?? this.#plain.inputNode;
  }

  /** The same sound once more, to be played beside this one. */
  copy(): Player {
    return new Player(this.#buffer, this.#plain, this.#find);
  }

  /** Silent while the samples are not there; see `keepBuffer`. */
  get buffer(): AudioBuffer {
    return this.#buffer ?? makeBuffer(this.#plain.inputNode.context.sampleRate, []);
  }

  /** Whether the samples are there, and stay. */
  get hasBuffer(): boolean {
    return this.#find === null;
  }

  /** Finds the samples and keeps them from then on. */
  async keepBuffer(): Promise<void> {
    const find = this.#find;
    const buffer = this.#buffer ?? (await find?.()) ?? null;
    // They may have been changed meanwhile.
    if (!find || this.#find !== find) return;
    this.#buffer = buffer;
    this.#find = null;
  }

  /** A run under way goes on with the old samples. */
  setBuffer(buffer: SampleBuffer): void {
    this.#buffer = toAudioBuffer(buffer);
    this.#find = null;
  }

  get isPlaying(): boolean {
    return this.outputNode !== null || this.#isWaiting;
  }

  /** An engine, a channel or a node. A playing sound moves over. */
  connect(target: AudioNode | { readonly inputNode: AudioNode }): void {
    this.#channel.players.delete(this);
    this.#goal = target instanceof AudioNode ? target : target.inputNode;
    this.#channel = target instanceof SoundChannel ? target : this.#plain;
    if (this.#isWaiting) this.#channel.players.add(this);
    if (!this.outputNode) return;
    this.#outlet?.close();
    this.outputNode.disconnect();
    this.outputNode.connect(this.#openOutlet());
    this.followChannel();
  }

  /** Begins anew when it is playing already. */
  play(): void {
    this.stop();
    if (this.#buffer) {
      this.#begin();
      return;
    }
    this.#isWaiting = true;
    this.#channel.players.add(this);
    void this.#find!().then((buffer) => {
      if (!this.#isWaiting) return;
      this.#buffer ??= buffer;
      this.#begin();
    });
  }

  /** Whoever waits for its end is told, and it goes on: only while there is hardly a difference to playing it anew. */
  beginAgain(): boolean {
    const { outputNode } = this;
    const isBeginning = outputNode && outputNode.context.currentTime - this.startingUntil < FADE;
    if (!isBeginning && !this.#isWaiting) return false;
    this.#unheard = 0;
    this.emit("stop");
    return true;
  }

  #begin(): void {
    this.#isWaiting = false;
    this.#unheard = 0;
    this.#openOutlet();
    this._createSource().start();
    this.startingUntil = this.#destination.context.currentTime;
  }

  #openOutlet(): AudioNode {
    this.#channel.players.add(this);
    this.#outlet = new Outlet(this.#channel, this.#destination);
    return this.#outlet.input;
  }

  /** Fades out, so quickly that it seems to end at once. */
  stop(): void {
    if (this.#isWaiting) this.#end();
    const { outputNode: source } = this;
    const outlet = this.#outlet;
    if (!source || !outlet) return;
    const { currentTime, state } = source.context;
    // While the context stands still nothing can click, and no time passes in which to fade.
    if (state !== "running" || currentTime === this.startingUntil) {
      this.stopImmediately();
      return;
    }
    source.stop(outlet.fadeOut());
    source.onended = () => outlet.close();
    this.#end();
  }

  stopImmediately(): void {
    if (this.#isWaiting) this.#end();
    if (!this.outputNode) return;
    this.outputNode.stop();
    this.#outlet?.close();
    this.#end();
  }

  /** Moves a playing sound on by seconds, also while the context is suspended. */
  advance(seconds: number): void {
    const { outputNode: replaced } = this;
    if (!replaced) return;
    this.startingUntil -= seconds;
    const position = (replaced.context.currentTime - this.startingUntil) * this.#speed;
    if (position >= this.#buffer!.duration) {
      this.stopImmediately();
      return;
    }
    replaced.stop();
    replaced.disconnect();
    this._createSource().start(0, position);
  }

  /** Ends as it would if it could be heard. When it can be after all, it begins at its beginning. */
  passUnheard(seconds: number): void {
    if (this.#isWaiting) return;
    this.#unheard += seconds * this.#speed;
    if (this.#unheard >= this.#buffer!.duration) this.stopImmediately();
  }

  /** Makes the source that plays from now on; the caller starts it and stops the one before. */
  _createSource(): AudioBufferSourceNode {
    this.#speed = speedFor(this.#channel.pitch);
    const source = new AudioBufferSourceNode(this.#destination.context, {
      buffer: this.#buffer!,
      playbackRate: this.#speed,
    });
    if (this.#outlet) source.connect(this.#outlet.input);
    source.onended = () => {
      if (this.outputNode !== source) return;
      this.#outlet?.close();
      this.#end();
    };
    this.outputNode = source;
    return source;
  }

  /** The pitch has changed. */
  followChannel(): void {
    const speed = speedFor(this.#channel.pitch);
    if (!this.outputNode || speed === this.#speed) return;
    const now = this.outputNode.context.currentTime;
    this.startingUntil = now - ((now - this.startingUntil) * this.#speed) / speed;
    this.#speed = speed;
    this.outputNode.playbackRate.value = speed;
  }

  #end(): void {
    this.#isWaiting = false;
    this.outputNode = null;
    this.#outlet = null;
    if (this.#find) this.#buffer = null;
    this.#channel.players.delete(this);
    this.emit("stop");
  }
}

const speedFor = (pitch: number) => 2 ** (pitch / 120);
