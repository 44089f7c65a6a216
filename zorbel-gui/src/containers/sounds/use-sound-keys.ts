import type { RefObject } from "react";
import { isCovered } from "#widgets/is-covered.ts";
import { hasSelectedText } from "#widgets/selected-text.ts";
import { isStagePlayed } from "../../components/stage/stage-presses.ts";
import type { SoundSession } from "../../lib/audio/sound-session.ts";
import { useKeys } from "../../lib/keys.ts";

/** Typing, copying text and playing the project have nothing to do with the sound. */
function isForOthers({ ctrlKey, defaultPrevented, metaKey, target }: KeyboardEvent): boolean {
  if (isStagePlayed() && !ctrlKey && !metaKey) return true;
  const element = target as HTMLElement;
  // On the page itself keys are prevented from scrolling it, which says nothing about whom they are for.
  if (defaultPrevented && element !== document.body) return true;
  const isEditable = element.isContentEditable || /^(input|textarea|select)$/i.test(element.tagName ?? "");
  return isEditable || Boolean(document.querySelector('[role="dialog"]'));
}

/** Edits a sound by keyboard, while the editor can be seen. */
export function useSoundKeys(
  session: SoundSession | null,
  editor: RefObject<Element | null>,
  copy: () => void,
  paste: () => void,
): void {
  const forSound = (act: (session: SoundSession, event: KeyboardEvent) => unknown) => (event: KeyboardEvent) => {
    const isMeant = session && editor.current && !isForOthers(event) && !isCovered(editor.current);
    return isMeant ? act(session, event) : false;
  };
  const deleteSelection = forSound((session, { shiftKey }) => {
    if (session.selection) void (shiftKey ? session.deleteInverse() : session.delete());
  });
  useKeys({
    // With no step left, the browser would bring back what was typed in a field, and the next keys would be for that.
    undoSound: forSound((session, { shiftKey }) => void (shiftKey ? session.redo() : session.undo())),
    redoSound: forSound((session) => void session.redo()),
    // Text that is selected elsewhere is what the user wants to copy.
    copySound: forSound((_session, { shiftKey }) => !shiftKey && !hasSelectedText() && copy()),
    pasteSound: forSound((_session, { shiftKey }) => !shiftKey && paste()),
    selectSound: forSound((session, { shiftKey }) => {
      if (shiftKey) return false;
      getSelection()?.empty();
      session.select({ start: 0, end: 1 });
    }),
    playSound: forSound((session, { repeat, target }) => {
      // A button that the keyboard has reached is pressed with it.
      if ((target as Element).closest?.("button, [role=button]")) return false;
      if (repeat) return;
      if (session.playhead !== null) session.stop();
      else session.play();
    }),
    deleteSound: deleteSelection,
    eraseSound: deleteSelection,
    deselectSound: forSound((session) => session.select(null)),
  });
}
