/*
 * Takes a sound from the microphone in two steps within one dialog. The first step holds a
 * recorder for as long as it is mounted and hands over a finished recording; its presence in the
 * dialog's state is what brings up the second step. There the user plays and trims it, and
 * submitting encodes the selected part and adds it to the project. Going back drops the recording
 * and mounts the first step anew, with another recorder.
 */
import { useEffect, useRef, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import { makeBuffer } from "#runtime/audio/index.ts";
import type { Sound } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Box } from "#widgets/layout/box.tsx";
import { PlaybackStepView } from "../../components/sounds/record-modal/playback-step-view.tsx";
import styles from "../../components/sounds/record-modal/record-modal.module.css";
import { RecordingStepView } from "../../components/sounds/record-modal/recording-step-view.tsx";
import { getSharedAudioContext } from "../../lib/audio/audio-context.ts";
import { AudioRecorder, type Recording } from "../../lib/audio/audio-recorder.ts";
import { AudioBufferPlayer } from "../../lib/audio/buffer-player.ts";
import { addRecordedSound, cut, toWav } from "../../lib/audio/samples.ts";
import { guiLog } from "../../lib/log.ts";

const messages = defineMessages({
  title: { id: "gui.recordModal.title", defaultMessage: "Record Sound", description: "Title of the dialog" },
  failure: {
    id: "gui.recordingStep.alertMsg",
    defaultMessage: "Could not start recording",
    description: "The microphone is missing or refused",
  },
  lost: {
    id: "pq.recordModal.lost",
    defaultMessage: "The microphone is gone. What was recorded until then is kept.",
    description: "The microphone was unplugged during a recording",
  },
  saveFailure: {
    id: "pq.recordModal.saveFailure",
    defaultMessage: "The sound could not be saved. Please try again.",
    description: "The recording is kept",
  },
});

interface RecordingProps {
  onBegin: () => void;
  onRecorded: (recording: Recording) => void;
}

/** Holds the microphone while it is in the page. */
function RecordingStep({ onBegin, onRecorded }: RecordingProps) {
  const intl = useIntl();
  const recorder = useRef<AudioRecorder | null>(null);
  // The same fact is kept twice: the state is for drawing, the ref for callbacks that live as long
  // as the recorder. Those would otherwise go on seeing the value from the render in which the
  // effect ran.
  const isRecording = useRef(false);
  const [recording, setRecording] = useState(false);
  const [listening, setListening] = useState(false);
  // While the step only listens, level follows the microphone and levels stays null. During a
  // recording each new level is also appended to levels.
  const [heard, setHeard] = useState<{ level: number; levels: number[] | null }>({ level: 0, levels: null });

  // The effect below does not run again for a new callback, so a lost microphone reports through
  // this ref to the latest one.
  const finish = useRef(onRecorded);
  finish.current = onRecorded;

  useEffect(() => {
    const own = new AudioRecorder();
    recorder.current = own;
    let isMounted = true;
    const handleLevel = (level: number) =>
      setHeard(({ levels }) => ({ level, levels: isRecording.current ? [...(levels ?? []), level] : levels }));
    const handleLost = () => {
      // This has to come before the flag is reset, or stop would not be called and the recorded
      // part would be lost. Without a recording, or when stop has nothing to give, the value is
      // falsy: the failure message appears and the dialog stays at this step.
      const recorded = isRecording.current && own.stop();
      isRecording.current = false;
      setRecording(false);
      setListening(false);
      setHeard({ level: 0, levels: null });
      alert(intl.formatMessage(recorded ? messages.lost : messages.failure));
      if (recorded) finish.current(recorded);
    };
    own.startListening(handleLevel, handleLost).then(
      () => isMounted && setListening(true),
      (error) => {
        // Opening the microphone may fail after the step has gone; nobody is told then.
        if (!isMounted) return;
        guiLog.error("The microphone could not be opened:", error);
        alert(intl.formatMessage(messages.failure));
      },
    );
    return () => {
      isMounted = false;
      own.dispose();
    };
  }, [intl]);

  return (
    <RecordingStepView
      {...heard}
      listening={listening}
      recording={recording}
      onRecord={() => {
        // The recorder starts before anything is marked, so a start that throws leaves the flag,
        // the view and the dialog as they were.
        recorder.current!.startRecording();
        isRecording.current = true;
        setRecording(true);
        onBegin();
      }}
      onStopRecording={() => {
        // Until the first block has come there is nothing to keep.
        const recorded = recorder.current!.stop();
        if (recorded) onRecorded(recorded);
      }}
    />
  );
}

interface PlaybackProps {
  recording: Recording;
  vm: VirtualMachine;
  onBack: () => void;
  onSaved: (sound?: Sound) => void;
}

function PlaybackStep({ recording, vm, onBack, onSaved }: PlaybackProps) {
  const intl = useIntl();
  const [selection, setSelection] = useState(recording.suggestion);
  // Null means that nothing is playing. Any number counts as playing, zero included, so this must
  // not be tested for truth.
  const [playhead, setPlayhead] = useState<number | null>(null);
  const [encoding, setEncoding] = useState(false);
  const player = useRef<AudioBufferPlayer>(undefined);
  // Made in the first render and kept, so the samples are put into a buffer once, as a single
  // channel. The context is taken without a check because the sound tab shows this dialog only
  // where there is one.
  player.current ??= new AudioBufferPlayer(
    getSharedAudioContext(vm)!,
    makeBuffer(recording.sampleRate, [recording.samples]),
  );
  const isGone = useRef(false);
  useEffect(
    () => () => {
      // Tells a submission that is still running that its dialog has gone.
      isGone.current = true;
      player.current!.stop();
    },
    [],
  );

  const handleStopPlaying = () => {
    player.current!.stop();
    setPlayhead(null);
  };
  const handleSubmit = async () => {
    setEncoding(true);
    try {
      // A copy in which only the samples are replaced. The recording stays whole, so after a
      // failure the user can choose another selection and submit again.
      const sound = { ...recording, samples: cut(recording.samples, selection).selected };
      // This is what takes long. Whoever closes the dialog meanwhile wants no sound.
      await toWav(sound);
      // The last point at which closing the dialog still keeps the sound out of the project.
      if (isGone.current) return;
      onSaved(await addRecordedSound(vm, sound, "recording1"));
    } catch (error) {
      guiLog.error("A recording could not be saved:", error);
      if (isGone.current) return;
      // Only a failure needs this reset, since success closes the dialog and the step goes with
      // it.
      setEncoding(false);
      alert(intl.formatMessage(messages.saveFailure));
    }
  };
  return (
    <PlaybackStepView
      encoding={encoding}
      levels={recording.levels}
      playhead={playhead}
      playing={playhead !== null}
      selection={selection}
      onBack={onBack}
      onPlay={() => player.current!.play(selection, setPlayhead)}
      onSetTrim={setSelection}
      onStopPlaying={handleStopPlaying}
      onSubmit={() => void handleSubmit()}
    />
  );
}

interface Props {
  vm: VirtualMachine;
  onClose: () => void;
  onNewSound: (sound?: Sound) => void;
}

/** Records a sound, and lets the user cut it before it is added. */
export function RecordModal({ vm, onClose, onNewSound }: Props) {
  const intl = useIntl();
  // True from the start of a recording until the user goes back from the playback step, so it also
  // covers the time in which the sound is trimmed and saved.
  const [hasBegun, setHasBegun] = useState(false);
  const [recording, setRecording] = useState<Recording | null>(null);
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={intl.formatMessage(messages.title)}
      holdsWork={hasBegun}
      id="soundRecorder"
      onRequestClose={onClose}
    >
      <Box className={styles.body}>
        {recording ? (
          <PlaybackStep
            recording={recording}
            vm={vm}
            onBack={() => {
              // Both are reset together: the recording is given up, so the dialog no longer holds
              // any work.
              setHasBegun(false);
              setRecording(null);
            }}
            onSaved={(sound) => {
              onClose();
              onNewSound(sound);
            }}
          />
        ) : (
          <RecordingStep onBegin={() => setHasBegun(true)} onRecorded={setRecording} />
        )}
      </Box>
    </Modal>
  );
}
