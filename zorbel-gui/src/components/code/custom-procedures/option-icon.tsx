/*
 * Draws a small block and puts one of three ready-made shapes at its end, picked by the kind of
 * addition.
 */
import styles from "./custom-procedures.module.css";

/** What a card adds to the block. */
export type Addition = "text" | "boolean" | "label";

/**
 * Each shape is centred on y = 17, half of the 34 units of the view box. The boolean path runs
 * from x = 50 to 86 and y = 8 to 26, clear of the bar, which ends at 14 + 28 = 42.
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
    <svg aria-hidden="true" className={styles.optionIcon} viewBox="0 0 100 34">
      <rect
        fill="var(--editorTheme3-more-primary)"
        height="30"
        rx="11"
        stroke="var(--editorTheme3-more-tertiary)"
        width="96"
        x="2"
        y="2"
      />
      <rect fill="var(--editorTheme3-blockText)" height="4" opacity="0.6" rx="2" width="28" x="14" y="15" />
      {slots[addition]}
    </svg>
  );
}
