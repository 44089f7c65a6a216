/*
 * Cuts a long text into pieces that are drawn as the view comes near.
 */
import { useMemo } from "react";
import { heightOf, NearView } from "./near-view.tsx";
import { splitPlainText } from "./split-plain-text.ts";

/** A text as it was written, of any length. */
export function PlainText({ text }: { text: string }) {
  const pieces = useMemo(() => splitPlainText(text), [text]);
  if (pieces.length < 2) return text;
  // The last two are drawn at once: of 5 pieces, those at 3 and 4.
  return pieces.map((piece, i) => (
    <NearView height={() => heightOf(piece)} isAtOnce={i > pieces.length - 3} key={i}>
      <div>{piece}</div>
    </NearView>
  ));
}
