import { AudioEngine } from "#runtime/audio/index.ts";
import { guiLog } from "../log.ts";
import { guiStorage } from "../storage/gui-storage.ts";

/** Plays sounds that belong to no project, one at a time. */
export class SoundPreview {
  /** Its own, so that neither the project's volume nor its stop button reaches the preview. */
  private readonly engine: AudioEngine;
  private stopCurrent: (() => void) | null = null;

  /** `onEnd` tells that a sound has come to its end; not that it was stopped. */
  constructor(
    context: AudioContext,
    private readonly onEnd: () => void,
  ) {
    this.engine = new AudioEngine(context);
  }

  async play(assetId: string): Promise<void> {
    this.stop();
    let isWanted = true;
    const forget = () => {
      isWanted = false;
    };
    this.stopCurrent = forget;
    try {
      const asset = await guiStorage.load(guiStorage.AssetType.Sound, assetId);
      if (!asset) throw new Error(`${assetId} is missing`);
      const player = await this.engine.decodeSoundPlayer({ data: asset.data });
      // The pointer may have left while the sound was on its way.
      if (!isWanted) return;
      const end = () => {
        this.stopCurrent = null;
        this.onEnd();
      };
      player.once("stop", end);
      this.stopCurrent = () => {
        player.off("stop", end);
        player.stop();
      };
      player.play();
    } catch (error) {
      guiLog.error("A sound of the library cannot be played:", error);
      if (isWanted) this.onEnd();
    }
  }

  stop(): void {
    this.stopCurrent?.();
    this.stopCurrent = null;
  }
}
