/*
 * Shows a search field whose text belongs to the parent: it comes in as filterQuery, and typing or
 * clearing goes out through callbacks. The clear button stays in the page at all times, and the
 * text decides about its tab stop and the active style.
 */
import searchSvg from "lucide-static/icons/search.svg?raw";
import clearSvg from "lucide-static/icons/x.svg?raw";
import { type ChangeEventHandler, useRef } from "react";
import { defineMessages, useIntl } from "react-intl";
import { buttonLabels } from "#widgets/buttons/labels.ts";
import { classNames } from "#widgets/class-names.ts";
import { accentIcon } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import styles from "./filter.module.css";

const messages = defineMessages({
  placeholder: { id: "gui.library.filterPlaceholder", defaultMessage: "Search", description: "In the search field" },
});

/**
 * Built once when the module loads and shared by all fields, so typing does not build the icons
 * again.
 */
const icons = { search: accentIcon(searchSvg), clear: accentIcon(clearSvg) };

interface Props {
  className?: string;
  filterQuery: string;
  /**
   * Receives the raw change event, so the parent reads the new text from its target.
   */
  onChange: ChangeEventHandler<HTMLInputElement>;
  onClear: () => void;
}

/** A search field that can be emptied. */
export function Filter({ className, filterQuery, onChange, onClear }: Props) {
  const intl = useIntl();
  const placeholder = intl.formatMessage(messages.placeholder);
  const input = useRef<HTMLInputElement>(null);
  // Focus goes back to the input so that typing can go on at once. The ref is certain to be set
  // here, as the input is always rendered and a click can only follow mounting.
  const handleClear = () => {
    onClear();
    // The button is gone with the text.
    input.current!.focus();
  };
  // The query is not trimmed: a single space counts as text, which turns on the active style and
  // makes the clear button reachable with the Tab key.
  return (
    <div className={classNames(className, styles.filter, filterQuery !== "" && styles.isActive)}>
      <ThemedImage className={styles.filterIcon} draggable={false} src={icons.search} />
      <input
        aria-label={placeholder}
        className={styles.filterInput}
        placeholder={placeholder}
        ref={input}
        type="text"
        value={filterQuery}
        onChange={onChange}
      />
      <button
        aria-label={intl.formatMessage(buttonLabels.clear)}
        className={styles.xIconWrapper}
        tabIndex={filterQuery === "" ? -1 : 0}
        type="button"
        onClick={handleClear}
      >
        <ThemedImage className={styles.xIcon} draggable={false} src={icons.clear} />
      </button>
    </div>
  );
}
