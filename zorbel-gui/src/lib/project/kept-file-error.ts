/**
 * A file could be written to, but stays: somebody else has changed it, and the user does not want to replace that. He saves
 * elsewhere, or not at all.
 */
export class KeptFileError extends Error {
  constructor(readonly wish: "elsewhere" | "cancelled") {
    super("The file was changed by somebody else and stays as it is");
  }
}
