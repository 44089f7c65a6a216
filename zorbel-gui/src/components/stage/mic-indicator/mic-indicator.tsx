/*
 * Draws a white microphone over the stage, scaled by the same helper as the monitors.
 */
import { colouredIcon } from "#widgets/icons/index.ts";
import { type StageDimensions, stageScaleStyle } from "../stage-dimensions.ts";
import styles from "./mic-indicator.module.css";
import microphone from "./microphone.svg?raw";

interface Props {
  className: string;
  /**
   * Used only for the scaling style; where the sign stands is up to `className`.
   */
  stageSize: StageDimensions;
}

/** Tells that the project listens to the microphone. */
export function MicIndicator({ className, stageSize }: Props) {
  return (
    <div className={className} style={stageScaleStyle(stageSize)}>
      <img alt="" className={styles.micImg} draggable={false} src={colouredIcon(microphone, "#ffffff")} />
    </div>
  );
}
