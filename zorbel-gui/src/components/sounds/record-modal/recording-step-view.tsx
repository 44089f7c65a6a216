/*
 * Shows the microphone's level beside either a help text or the waveform of what has been
 * recorded, with one button below that starts or stops. It keeps no state: listening decides which
 * help text is shown and whether the button works, levels decides between text and waveform, and
 * recording decides what a click calls. The live level drives both the meter and the halo round
 * the record button.
 */
import stopSvg from "lucide-static/icons/square.svg?raw";
import { FormattedMessage, type MessageDescriptor } from "react-intl";
import { useAppearance } from "#widgets/appearance.ts";
import { isFirstClick } from "#widgets/buttons/first-click.ts";
import { classNames } from "#widgets/class-names.ts";
import { colouredIcon, filled } from "#widgets/icons/index.ts";
import { Waveform } from "../audio-trimmer/waveform.tsx";
import { Meter } from "./meter.tsx";
import styles from "./record-modal.module.css";

/**
 * Here satisfies checks the descriptors and keeps the exact keys. The name arrow in the permission
 * text must match the value passed below, in translations too.
 */
const messages = {
  beginRecord: {
    id: "gui.recordingStep.beginRecord",
    defaultMessage: "Begin recording by clicking the button below",
    description: "While the microphone is open",
  },
  permission: {
    id: "gui.recordingStep.permission",
    defaultMessage: "{arrow}We need your permission to use your microphone",
    description: "The arrow points at the browser's question",
  },
  stop: { id: "gui.recordingStep.stop", defaultMessage: "Stop recording", description: "Button" },
  record: { id: "gui.recordingStep.record", defaultMessage: "Record", description: "Button" },
} satisfies Record<string, MessageDescriptor>;

const stopIcon = colouredIcon(filled(stopSvg), "#ff4c4c");

interface Props {
  /**
   * Widens the halo: its radius is 27 at level 0 and 27 + 5 = 32 at level 1.
   */
  level: number;
  /**
   * Null shows the help text. An empty list already counts as a waveform, though one without a
   * path.
   */
  levels: readonly number[] | null;
  /**
   * While false the button is disabled, whether it would start or stop.
   */
  listening: boolean;
  recording: boolean;
  onRecord: () => void;
  onStopRecording: () => void;
}

/** The microphone's level, and the button that starts and ends a recording. */
export function RecordingStepView({ level, levels, listening, recording, onRecord, onStopRecording }: Props) {
  const { isRtl } = useAppearance();
  // Up and to the left, or to the right where the interface reads from right to left. The no-break
  // space keeps the arrow on the same line as the text after it.
  const arrow = `${isRtl ? "\u2197" : "\u2196"}\uFE0F \u00A0`;
  return (
    <>
      <div className={styles.visualizationContainer}>
        <div className={styles.meterContainer}>
          <Meter height={172} level={level} width={20} />
        </div>
        <div className={classNames(styles.waveformContainer, levels && styles.hasWaveform, levels && styles.isLive)}>
          {levels ? (
            <Waveform data={levels} height={150} width={440} />
          ) : (
            <span className={styles.helpText}>
              {listening ? (
                <FormattedMessage {...messages.beginRecord} />
              ) : (
                <FormattedMessage {...messages.permission} values={{ arrow }} />
              )}
            </span>
          )}
        </div>
      </div>
      <button
        className={classNames(styles.mainButton, styles.isRecord)}
        disabled={!listening}
        type="button"
        onClick={(event) => isFirstClick(event) && (recording ? onStopRecording() : onRecord())}
      >
        {recording ? (
          <img alt="" draggable={false} src={stopIcon} />
        ) : (
          <svg aria-hidden="true" height="52" viewBox="0 0 52 52" width="52">
            <circle cx="26" cy="26" fill="#ff4c4c" r="25" />
            <circle cx="26" cy="26" fill="#ff4c4c" opacity="0.3" r={27 + 5 * level} />
          </svg>
        )}
        <FormattedMessage {...(recording ? messages.stop : messages.record)} />
      </button>
    </>
  );
}
