/*
 * Supplies one stylesheet, which does all the reordering without a script.
 */
import type { AddonResources } from "../../api.ts";
import style from "./userstyle.css?inline";

export const resources: AddonResources = { "userstyle.css": style };
