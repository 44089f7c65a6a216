/*
 * Renders an on/off setting as a labelled checkbox with help. The value also serves as the active
 * mark, so switching the setting on opens its help. No state is kept here; the caller must pass
 * the new value back.
 */
import type { ChangeEventHandler, ReactNode } from "react";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import { SettingWithHelp } from "./setting-with-help.tsx";
import styles from "./settings-modal.module.css";

interface Props {
  help: ReactNode;
  label: ReactNode;
  slug?: string;
  value: boolean;
  onChange: ChangeEventHandler<HTMLInputElement>;
}

export function BooleanSetting({ help, label, slug, value, onChange }: Props) {
  return (
    <SettingWithHelp
      active={value}
      help={help}
      primary={
        <label className={styles.switch}>
          <Checkbox checked={value} className={styles.checkbox} onChange={onChange} />
          {label}
        </label>
      }
      slug={slug}
    />
  );
}
