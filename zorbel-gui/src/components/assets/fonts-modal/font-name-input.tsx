import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { FontManager } from "#runtime/fonts/font-manager.ts";
import { useAppearance } from "#widgets/appearance.ts";
import { Input } from "#widgets/fields/index.ts";
import styles from "./fonts-modal.module.css";

/** The list of the computer's fonts; the library of types lacks it. */
declare global {
  interface Window {
    queryLocalFonts?(): Promise<{ family: string }[]>;
  }
}

interface Props {
  fontManager: FontManager;
  /** The font comes from a file, so the computer's own are no suggestions. */
  isCustom?: boolean;
  /** Id of the text that says what is to be typed. */
  labelId?: string;
  name: string;
  placeholder?: string;
  onChange: (name: string) => void;
}

function useLocalFonts(): string[] {
  const [families, setFamilies] = useState<string[]>([]);
  useEffect(() => {
    window.queryLocalFonts?.().then(
      (fonts) => setFamilies([...new Set(fonts.map(({ family }) => family))]),
      // Refused: the field works without suggestions.
      () => {},
    );
  }, []);
  return families;
}

function suggestFonts(families: readonly string[], name: string): readonly string[] {
  const found = families.filter((family) => family.toLowerCase().includes(name.toLowerCase()));
  return found.length === 1 && found[0] === name ? [] : found;
}

/** The name of a font. It is changed into one that the project does not have yet when the field is left. */
export function FontNameInput({ fontManager, isCustom = false, labelId, name, placeholder, onChange }: Props) {
  const { isRtl } = useAppearance();
  const field = useRef<HTMLInputElement>(null);
  const [rect, setRect] = useState<DOMRect | null>(null);
  const suggestions = suggestFonts(useLocalFonts(), name);
  // The field that takes the focus at once does so before it is known by its reference.
  const measure = ({ currentTarget }: { currentTarget: HTMLElement }) => setRect(currentTarget.getBoundingClientRect());
  const isFocused = rect !== null;
  useEffect(() => {
    if (!isFocused) return;
    const follow = () => setRect(field.current!.getBoundingClientRect());
    window.addEventListener("resize", follow);
    // In a low window the dialog scrolls under the list.
    window.addEventListener("scroll", follow, true);
    return () => {
      window.removeEventListener("resize", follow);
      window.removeEventListener("scroll", follow, true);
    };
  }, [isFocused]);

  const finish = () => {
    setRect(null);
    onChange(isCustom ? fontManager.getUnusedCustomFont(name) : fontManager.getUnusedSystemFont(name));
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key === "Enter" && !event.nativeEvent.isComposing) finish();
  };
  return (
    <>
      <Input
        aria-labelledby={labelId}
        autoFocus
        className={styles.nameInput}
        placeholder={placeholder}
        ref={field}
        spellCheck={false}
        value={name}
        onBlur={finish}
        onChange={(event) => {
          measure(event);
          onChange(event.target.value);
        }}
        onFocus={measure}
        onKeyDown={handleKeyDown}
      />
      {rect &&
        !isCustom &&
        suggestions.length > 0 &&
        createPortal(
          <div
            className={styles.suggestions}
            dir={isRtl ? "rtl" : "ltr"}
            style={{
              left: rect.left - 4,
              top: rect.bottom + 4,
              width: rect.width + 8,
              maxHeight: `min(300px, 100vh - ${rect.bottom + 8}px)`,
            }}
          >
            {suggestions.map((family) => (
              <div
                className={styles.suggestion}
                key={family}
                style={{ fontFamily: `"${family}"` }}
                title={family}
                onMouseDown={(event) => {
                  // Before the field loses the focus.
                  event.preventDefault();
                  onChange(family);
                  // Until something else is typed.
                  setRect(null);
                }}
              >
                {family}
              </div>
            ))}
          </div>,
          document.body,
        )}
    </>
  );
}
