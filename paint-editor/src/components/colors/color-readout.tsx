/*
 * Shows a slider's value rounded to one decimal, 33.333 as 33.3, and passes on what is submitted.
 * The rounding affects the display only, so the stored value keeps its precision.
 */
import { classNames } from "#widgets/class-names.ts";
import { BufferedPaintInput } from "../widgets/paint-input.tsx";
import pickerStyles from "./color-picker.module.css";
import styles from "./pq-color-readout.module.css";

interface Props {
  label: string;
  /** From 0 to 100. */
  value: number;
  /**
   * Gets a clamped number: 130 arrives as 100 and -5 as 0.
   */
  onChange(value: number): void;
}

/** The number beside a slider. */
export const ColorReadout = ({ label, value, onChange }: Props) => (
  <BufferedPaintInput
    aria-label={label}
    className={classNames(styles.readout, pickerStyles.labelReadout)}
    max={100}
    min={0}
    onSubmit={(submitted) => onChange(Math.max(0, Math.min(100, submitted)))}
    step="any"
    type="number"
    value={Math.round(value * 10) / 10}
  />
);
