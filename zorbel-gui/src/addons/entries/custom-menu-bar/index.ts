/*
 * Supplies two stylesheets without a script, and the manifest's conditions apply at most one.
 */
import type { AddonResources } from "../../api.ts";
import icons from "./menu-icons.css?inline";
import labels from "./menu-labels.css?inline";

export const resources: AddonResources = { "menu-icons.css": icons, "menu-labels.css": labels };
