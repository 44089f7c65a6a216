/** Letters between which a line may break, with the closing punctuation that may not begin a line. */
const UNSPACED = "\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}ー々〇《「『（【";
const CLOSING = "、。，．：；？！）】」』》〉…”’ぁぃぅぇぉっゃゅょァィゥェォッャュョー";
const PIECES = new RegExp(`\\s+|[${UNSPACED}][${CLOSING}]*|[^\\s${UNSPACED}]+`, "gu");

/** Made when a word is first too long: it loads tables of the whole Unicode. */
let letters: Intl.Segmenter | undefined;

/** Breaks a text into lines of at most `width`, between words where that is possible. */
export function wrapText(text: string, width: number, measure: (text: string) => number): string[] {
  const lines: string[] = [];
  for (const paragraph of text.split(/\r\n|[\n\r\u2028\u2029]/)) {
    let line = "";
    for (const piece of paragraph.match(PIECES) ?? []) {
      if (measure((line + piece).trimEnd()) <= width) {
        line += piece;
        continue;
      }
      if (line.trim() !== "") lines.push(line.trimEnd());
      line = piece.trimStart();
      if (measure(line) <= width) continue;
      // One word alone is too long.
      letters ??= new Intl.Segmenter(undefined, { granularity: "grapheme" });
      let part = "";
      for (const { segment } of letters.segment(line)) {
        if (part !== "" && measure(part + segment) > width) {
          lines.push(part);
          part = "";
        }
        part += segment;
      }
      line = part;
    }
    lines.push(line.trimEnd());
  }
  return lines;
}
