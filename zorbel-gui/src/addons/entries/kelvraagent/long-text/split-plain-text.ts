const PIECE = 4000;

/** Cuts a text at the ends of lines, or anywhere in one that has no end. */
export function splitPlainText(text: string): string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length; ) {
    const limit = start + PIECE;
    const lineEnd = limit < text.length ? text.lastIndexOf("\n", limit) : -1;
    const end = lineEnd > start ? lineEnd + 1 : limit;
    // The box of the next piece makes the last break itself.
    pieces.push(text.slice(start, lineEnd > start ? lineEnd : end));
    start = end;
  }
  return pieces;
}
