/*
 * Lays out a finished recording: its waveform with the trimmer on top, one button that plays or
 * stops, and a row to record again or save. It keeps no state. What is shown follows from the
 * props, and each action goes straight back through a callback. The same Meter as in the recording
 * step stands at the side, held at level 0 so that no bar is lit.
 */
import { defineMessages, FormattedMessage } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { accentIcon } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import type { Selection } from "../../../lib/audio/samples.ts";
import { AudioTrimmer } from "../audio-trimmer/audio-trimmer.tsx";
import { Waveform } from "../audio-trimmer/waveform.tsx";
import { Meter } from "./meter.tsx";
import playSvg from "./play.svg?raw";
import reRecordSvg from "./re-record.svg?raw";
import styles from "./record-modal.module.css";
import stopSvg from "./stop-playback.svg?raw";

const messages = defineMessages({
  stop: { id: "gui.playbackStep.stopMsg", defaultMessage: "Stop", description: "Button" },
  play: { id: "gui.playbackStep.playMsg", defaultMessage: "Play", description: "Button" },
  loading: { id: "gui.playbackStep.loadingMsg", defaultMessage: "Loading...", description: "While a sound is saved" },
  save: { id: "gui.playbackStep.saveMsg", defaultMessage: "Save", description: "Button" },
  reRecord: { id: "gui.playbackStep.reRecordMsg", defaultMessage: "Re-record", description: "Button" },
});

/**
 * Made once when the module loads, so that drawing the view again does not build the pictures
 * anew.
 */
const icons = {
  play: accentIcon(playSvg),
  stop: accentIcon(stopSvg),
  reRecord: accentIcon(reRecordSvg),
};

interface Props {
  /**
   * While true, Re-record and Save are disabled and Save reads "Loading...". The play button stays
   * usable.
   */
  encoding: boolean;
  /**
   * Drawn whole, whatever the selection is. An empty list leaves the waveform without a path.
   */
  levels: readonly number[];
  /**
   * Handed on to the trimmer. The main button goes by playing and not by this.
   */
  playhead: number | null;
  playing: boolean;
  /**
   * Never null here, unlike in the sound editor: some part is always chosen.
   */
  selection: Selection;
  onBack: () => void;
  onPlay: () => void;
  onSetTrim: (selection: Selection) => void;
  onStopPlaying: () => void;
  /**
   * Gets no arguments, so the owner has to know the current selection itself.
   */
  onSubmit: () => void;
}

/** The recording, to be listened to, cut and kept. */
export function PlaybackStepView(props: Props) {
  const { encoding, levels, playing } = props;
  return (
    <>
      <div className={styles.visualizationContainer}>
        <div className={styles.meterContainer}>
          <Meter height={172} level={0} width={20} />
        </div>
        <div className={classNames(styles.waveformContainer, styles.hasWaveform)}>
          <Waveform data={levels} height={150} width={480} />
          <AudioTrimmer playhead={props.playhead} selection={props.selection} onSetTrim={props.onSetTrim} />
        </div>
      </div>
      <button className={styles.mainButton} type="button" onClick={playing ? props.onStopPlaying : props.onPlay}>
        <ThemedImage draggable={false} src={playing ? icons.stop : icons.play} />
        <FormattedMessage {...(playing ? messages.stop : messages.play)} />
      </button>
      <div className={styles.buttonRow}>
        <button className={styles.reRecordButton} disabled={encoding} type="button" onClick={props.onBack}>
          <ThemedImage draggable={false} src={icons.reRecord} />
          <FormattedMessage {...messages.reRecord} />
        </button>
        <AccentButton className={styles.saveButton} disabled={encoding} onClick={props.onSubmit}>
          <FormattedMessage {...(encoding ? messages.loading : messages.save)} />
        </AccentButton>
      </div>
    </>
  );
}
