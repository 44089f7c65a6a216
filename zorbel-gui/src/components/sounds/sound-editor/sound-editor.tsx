/*
 * Lays out the editor of one sound: name, undo and redo, clipboard tools, the waveform with its
 * selector, the play button with the effects, and a line with time, channels and size. It keeps no
 * state and changes no samples. The owner passes in what is possible and what is selected, and
 * hears of each action through a callback. Places in the sound, such as the playhead and the ends
 * of the selection, are fractions of its length, and formatProgress turns them into seconds for
 * display.
 */
import playSvg from "lucide-static/icons/play.svg?raw";
import stopSvg from "lucide-static/icons/square.svg?raw";
import type { MouseEvent, Ref } from "react";
import { FormattedMessage, useIntl } from "react-intl";
import { useAppearance } from "#widgets/appearance.ts";
import { IconButton } from "#widgets/buttons/icon-button.tsx";
import { RoundButton } from "#widgets/buttons/round-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { BufferedInput, Label } from "#widgets/fields/index.ts";
import { filled, whiteIcon } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import type { EffectName } from "../../../lib/audio/effects.ts";
import { formatSoundSize, formatSoundTime } from "../../../lib/audio/format-sound.ts";
import { type Selection, WHOLE } from "../../../lib/audio/samples.ts";
import { AudioSelector } from "../audio-trimmer/audio-selector.tsx";
import { Waveform } from "../audio-trimmer/waveform.tsx";
import styles from "./sound-editor.module.css";
import { effectRows, icons, messages } from "./sound-editor-rows.ts";

interface Props {
  canPaste: boolean;
  canRedo: boolean;
  canUndo: boolean;
  /**
   * The levels drawn as the waveform. An empty list draws no path.
   */
  chunkLevels: readonly number[];
  /** In seconds. */
  duration: number;
  /**
   * Chooses between the words for mono and stereo, and adds the notice that editing converts the
   * sound to mono.
   */
  isStereo: boolean;
  name: string;
  /**
   * A fraction of the whole sound and not of the selection. Null means that nothing is playing.
   */
  playhead: number | null;
  ref?: Ref<HTMLDivElement>;
  /**
   * Null when nothing is selected. Delete is then disabled, and the time shown is that of the
   * whole sound.
   */
  selection: Selection | null;
  /** In bytes. */
  size: number;
  /**
   * Disables the effect whose name is "higher", and no other.
   */
  tooLoud: boolean;
  onChangeName: (name: string) => void;
  /**
   * Called on mouse down anywhere in the editor, so before the click that a button inside it gets.
   */
  onContainerClick: (event: MouseEvent) => void;
  /**
   * Copy and Copy to New stay enabled without a selection, so both handlers have to cope with
   * null.
   */
  onCopy: () => void;
  onCopyToNew: () => void;
  /**
   * Can be called as soon as there is a selection, even one whose start and end are equal.
   */
  onDelete: () => void;
  onEffect: (effect: EffectName) => void;
  onPaste: () => void;
  onPlay: () => void;
  onRedo: () => void;
  /**
   * Null takes the selection away, which the trimmer of the recording view cannot do.
   */
  onSetTrim: (selection: Selection | null) => void;
  onStop: () => void;
  onUndo: () => void;
}

const playIcon = whiteIcon(filled(playSvg));
const stopIcon = whiteIcon(filled(stopSvg));

/** From here on a sound may be refused where projects are shared. */
const LARGE = 10_000_000;

/** Where it is in what is played, and how long that is. */
function formatProgress({ duration, playhead, selection }: Pick<Props, "duration" | "playhead" | "selection">): string {
  // Without a selection the time runs over the whole sound.
  const { start, end } = selection ?? WHOLE;
  // The subtraction comes first, then a length of 0 is replaced by 1: a selection from 0.5 to 0.5
  // counts as the whole duration. With 8 seconds and a selection from 0.25 to 0.75 the length is
  // 0.5 * 8 = 4 seconds.
  const length = (end - start || 1) * duration;
  // Counted from the start of the selection. In the same example a playhead at 0.5 gives 0.25 * 8
  // = 2 seconds. When nothing plays, the start stands in for the playhead and the result is 0.
  const elapsed = ((playhead ?? start) - start) * duration;
  return `${formatSoundTime(elapsed)} / ${formatSoundTime(length)}`;
}

/** The selected sound: its waveform, and all that can be done with it. */
export function SoundEditor(props: Props) {
  const { canPaste, canRedo, canUndo, chunkLevels, isStereo, playhead, selection, size } = props;
  const { isRtl } = useAppearance();
  const intl = useIntl();
  // A class name or false. It turns round the undo group, Copy to New and the effect rows marked
  // isMirrored.
  const mirrored = isRtl && styles.mirrored;
  // Compared with null because a playhead of 0, at the very start, is playing too.
  const isPlaying = playhead !== null;
  // The two notices at the end are independent and can stand together. Neither disables a button.
  return (
    <div className={styles.editorContainer} ref={props.ref} onMouseDown={props.onContainerClick}>
      <div className={styles.row}>
        <div className={styles.inputGroup}>
          <Label text={<FormattedMessage {...messages.sound} />}>
            <BufferedInput type="text" value={props.name} onSubmit={props.onChangeName} />
          </Label>
        </div>
        <div className={classNames(styles.inputGroup, mirrored)}>
          <button
            className={styles.button}
            disabled={!canUndo}
            title={intl.formatMessage(messages.undo)}
            type="button"
            onClick={props.onUndo}
          >
            <ThemedImage draggable={false} src={icons.undo} />
          </button>
          <button
            className={styles.button}
            disabled={!canRedo}
            title={intl.formatMessage(messages.redo)}
            type="button"
            onClick={props.onRedo}
          >
            <ThemedImage draggable={false} src={icons.redo} />
          </button>
        </div>
        <div className={styles.inputGroup}>
          <IconButton
            className={styles.toolButton}
            img={icons.copy}
            title={<FormattedMessage {...messages.copy} />}
            onClick={props.onCopy}
          />
          <IconButton
            className={styles.toolButton}
            disabled={!canPaste}
            img={icons.paste}
            title={<FormattedMessage {...messages.paste} />}
            onClick={props.onPaste}
          />
          <IconButton
            className={classNames(styles.toolButton, mirrored)}
            img={icons.copyToNew}
            title={<FormattedMessage {...messages.copyToNew} />}
            onClick={props.onCopyToNew}
          />
        </div>
        <IconButton
          className={styles.toolButton}
          disabled={!selection}
          img={icons.delete}
          title={<FormattedMessage {...messages.delete} />}
          onClick={props.onDelete}
        />
      </div>
      <div className={styles.row}>
        <div className={styles.waveformContainer}>
          <Waveform data={chunkLevels} height={160} width={600} />
          <AudioSelector playhead={playhead} selection={selection} onSetTrim={props.onSetTrim} />
        </div>
      </div>
      <div className={classNames(styles.row, styles.rowReverse)}>
        <RoundButton
          className={styles.playButton}
          title={intl.formatMessage(isPlaying ? messages.stop : messages.play)}
          onClick={isPlaying ? props.onStop : props.onPlay}
        >
          <img alt="" draggable={false} src={isPlaying ? stopIcon : playIcon} />
        </RoundButton>
        <div className={styles.effects}>
          {effectRows.map(({ effect, icon, isMirrored, label }) => (
            <IconButton
              className={classNames(styles.effectButton, isMirrored && mirrored)}
              disabled={effect === "higher" && props.tooLoud}
              img={icon}
              key={effect}
              title={<FormattedMessage {...label} />}
              onClick={() => props.onEffect(effect)}
            />
          ))}
        </div>
      </div>
      <div className={classNames(styles.row, styles.infoRow)}>
        <div className={styles.duration}>{formatProgress(props)}</div>
        <div>
          <FormattedMessage {...(isStereo ? messages.stereo : messages.mono)} />{" "}
          <bdi dir="ltr">({formatSoundSize(size)})</bdi>
        </div>
      </div>
      {size >= LARGE && (
        <div className={styles.alert}>
          <FormattedMessage {...messages.tooLarge} />
        </div>
      )}
      {isStereo && (
        <div className={styles.alert}>
          <FormattedMessage {...messages.stereoAlert} />
        </div>
      )}
    </div>
  );
}

/** Stands in its place where the window has no sound. */
export function SoundEditorNotSupported() {
  return (
    <div className={styles.notSupported}>
      <FormattedMessage
        defaultMessage="Sound editor is not supported in this browser."
        description="In place of the sound editor"
        id="pq.soundEditorNotSupported"
      />
    </div>
  );
}
