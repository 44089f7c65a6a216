import resetIcon from "lucide-static/icons/rotate-ccw.svg";
import { RoundButton } from "#widgets/buttons/round-button.tsx";
import styles from "./reset-button.module.css";
import { text } from "./texts.ts";

/** Gives defaults back. `of` is the id of the element that tells whose. */
export function ResetButton({ of, onClick }: { of?: string; onClick: () => void }) {
  return (
    <RoundButton
      aria-describedby={of}
      aria-label={text("reset")}
      className={styles.reset}
      title={text("reset")}
      onClick={onClick}
    >
      <img alt="" src={resetIcon} />
    </RoundButton>
  );
}
