import { memo, type ReactElement, type ReactNode } from "react";
import Markdown, { type Components, type Options } from "react-markdown";
import remarkGfm from "remark-gfm";
import { CodeBlock } from "./code-block.tsx";
import { limitDepth } from "./limit-depth.ts";
import styles from "./reply.module.css";

/** It shows where it leads. Addresses of another kind would open something of the editor's own. */
function OutsideLink({ address = "", children }: { address?: string; children: ReactNode }) {
  if (!/^(https?:\/\/|mailto:)/i.test(address)) return <span>{children}</span>;
  return (
    <a href={address} rel="noopener noreferrer" target="_blank" title={address}>
      {children}
    </a>
  );
}

/** Replies are foreign text: nothing in them is loaded or opened by itself. */
const components: Components = {
  a: ({ children, href, ...more }) =>
    // The way back from a note would be an address of the editor's.
    "data-footnote-backref" in more ? null : <OutsideLink address={href}>{children}</OutsideLink>,
  img: ({ alt, src }) => <OutsideLink address={String(src)}>{alt || src}</OutsideLink>,
  pre: ({ children }) => children,
  // Only code with a box of its own ends with a line.
  code: ({ children }) =>
    String(children).endsWith("\n") ? (
      <CodeBlock code={String(children).slice(0, -1)} />
    ) : (
      <code className={styles.markdownInlineCode}>{children}</code>
    ),
  // Wide ones scroll by themselves.
  table: ({ children }) => (
    <div className={styles.tableBox}>
      <table>{children}</table>
    </div>
  ),
};

const options: Options = { components, remarkPlugins: [remarkGfm, limitDepth], urlTransform: (address) => address };

function format(text: string): ReactElement | string {
  try {
    return Markdown({ ...options, children: text });
  } catch {
    // Markup can be made so that no reader gets through it.
    return text;
  }
}

/** Formatted text, read once. */
export const MarkdownText = memo(({ text }: { text: string }) => format(text));
MarkdownText.displayName = "MarkdownText";
