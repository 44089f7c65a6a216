/*
 * Maps the userscript name that the manifest lists to its mounting function.
 */
import type { AddonResources } from "../../api.ts";
import { mountAgentAddon } from "./panel/mount.tsx";

export const resources: AddonResources = { "userscript.js": mountAgentAddon };
