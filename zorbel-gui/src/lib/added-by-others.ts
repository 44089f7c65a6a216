/** Costumes that somebody else in the room has added. They do not take this user's choice away, though the sprite wears them. */
export const addedByOthers = new WeakSet<object>();
