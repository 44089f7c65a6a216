/** Costumes that the agent has added, or somebody else in the room. They do not take this user's choice away, though the sprite wears them. */
export const addedByOthers = new WeakSet<object>();
