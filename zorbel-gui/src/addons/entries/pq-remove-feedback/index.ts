/*
 * Hands out a style sheet alone; there is no script.
 */
import type { AddonResources } from "../../api.ts";
import style from "./remove-feedback.css?inline";

export const resources: AddonResources = { "remove-feedback.css": style };
