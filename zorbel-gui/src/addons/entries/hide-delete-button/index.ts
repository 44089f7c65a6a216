/*
 * Hands the three style sheets to the addon loader under the names its manifest uses.
 */
import type { AddonResources } from "../../api.ts";
import costumes from "./costumes.css?inline";
import sounds from "./sounds.css?inline";
import sprites from "./sprites.css?inline";

export const resources: AddonResources = { "sprites.css": sprites, "costumes.css": costumes, "sounds.css": sounds };
