/*
 * Gathers the runtime's modules and the test helpers in one object and sets it as a global, so
 * that code run inside the page reaches them without imports.
 */
import * as audio from "../audio/index.ts";
import * as runtime from "../index.ts";
import * as renderer from "../renderer/index.ts";
import * as camera from "../stage/camera.ts";
import * as svg from "../svg/index.ts";
import { buildProject } from "./build.ts";
import * as figure from "./skeleton-figure.ts";
import * as sound from "./sound.ts";

/** What page tests find on the page. */
export const stage = { audio, camera, renderer, svg, runtime, buildProject, figure, sound };
export type StageModules = typeof stage;

declare global {
  // Has to be var: let and const would not become properties of globalThis.
  var stageModules: StageModules;
}

globalThis.stageModules = stage;
