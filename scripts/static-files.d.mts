/**
 * Tells TypeScript importers the shape of the copy list in the `.mjs` module.
 */
export const staticFiles: { from: string; to: string }[];
