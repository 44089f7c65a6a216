import resetIcon from "lucide-static/icons/rotate-ccw.svg";
import styles from "./reset-button.module.css";
import { text } from "./texts.ts";

/** Gives defaults back. `of` is the id of the element that tells whose. */
export function ResetButton({ of, onClick }: { of?: string; onClick: () => void }) {
  return (
    <button
      aria-describedby={of}
      aria-label={text("reset")}
      className={styles.reset}
      title={text("reset")}
      type="button"
      onClick={onClick}
    >
      <img alt="" src={resetIcon} />
    </button>
  );
}
