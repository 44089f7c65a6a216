import { operations } from "#widgets/hook-point.ts";

/** What the rest of the editor has to know of the room of several people that the window is in. */
export const roomHooks = operations({
  /** The open project is that of another window, the host's. */
  isGuest: (): boolean => false,
  /** The connection is lost, and what is done here reaches nobody until it is back. */
  isAway: (): boolean => false,
  /** What is changing in the project right now was done by somebody else. */
  isApplying: (): boolean => false,
  leave: (): void => {},
});
