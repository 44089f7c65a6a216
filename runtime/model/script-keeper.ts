import type { Blocks } from "./blocks.ts";
import type { WorkspaceEvent } from "./workspace-events.ts";

/**
 * Somebody who keeps account of all that happens to the scripts of a project, as a room of several people does. Every
 * change is handed to it to be carried out. A change inside another one belongs to that.
 */
export interface ScriptKeeper {
  /** Changes that did not come from the code area are shown there at once, so it need not load the scripts again. */
  readonly isShowing: boolean;
  /**
   * `act` changes scripts, comments or variables and gives the events that tell of it; none if nothing changed. With
   * `isShown` the code area has done the same already.
   */
  edit(blocks: Blocks, act: () => readonly WorkspaceEvent[], isShown?: boolean): void;
  /** A change that nobody needs to be told, since it follows from something else, as that of a menu from a new name. */
  follow(blocks: Blocks, act: () => void): void;
}

/** The palette and the monitors are no part of the project, so nobody keeps account of them. */
const keeperOf = (blocks: Blocks): ScriptKeeper | null => (blocks.owner && blocks.runtime?.scriptKeeper) ?? null;

export function editScripts(blocks: Blocks, act: () => readonly WorkspaceEvent[], isShown = false): void {
  const keeper = keeperOf(blocks);
  if (keeper) keeper.edit(blocks, act, isShown);
  else act();
}

export function followInScripts(blocks: Blocks, act: () => void): void {
  const keeper = keeperOf(blocks);
  if (keeper) keeper.follow(blocks, act);
  else act();
}
