/** A mistake in a text that cannot become blocks. */
export class UcfError extends Error {
  constructor(
    message: string,
    /** Offset in the text. */
    readonly position?: number,
  ) {
    super(message);
  }
}
