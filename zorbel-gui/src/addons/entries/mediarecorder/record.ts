import type { AudioEngine } from "#runtime/audio/index.ts";
import type { Renderer } from "#runtime/renderer/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { askBeforeLeaving } from "#widgets/ask-before-leaving.ts";
import { clamp } from "#widgets/geometry.ts";
import { withDuration } from "./webm-duration.ts";

export interface RecordOptions {
  secs: number;
  delay: number;
  audioEnabled: boolean;
  micEnabled: boolean;
  waitUntilFlag: boolean;
  useStopSign: boolean;
}

export type RecordState = { name: "waiting" | "recording" } | { name: "starting"; secs: number };

interface Surroundings {
  runtime: VirtualMachine["runtime"];
  /** Media type of the video. */
  type: string;
  show(state: RecordState): void;
  /** Is told what a wish to stop does from now on. */
  onStop(stop: () => void): void;
}

/** How long a second of the countdown lasts, in milliseconds; the rest goes by with showing it. */
const COUNTED_SECOND = 975;
/** In seconds: what the fields offer, which anything can be typed into. */
const LONGEST = 600;
/** As often a stage that stands still is taken, in milliseconds. */
const PICTURE_TIME = 100;
const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/** Null when the user refuses or has none. */
async function openMicrophone(): Promise<MediaStream | null> {
  try {
    return await navigator.mediaDevices.getUserMedia({ audio: true });
  } catch (error) {
    if (error instanceof DOMException && ["NotAllowedError", "NotFoundError"].includes(error.name)) return null;
    throw error;
  }
}

/** Records the stage. Gives null when there is nothing to keep; whatever it opened is closed in the end. */
export async function record(options: RecordOptions, { runtime, type, show, onStop }: Surroundings) {
  const endings: (() => void)[] = [];
  try {
    const microphone = options.micEnabled ? await openMicrophone() : null;
    if (microphone) endings.push(() => stopTracks(microphone));

    if (options.waitUntilFlag) {
      show({ name: "waiting" });
      const isStarted = await new Promise<boolean>((resolve) => {
        const start = () => resolve(true);
        runtime.once("PROJECT_START", start);
        endings.push(() => runtime.off("PROJECT_START", start));
        onStop(() => resolve(false));
      });
      if (!isStarted) return null;
    }

    const renderer = runtime.renderer as Renderer;
    const stream = renderer.canvas.captureStream();
    endings.push(() => stopTracks(stream));
    const engine = options.audioEnabled ? (runtime.audioEngine as AudioEngine | null) : null;
    if (engine || microphone) {
      // A context of its own goes on while the project is paused.
      const context = new AudioContext();
      endings.push(() => void context.close());
      const mix = new MediaStreamAudioDestinationNode(context);
      const add = (mediaStream: MediaStream) => new MediaStreamAudioSourceNode(context, { mediaStream }).connect(mix);
      if (engine) {
        const { inputNode } = engine;
        const sounds = new MediaStreamAudioDestinationNode(engine.audioContext);
        inputNode.connect(sounds);
        endings.push(() => inputNode.disconnect(sounds));
        add(sounds.stream);
      }
      if (microphone) add(microphone);
      stream.addTrack(mix.stream.getAudioTracks()[0]!);
    }

    const recorder = new MediaRecorder(stream, { mimeType: type });
    const chunks: Blob[] = [];
    recorder.addEventListener("dataavailable", ({ data }) => chunks.push(data));
    const stop = () => {
      if (recorder.state === "recording") recorder.stop();
    };
    onStop(stop);
    if (options.useStopSign) {
      runtime.once("PROJECT_STOP_ALL", stop);
      endings.push(() => runtime.off("PROJECT_STOP_ALL", stop));
    }

    const delay = clamp(options.delay || 0, 0, LONGEST);
    for (let secs = Math.floor(delay); secs > 0; secs--) {
      show({ name: "starting", secs });
      await wait(COUNTED_SECOND);
    }
    await wait((delay % 1) * 1000);

    show({ name: "recording" });
    const end = new Promise<void>((resolve, reject) => {
      recorder.addEventListener("stop", () => resolve());
      recorder.addEventListener("error", (event) => reject((event as ErrorEvent).error));
    });
    recorder.start(1000);
    endings.push(askBeforeLeaving());
    // Browsers take a picture only when there is a new one, and a stage that stands still has none to give. Silence has to
    // be recorded as well, so the project must not rest.
    const pictures = setInterval(() => {
      runtime.frameLoop.wake();
      if (!renderer.needsDraw) renderer.draw();
    }, PICTURE_TIME);
    endings.push(() => clearInterval(pictures));
    const begin = performance.now();
    const timer = setTimeout(stop, clamp(options.secs || 0, 1, LONGEST) * 1000);
    endings.push(() => clearTimeout(timer));
    await end;
    return await withDuration(new Blob(chunks, { type }), performance.now() - begin);
  } finally {
    for (const close of endings.reverse()) close();
  }
}
