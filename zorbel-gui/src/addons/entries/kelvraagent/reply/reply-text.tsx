import { memo, useMemo } from "react";
import { heightOf, NearView } from "../long-text/near-view.tsx";
import { CodeBlock } from "./code-block.tsx";
import { MarkdownText } from "./markdown-text.tsx";
import styles from "./reply.module.css";
import { splitReply, type TextPiece } from "./split-text.ts";

/** So many letters at the end of a reply are certainly in view when it is. */
const IN_VIEW = 6000;

const Piece = memo(({ kind, text }: TextPiece) => {
  if (kind === "markdown") return <MarkdownText text={text} />;
  return kind === "code" ? <CodeBlock code={text} /> : <p className={styles.plain}>{text}</p>;
});
Piece.displayName = "Piece";

/** What the agent says. While it grows, what is whole already keeps its place and look. */
export const ReplyText = memo(({ isGrowing, text }: { isGrowing: boolean; text: string }) => {
  const pieces = useMemo(() => splitReply(text, isGrowing), [isGrowing, text]);
  let rest = text.length;
  return (
    <div className={styles.reply} dir="auto">
      {pieces.map((piece, i) => {
        rest -= piece.text.length;
        return (
          <NearView height={() => heightOf(piece.text)} isAtOnce={rest < IN_VIEW} key={i}>
            <Piece {...piece} />
          </NearView>
        );
      })}
    </div>
  );
});
ReplyText.displayName = "ReplyText";
