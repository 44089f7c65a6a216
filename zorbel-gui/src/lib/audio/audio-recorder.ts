import { holdContext } from "#runtime/audio/hold.ts";
import { CHUNK, computeChunkLevel, computeChunkLevels } from "./levels.ts";
import { concatenate, type Samples, type Selection, WHOLE } from "./samples.ts";

/** Collects what it hears, 2048 frames at a time. It runs beside the page and misses nothing while that is busy. */
const COLLECTOR = `registerProcessor("collector", class extends AudioWorkletProcessor {
  block = new Float32Array(2048);
  filled = 0;
  isOver = false;
  constructor() {
    super();
    this.port.onmessage = () => {
      this.isOver = true;
      this.port.close();
    };
  }
  process([[samples]]) {
    if (this.isOver) return false;
    if (!samples) return true;
    this.block.set(samples, this.filled);
    this.filled += samples.length;
    if (this.filled === this.block.length) {
      this.port.postMessage(this.block);
      this.filled = 0;
    }
    return true;
  }
});`;
const COLLECTOR_ADDRESS = `data:text/javascript,${encodeURIComponent(COLLECTOR)}`;
const withCollector = new WeakSet<AudioContext>();

/** The browser keeps what it needs for loading a module each time that one asks for it, though it loads it once. */
async function loadCollector(context: AudioContext): Promise<void> {
  if (withCollector.has(context)) return;
  await context.audioWorklet.addModule(COLLECTOR_ADDRESS);
  withCollector.add(context);
}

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

/** Listens to the microphone until it is disposed of, and keeps what it hears while it records. */
export class AudioRecorder {
  private stream: MediaStream | null = null;
  private nodes: AudioNode[] = [];
  private collector: AudioWorkletNode | null = null;
  private buffers: Float32Array<ArrayBuffer>[] = [];
  private isRecording = false;
  private isDisposed = false;
  private readonly letGo: () => void;

  constructor(private readonly context: AudioContext) {
    this.letGo = holdContext(context);
  }

  /** Resolves when the microphone is open; `onLevel` is then called once a frame. Rejects when it is refused. */
  async startListening(onLevel: (level: number) => void, onLost: () => void): Promise<void> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    if (this.isDisposed) {
      for (const track of stream.getTracks()) track.stop();
      return;
    }
    this.stream = stream;
    await Promise.all([this.context.resume(), loadCollector(this.context)]);
    if (this.isDisposed) return;
    // A microphone that is unplugged ends its track by itself.
    for (const track of stream.getAudioTracks()) track.onended = onLost;
    this.attachUserMediaStream(stream, onLevel);
  }

  private attachUserMediaStream(stream: MediaStream, onLevel: (level: number) => void): void {
    const { context } = this;
    const source = new MediaStreamAudioSourceNode(context, { mediaStream: stream });
    const gain = new GainNode(context);
    const analyser = new AnalyserNode(context, { fftSize: 2048 });
    const collector = new AudioWorkletNode(context, "collector", { channelCount: 1, channelCountMode: "explicit" });
    collector.port.onmessage = ({ data }) => {
      if (this.isRecording && !this.isDisposed) this.buffers.push(data);
    };
    source.connect(gain).connect(analyser).connect(collector).connect(context.destination);
    this.nodes = [source, gain, analyser];
    this.collector = collector;

    const heard = new Float32Array(CHUNK);
    const update = () => {
      if (this.isDisposed) return;
      analyser.getFloatTimeDomainData(heard);
      onLevel(computeChunkLevel(heard, 0, heard.length));
      requestAnimationFrame(update);
    };
    update();
  }

  startRecording(): void {
    this.isRecording = true;
  }

  /** What has been recorded so far; null before the first block has come. */
  stop(): Recording | null {
    if (this.buffers.length === 0) return null;
    const samples = concatenate(...this.buffers);
    const levels = computeChunkLevels(samples);
    return { samples, sampleRate: this.context.sampleRate, levels, suggestion: suggestSelection(levels) };
  }

  /** Lets the microphone go. */
  dispose(): void {
    this.isDisposed = true;
    for (const node of this.nodes) node.disconnect();
    if (this.collector) {
      // It ends by itself when it is asked next, for which it has to stay connected. Else it would live as long as the page.
      this.collector.port.postMessage("end");
      // So would a port that is open, with whoever listens at it.
      this.collector.port.close();
    }
    this.letGo();
    for (const track of this.stream?.getTracks() ?? []) {
      // The browser keeps the track for as long as the context goes on, and with it whoever listens.
      track.onended = null;
      track.stop();
    }
  }
}
