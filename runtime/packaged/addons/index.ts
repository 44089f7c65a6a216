/** What packaged pages get beyond the project itself, when the packager was asked for it. */
import type { Scaffolding } from "../scaffolding.ts";
import { connectGamepads } from "./gamepad.ts";
import { lockPointer } from "./pointer-lock.ts";
import { addSpecialVariables } from "./special-variables.ts";

export interface AddonOptions {
  gamepad: boolean;
  pointerlock: boolean;
  specialCloudBehaviors: boolean;
  unsafeCloudBehaviors: boolean;
  /** The machine itself pauses; its button needs nothing from here. */
  pause: boolean;
}

export function run(scaffolding: Scaffolding, options: AddonOptions): void {
  if (options.gamepad) connectGamepads(scaffolding);
  if (options.pointerlock) lockPointer(scaffolding);
  if (options.specialCloudBehaviors || options.unsafeCloudBehaviors) {
    addSpecialVariables(scaffolding, options.unsafeCloudBehaviors);
  }
}
