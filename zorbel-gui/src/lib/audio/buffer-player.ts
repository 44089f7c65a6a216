/*
 * Plays the selected part of an AudioBuffer through a fresh source node for each run, since such a
 * node can start only once. The source field says which run is current: the frame loop and the
 * ended handler both compare their own node with it and fall silent once stop or a later play has
 * replaced it.
 */
import { holdContext } from "#runtime/audio/hold.ts";
import { guiLog } from "../log.ts";
import type { Selection } from "./samples.ts";

/** Plays parts of one sound. */
export class AudioBufferPlayer {
  private source: AudioBufferSourceNode | null = null;

  constructor(
    private readonly context: AudioContext,
    private readonly buffer: AudioBuffer,
  ) {}

  /** Reports where it is once a frame, as a part of the whole sound, and null at the end. */
  play({ start, end }: Selection, onProgress: (position: number | null) => void): void {
    this.stop();
    const { buffer, context } = this;
    const source = new AudioBufferSourceNode(context, { buffer });
    const startTime = performance.now();
    const letGo = holdContext(context);
    source.onended = () => {
      letGo();
      // Stopping a node also fires this event, later, so without the check an old run would report
      // null in the middle of a new one.
      if (this.source !== source) return;
      this.source = null;
      onProgress(null);
    };
    source.connect(context.destination);
    source.start(0, start * buffer.duration, (end - start) * buffer.duration);
    this.source = source;
    const update = () => {
      if (this.source !== source) return;
      const position = start + (performance.now() - startTime) / 1000 / buffer.duration;
      if (position < end) onProgress(position);
      requestAnimationFrame(update);
    };
    update();
  }

  stop(): void {
    const { source } = this;
    this.source = null;
    try {
      source?.stop();
    } catch (error) {
      guiLog.error("Caught error while stopping buffer source node.", error);
    }
  }
}
