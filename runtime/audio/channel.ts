import { Outlet } from "./outlet.ts";
import type { Player } from "./player.ts";

/** Volume, pitch and side of all that one target plays. Changes are heard at once. */
export class SoundChannel {
  /** Those that are playing through this channel. */
  readonly players = new Set<Player>();
  readonly outlets = new Set<Outlet>();
  #volume = 100;
  #pitch = 0;
  #pan = 0;

  /** `forget` lets the owner drop it at its end. */
  constructor(
    private readonly openInput: () => AudioNode,
    private readonly forget?: (channel: SoundChannel) => void,
  ) {}

  get inputNode(): AudioNode {
    return this.openInput();
  }

  /** 0 to 100. */
  get volume(): number {
    return this.#volume;
  }

  set volume(volume: number) {
    this.#volume = volume;
    for (const outlet of this.outlets) outlet.followChannel();
  }

  /** 10 is a half tone. */
  get pitch(): number {
    return this.#pitch;
  }

  set pitch(pitch: number) {
    this.#pitch = pitch;
    for (const player of this.players) player.followChannel();
  }

  /** -100 is left, 100 is right. */
  get pan(): number {
    return this.#pan;
  }

  set pan(pan: number) {
    this.#pan = pan;
    for (const outlet of this.outlets) outlet.followChannel();
  }

  /** For sounds that are made elsewhere; whoever made it closes it. */
  createOutlet(): Outlet {
    return new Outlet(this, this.inputNode);
  }

  dispose(): void {
    for (const player of this.players) player.stop();
    this.forget?.(this);
  }
}
