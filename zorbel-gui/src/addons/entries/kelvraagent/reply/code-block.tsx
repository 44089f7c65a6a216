/*
 * Draws code as a box of coloured spans: parts from highlightCode that have a kind get the class
 * of that name, the others stay bare text.
 */
import { useMemo } from "react";
import { highlightCode } from "./highlight.ts";
import styles from "./reply.module.css";

/** Code in a box of its own, with coloured words. */
export function CodeBlock({ code }: { code: string }) {
  // Cuts the code again only when it changes.
  const parts = useMemo(() => highlightCode(code), [code]);
  return (
    <pre className={styles.codeBox} dir="ltr">
      <code className={styles.markdownCode}>
        {parts.map(({ kind, text }, i) =>
          kind ? (
            <span className={styles[kind]} key={i}>
              {text}
            </span>
          ) : (
            text
          ),
        )}
      </code>
    </pre>
  );
}
