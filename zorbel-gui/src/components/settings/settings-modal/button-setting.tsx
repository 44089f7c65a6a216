/*
 * Renders a setting that is an action and not a value: a small button with its explanation
 * beneath. With nothing to switch on, it needs neither the active mark nor the help toggle.
 */
import type { ReactNode } from "react";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import styles from "./settings-modal.module.css";

interface Props {
  /** What the button does; always shown. */
  help: ReactNode;
  label: ReactNode;
  onClick: () => void;
}

export function ButtonSetting({ help, label, onClick }: Props) {
  return (
    <div className={styles.setting}>
      <div>
        <AccentButton small onClick={onClick}>
          {label}
        </AccentButton>
      </div>
      <div className={styles.detail}>{help}</div>
    </div>
  );
}
