/*
 * Registers `Renderer` with Blockly, so that injection can choose it by name.
 */
import * as Blockly from "blockly/core";
import { RENDERER, Renderer } from "./renderer.ts";

export function installRenderer(): void {
  Blockly.blockRendering.register(RENDERER, Renderer);
}
