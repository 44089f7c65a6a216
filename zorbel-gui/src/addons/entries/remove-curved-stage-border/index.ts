/*
 * Hands out one style sheet, under the name that the manifest lists.
 */
import type { AddonResources } from "../../api.ts";
import style from "./remove-borders.css?inline";

export const resources: AddonResources = { "remove-borders.css": style };
