import { CHUNK, computeChunkLevel, computeChunkLevels } from "./levels.ts";
import { concatenate, type Samples, type Selection, WHOLE } from "./samples.ts";

/** What a microphone hears, in pieces of some ten milliseconds. Browsers have it for pages too, not for workers alone. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack; maxBufferSize: number });
  readonly readable: ReadableStream<AudioData>;
}

/** So many pieces wait while the page is busy: half a minute. */
const MOST_WAITING = 3000;

export interface Recording extends Samples {
  levels: number[];
  /** From shortly before the first sound to shortly after the last. */
  suggestion: Selection;
}

/** What of a recording is worth keeping: all that is not much softer than its loudest part. */
function suggestSelection(levels: readonly number[]): Selection {
  const threshold = levels.reduce((most, level) => Math.max(most, level), 0) / 8;
  const first = levels.findIndex((level) => level > threshold);
  const last = levels.findLastIndex((level) => level > threshold);
  if (first === -1) return WHOLE;
  const start = Math.max(2, first - 1) / levels.length;
  const end = Math.min(levels.length - 2, last + 3) / levels.length;
  return start < end ? { start, end } : WHOLE;
}

/** All channels as one: each may hold what the others lack. */
function mix(heard: AudioData): Float32Array<ArrayBuffer> {
  const { numberOfChannels: count, numberOfFrames: length } = heard;
  const samples = new Float32Array(length);
  const channel = new Float32Array(length);
  for (let planeIndex = 0; planeIndex < count; planeIndex++) {
    heard.copyTo(channel, { planeIndex, format: "f32-planar" });
    for (let i = 0; i < length; i++) samples[i]! += channel[i]! / count;
  }
  return samples;
}

/**
 * Listens to the microphone until it is disposed of, and keeps what it hears while it records. It does so without an audio
 * context, which would keep each microphone that it has heard for as long as it goes on.
 */
export class AudioRecorder {
  private stream: MediaStream | null = null;
  private buffers: Float32Array[] = [];
  private sampleRate = 0;
  private latest = new Float32Array(CHUNK);
  private isRecording = false;
  private isDisposed = false;

  /** Resolves when the microphone is open; `onLevel` is then called once a frame. Rejects when it is refused. */
  async startListening(onLevel: (level: number) => void, onLost: () => void): Promise<void> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    this.stream = stream;
    if (this.isDisposed) return this.dispose();
    // A microphone that is unplugged ends its track by itself.
    for (const track of stream.getAudioTracks()) track.onended = onLost;
    this.attachUserMediaStream(stream, onLevel);
  }

  private attachUserMediaStream(stream: MediaStream, onLevel: (level: number) => void): void {
    void this.collect(stream.getAudioTracks()[0]!);
    const update = () => {
      if (this.isDisposed) return;
      onLevel(computeChunkLevel(this.latest, 0, CHUNK));
      requestAnimationFrame(update);
    };
    update();
  }

  /** Ends with the track. */
  private async collect(track: MediaStreamTrack): Promise<void> {
    for await (const heard of new MediaStreamTrackProcessor({ track, maxBufferSize: MOST_WAITING }).readable) {
      const samples = mix(heard);
      this.sampleRate = heard.sampleRate;
      heard.close();
      this.latest = concatenate([this.latest, samples]).slice(-CHUNK);
      if (this.isRecording) this.buffers.push(samples);
    }
  }

  startRecording(): void {
    this.isRecording = true;
  }

  /** What has been recorded so far; null before anything has come. */
  stop(): Recording | null {
    if (this.buffers.length === 0) return null;
    const samples = concatenate(this.buffers);
    const levels = computeChunkLevels(samples);
    return { samples, sampleRate: this.sampleRate, levels, suggestion: suggestSelection(levels) };
  }

  /** Lets the microphone go. */
  dispose(): void {
    this.isDisposed = true;
    for (const track of this.stream?.getTracks() ?? []) {
      track.onended = null;
      track.stop();
    }
  }
}
