/*
 * Draws a small picture of a block with one of three additions at its end, picked by name from a
 * table of ready-made shapes.
 */
import styles from "./custom-procedures.module.css";

/** What a card adds to the block. */
export type Addition = "text" | "boolean" | "label";

/**
 * Each shape is centred on y = 17, the middle of the block's body and of the bar before it. They
 * start near x = 50, clear of that bar, which ends at 42.
 */
const slots = {
  text: <rect fill="white" height="18" rx="9" width="34" x="50" y="8" />,
  boolean: <path d="M 59 8 h 18 l 9 9 l -9 9 h -18 l -9 -9 z" fill="var(--editorTheme3-more-tertiary)" />,
  label: (
    <text
      dominantBaseline="central"
      fill="var(--editorTheme3-blockText)"
      fontSize="13"
      fontWeight="500"
      textAnchor="middle"
      x="67"
      y="17"
    >
      abc
    </text>
  ),
};

/** A custom block with the addition at its end. */
export function OptionIcon({ addition }: { addition: Addition }) {
  return (
    <svg aria-hidden="true" className={styles.optionIcon} viewBox="0 0 100 40">
      <path
        d="M 4 1 h 7 l 4 4 h 10 l 4 -4 h 63 a 4 4 0 0 1 4 4 v 24 a 4 4 0 0 1 -4 4 h -63 l -4 4 h -10 l -4 -4 h -7 a 4 4 0 0 1 -4 -4 v -24 a 4 4 0 0 1 4 -4 z"
        fill="var(--editorTheme3-more-primary)"
        stroke="var(--editorTheme3-more-tertiary)"
        transform="translate(2 0)"
      />
      <rect fill="var(--editorTheme3-blockText)" height="4" opacity="0.6" rx="2" width="28" x="14" y="15" />
      {slots[addition]}
    </svg>
  );
}
