/*
 * Draws a controlled text field with a round button beside it. The text lives with the caller:
 * typing and the button both go out through `onChange`, and the new `value` comes back as a prop.
 */
import searchIcon from "lucide-static/icons/search.svg";
import clearIcon from "lucide-static/icons/x.svg";
import { type Ref, useRef } from "react";
import { RoundButton } from "#widgets/buttons/round-button.tsx";
import styles from "./search-field.module.css";
import { text } from "./texts.ts";

interface Props {
  ref: Ref<HTMLInputElement>;
  value: string;
  onChange: (value: string) => void;
}

export function SearchField({ ref, value, onChange }: Props) {
  const box = useRef<HTMLDivElement>(null);
  // The caller's `ref` may be a function or null, so the input is looked up through the wrapper
  // instead. With an empty field a press only brings the focus.
  const handleClick = () => {
    onChange("");
    box.current?.querySelector("input")?.focus();
  };
  return (
    <div ref={box} className={styles.searchField}>
      <input
        ref={ref}
        aria-label={text("search")}
        autoComplete="off"
        autoFocus={value === ""}
        placeholder={text("search")}
        spellCheck={false}
        type="text"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <RoundButton aria-label={text(value ? "clearSearch" : "search")} onClick={handleClick}>
        <img alt="" src={value ? clearIcon : searchIcon} />
      </RoundButton>
    </div>
  );
}
