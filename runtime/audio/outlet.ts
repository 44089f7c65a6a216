import type { SoundChannel } from "./channel.ts";
import { holdContext } from "./hold.ts";

/** Seconds in which a change of loudness goes two thirds of its way, so that it makes no click. */
export const SMOOTH = 0.004;
/** Seconds until a sound that fades out counts as silent. */
export const FADE = 0.025;

/** The way out for one sound, with the volume and the side of its channel. */
export class Outlet {
  /** The sound goes in here. */
  readonly input: GainNode;
  readonly #channel: SoundChannel;
  readonly #side: StereoPannerNode;
  readonly #letGo: () => void;

  constructor(channel: SoundChannel, destination: AudioNode) {
    const { context } = destination;
    this.#channel = channel;
    this.#letGo = holdContext(context);
    this.input = new GainNode(context, { gain: gainOf(channel) });
    // Without the two channels, sounds that have only one would be softer than the others.
    const pan = channel.pan / 100;
    this.#side = new StereoPannerNode(context, { pan, channelCount: 2, channelCountMode: "explicit" });
    this.input.connect(this.#side).connect(destination);
    channel.outlets.add(this);
  }

  followChannel(): void {
    const { currentTime } = this.input.context;
    this.input.gain.setTargetAtTime(gainOf(this.#channel), currentTime, SMOOTH);
    this.#side.pan.setTargetAtTime(this.#channel.pan / 100, currentTime, SMOOTH);
  }

  /** Gives the time at which it is silent; then it can be closed. */
  fadeOut(): number {
    const { currentTime } = this.input.context;
    this.#channel.outlets.delete(this);
    this.input.gain.setTargetAtTime(0, currentTime, SMOOTH);
    return currentTime + FADE;
  }

  close(): void {
    this.#channel.outlets.delete(this);
    this.#side.disconnect();
    this.#letGo();
  }
}

/** The panner adds what it takes from one side to the other, which must not become louder by that. */
const gainOf = ({ volume, pan }: SoundChannel) => volume / 100 / (1 + Math.sin((Math.abs(pan) / 100) * (Math.PI / 2)));
