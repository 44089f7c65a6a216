import type { EditorAction, RootState } from "../../reducers/store.ts";
import type { WaitOptions } from "../tab/element-waits.ts";
import type { AddonTab } from "../tab/tab.ts";

/** Not in the player, which has no bars but the stage's. */
export const isEditing = ({ zorbelGui }: RootState): boolean => !zorbelGui.mode.isPlayerOnly;

interface Options extends Pick<WaitOptions, "reduxCondition"> {
  /** Other actions with which it is made anew. */
  alsoAfter?: readonly EditorAction["type"][];
}

/**
 * Gives an element of the editor's bars, and from then on each one that takes its place: another mode or language makes
 * them anew.
 */
export async function* eachNew(
  tab: AddonTab,
  selector: string,
  { alsoAfter = [], reduxCondition }: Options = {},
): AsyncGenerator<HTMLElement, never> {
  const reduxEvents = ["zorbel-gui/mode/SET_PLAYER", "zorbel-gui/locales/SELECT_LOCALE", ...alsoAfter] as const;
  for (;;) yield await tab.waitForElement(selector, { markAsSeen: true, reduxCondition, reduxEvents });
}
