import { lookCompactFromStart } from "./entries/editor-compact/from-start.ts";
import { foldPropertiesFromStart } from "./entries/sprite-properties/from-start.ts";

/** Add-ons start once the editor is there. The look of these is there before, or everything would move then. */
export function lookAsChosenFromStart(): void {
  lookCompactFromStart();
  foldPropertiesFromStart();
}
