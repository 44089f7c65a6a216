/*
 * Lowers the stage's header only if `styleFromStart` gives a truthy result for the compact styles.
 */
import { styleFromStart } from "../../runtime/style-from-start.ts";
import { compactStyles, lowerHeader } from "./look.ts";

export function lookCompactFromStart(): void {
  if (styleFromStart("editor-compact", compactStyles)) lowerHeader();
}
