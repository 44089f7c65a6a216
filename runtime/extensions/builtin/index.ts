/*
 * Gathers the builtin extensions in one table from id to a function that makes the extension.
 * Importing it loads the code of them all but constructs none. Nothing is kept here: a second call
 * makes a second, independent object, so whoever calls has to hold on to the result.
 */
import type { Runtime } from "../../engine/runtime.ts";
import type { PageExtension } from "../host.ts";
import { Boost } from "./boost/index.ts";
import { Ev3 } from "./ev3/index.ts";
import { ForceAndAcceleration } from "./gdxfor/index.ts";
import { KeyStarts } from "./makeymakey/index.ts";
import { MicroBit } from "./microbit/index.ts";
import { Music } from "./music/index.ts";
import { Pen } from "./pen/index.ts";
import { InputDetails } from "./pq/index.ts";
import { TextToSpeech } from "./text2speech/index.ts";
import { Translate } from "./translate/index.ts";
import { VideoSensing } from "./videoSensing/index.ts";
import { WeDo } from "./wedo2/index.ts";

/** The extensions that come with the program, by id; each is made when a project or the user asks for it. */
export const builtinExtensions: Readonly<Record<string, (runtime: Runtime) => PageExtension>> = {
  music: (runtime) => new Music(runtime),
  pen: (runtime) => new Pen(runtime),
  videoSensing: (runtime) => new VideoSensing(runtime),
  text2speech: (runtime) => new TextToSpeech(runtime),
  // Needs no runtime; a function that takes fewer parameters still fits the type.
  translate: () => new Translate(),
  makeymakey: (runtime) => new KeyStarts(runtime),
  // MicroBit gives the same id to describe and to its DeviceLink.
  microbit: (runtime) => new MicroBit(runtime),
  ev3: (runtime) => new Ev3(runtime),
  boost: (runtime) => new Boost(runtime),
  wedo2: (runtime) => new WeDo(runtime),
  gdxfor: (runtime) => new ForceAndAcceleration(runtime),
  pq: (runtime) => new InputDetails(runtime),
};
