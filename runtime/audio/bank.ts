import type { SoundChannel } from "./channel.ts";
import type { Player } from "./player.ts";

/** The sounds of a sprite, which all its clones play from. */
export class SoundBank {
  /** By sound id. The owner adds and removes entries. */
  soundPlayers: Record<string, Player> = {};
  readonly #running = new Map<Player, { soundId: string; channel: SoundChannel }>();

  /** Settles when this run ends. On the same channel a sound begins anew, on others it goes on. */
  play(soundId: string, channel: SoundChannel): Promise<void> {
    const running = this.#beginAgain(soundId, channel) ?? this.#begin(soundId, channel);
    if (!running) return Promise.resolve();
    this.#running.set(running, { soundId, channel });
    return new Promise((resolve) => {
      running.once("stop", () => {
        this.#running.delete(running);
        resolve();
      });
    });
  }

  /** A loop may begin a sound hundreds of times before it is heard. They must not sound together. */
  #beginAgain(soundId: string, channel: SoundChannel): Player | undefined {
    for (const [player, run] of this.#running) {
      if (run.soundId === soundId && run.channel === channel && player.beginAgain()) return player;
    }
    return undefined;
  }

  #begin(soundId: string, channel: SoundChannel): Player | undefined {
    let player = this.soundPlayers[soundId];
    if (!player) return undefined;
    this.stop(soundId, channel);
    if (player.isPlaying) {
      player = player.copy();
      this.soundPlayers[soundId] = player;
    }
    player.connect(channel);
    player.play();
    return player;
  }

  stop(soundId: string, channel: SoundChannel): void {
    for (const [player, run] of this.#running) {
      if (run.soundId === soundId && run.channel === channel) player.stop();
    }
  }

  stopAll(channel?: SoundChannel): void {
    for (const [player, run] of this.#running) if (!channel || run.channel === channel) player.stop();
  }

  /** Moves all that is playing on by seconds. */
  advance(seconds: number): void {
    for (const player of this.#running.keys()) player.advance(seconds);
  }
}
