/*
 * Draws a monitor's value in three forms: a row with its label, the value alone, and a row with a
 * slider that sets the variable. The readouts take the value from the store by the monitor's id,
 * because the container is not drawn again when just the value changes. The other fields come from
 * the record in the props.
 */
import type { Monitor } from "#runtime/engine/monitors.ts";
import { sliderStep } from "#runtime/stage/monitors/slider-range.ts";
import { showValue } from "#runtime/stage/monitors/values.ts";
import { classNames } from "#widgets/class-names.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import styles from "./monitor.module.css";
import { NO_DRAG_CLASS } from "./use-monitor-drag.ts";

export interface CategoryColor {
  background: string;
  text: string;
}

export interface ReadoutProps {
  categoryColor: CategoryColor;
  label: string;
  /** Its value may be an old one. */
  monitor: Monitor;
}

/**
 * Gives undefined when the store has no monitor with this id.
 */
export const useMonitorValue = ({ id }: Monitor): unknown =>
  useEditorState((state) => state.zorbelGui.monitors.get(id)?.value);

const colourStyle = ({ background, text }: CategoryColor) => ({ background, color: text });

export function DefaultReadout({ categoryColor, label, monitor }: ReadoutProps) {
  const value = useMonitorValue(monitor);
  return (
    <div className={styles.defaultMonitor}>
      <div className={styles.row}>
        <div className={styles.label}>{label}</div>
        <div className={styles.value} style={colourStyle(categoryColor)}>
          {showValue(value)}
        </div>
      </div>
    </div>
  );
}

/**
 * Leaves out the label, although the container passes the same props to whichever readout it has
 * chosen.
 */
export function LargeReadout({ categoryColor, monitor }: ReadoutProps) {
  const value = useMonitorValue(monitor);
  return (
    <div className={styles.largeValue} style={colourStyle(categoryColor)}>
      {showValue(value)}
    </div>
  );
}

/** A readout with which the user sets the variable. */
export function SliderReadout(props: ReadoutProps) {
  const { id, isDiscrete, sliderMax, sliderMin, targetId } = props.monitor;
  // A value that is no number, such as "abc", puts the slider at 0, or at the nearest limit if 0
  // is out of range. The text above still shows the value itself.
  const value = useMonitorValue(props.monitor);
  const vm = useEditorState((state) => state.zorbelGui.vm);
  // The step is worked out from the same converted numbers that limit the input, so the two agree.
  const range = { min: Number(sliderMin), max: Number(sliderMax), isDiscrete };
  return (
    <div className={styles.defaultMonitor}>
      <div className={styles.row}>
        <div className={styles.label}>{props.label}</div>
        <div className={styles.value} style={colourStyle(props.categoryColor)}>
          {showValue(value)}
        </div>
      </div>
      <input
        aria-label={props.label}
        className={classNames(styles.slider, NO_DRAG_CLASS)}
        max={range.max}
        min={range.min}
        step={sliderStep(range)}
        type="range"
        value={Number(value) || 0}
        onChange={(event) => vm.setVariableValue(targetId, id, event.target.valueAsNumber)}
        // Keys go on to the project.
        onPointerUp={(event) => event.currentTarget.blur()}
      />
    </div>
  );
}
