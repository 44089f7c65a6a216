import type { RuntimeHost } from "../model/host.ts";

/** So long after the last question the microphone counts as unused. */
const REST = 1000;

/** How loud it is around the user. */
export class Microphone {
  private askedAt = 0;
  isListening = false;

  constructor(private readonly host: RuntimeHost) {}

  /** 0 to 100, or -1 without a microphone. */
  getLoudness(): number {
    const level = this.host.audioEngine?.getMicrophoneLevel() ?? null;
    this.askedAt = performance.now();
    if (level !== null) this.tell(true);
    return level ?? -1;
  }

  /** Once per step. */
  step(): void {
    if (this.isListening && performance.now() - this.askedAt > REST) this.tell(false);
  }

  private tell(isListening: boolean): void {
    if (this.isListening === isListening) return;
    this.isListening = isListening;
    this.host.emit("MIC_LISTENING", isListening);
  }
}
