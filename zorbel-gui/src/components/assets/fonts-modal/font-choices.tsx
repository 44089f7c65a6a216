/*
 * Holds the parts that both screens for adding a font share: a text area to try a family in, the
 * choice of a fallback and the Add button. The parts do not know each other; the screen that shows
 * them keeps the chosen fallback and passes it back in, also as the end of the family list that
 * the text area is drawn with.
 */
import { useState } from "react";
import { FormattedMessage } from "react-intl";
import { toCssFamily } from "#paint-editor/store/fonts.ts";
import { fontFamilies } from "#runtime/svg/index.ts";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import styles from "./fonts-modal.module.css";

/**
 * Serves as first text, label and placeholder, so an emptied text area still shows the font.
 */
const SAMPLE = "The quick brown fox jumps over the lazy dog.";

/** Text to try a font with. */
export function FontPlayground({ family }: { family: string }) {
  const [text, setText] = useState(SAMPLE);
  return (
    <textarea
      aria-label={SAMPLE}
      className={styles.playground}
      dir="auto"
      placeholder={SAMPLE}
      spellCheck={false}
      style={{ fontFamily: toCssFamily(family) }}
      value={text}
      onChange={({ target }) => setText(target.value)}
    />
  );
}

/** Families whose value is no name to show. */
const labels: Record<string, string | undefined> = {
  [fontFamilies.CHINESE]: "中文",
  [fontFamilies.JAPANESE]: "日本語",
  [fontFamilies.KOREAN]: "한국어",
  [fontFamilies.MOPED_LIKE]: "Mopeds",
};

interface FallbackProps {
  fallback: string;
  onChange: (family: string) => void;
}

/** What is drawn where the font is missing. */
export function FallbackFontChooser({ fallback, onChange }: FallbackProps) {
  // The family's value is its key, what onChange gets and what is compared with the current
  // choice. The labels change just the text on the button, and a family without one shows its
  // value.
  return (
    <>
      <p>
        <FormattedMessage
          defaultMessage="Choose a fallback font to use if the font fails to load or is deleted:"
          description="Above a choice of fonts"
          id="pq.fonts.fallback"
        />
      </p>
      <div className={styles.fallbacks}>
        {Object.values(fontFamilies).map((family) => (
          <button
            aria-pressed={family === fallback}
            className={classNames(styles.fallback, family === fallback && styles.selected)}
            key={family}
            style={{ fontFamily: toCssFamily(family) }}
            type="button"
            onClick={() => onChange(family)}
          >
            {labels[family] ?? family}
          </button>
        ))}
      </div>
    </>
  );
}

export function AddFontButton({ disabled, onClick }: { disabled: boolean; onClick: () => void }) {
  return (
    <AccentButton className={styles.addButton} disabled={disabled} onClick={onClick}>
      <FormattedMessage defaultMessage="Add" description="Adds the font to the project" id="pq.fonts.add" />
    </AccentButton>
  );
}
