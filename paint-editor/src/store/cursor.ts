/*
 * Holds the name of the cursor to show. Starting the eye dropper hides the cursor, and ending it
 * gives "default", not the cursor from before.
 */
import { action, slice } from "#widgets/slice.ts";
import { paintLog, refuse } from "../log.ts";
import { activateEyeDropper, deactivateEyeDropper } from "./colors.ts";
import { type Cursor, Cursors } from "./enums.ts";

export const changeCursor = action("zorbel-paint/cursor/CHANGE_CURSOR", (cursorString: Cursor) => ({ cursorString }));

export const cursorReducer = slice<Cursor>("default")
  .on(changeCursor, (state, { cursorString }) => {
    if (cursorString === undefined) {
      return refuse(state, "Cursor should not be set to undefined. Use 'default'.");
    }
    // An unknown name is logged and still becomes the state; undefined alone is refused.
    if (!Object.values(Cursors).includes(cursorString)) {
      paintLog.warn(`Cursor should be a valid cursor string. Got: ${cursorString}`);
    }
    return cursorString;
  })
  .on(activateEyeDropper, () => "none")
  .on(deactivateEyeDropper, () => "default");
