import { type MouseEvent, useLayoutEffect, useReducer, useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { SoundEditor } from "../../components/sounds/sound-editor/sound-editor.tsx";
import type { Samples } from "../../lib/audio/samples.ts";
import { SoundSession } from "../../lib/audio/sound-session.ts";
import { useSoundKeys } from "./use-sound-keys.ts";

interface Props {
  soundIndex: number;
  vm: VirtualMachine;
}

/** The session of a sound. Another one begins with another sound, and when somebody else has changed this one. */
function useSoundSession({ soundIndex, vm }: Props): SoundSession | null {
  const [draws, redraw] = useReducer((count: number) => count + 1, 0);
  const session = useRef<SoundSession | null>(null);
  const target = vm.editingTarget;
  const sound = target?.getSounds()[soundIndex];
  // The audio engine plays buffers of the page.
  const buffer = vm.getSoundBuffer(soundIndex) as AudioBuffer | undefined;
  const { current } = session;
  if (current && (current.soundId !== sound?.soundId || current.buffer !== buffer)) {
    current.close();
    session.current = null;
  }
  // The editor of another language closes only when this one is in its place.
  if (draws > 0 && target && sound && buffer) {
    session.current ??= SoundSession.open(vm, target.id, sound.soundId, buffer, redraw);
  }
  useLayoutEffect(() => {
    redraw();
    return () => {
      session.current?.close();
      session.current = null;
    };
  }, []);
  return session.current;
}

/** What was copied last. It stays while other sprites, and other tabs, are on show. */
let clipboard: Promise<Samples> | null = null;

/** Edits the sound with this index of the edited sprite. */
export function SoundEditorContainer({ soundIndex, vm }: Props) {
  const session = useSoundSession({ soundIndex, vm });
  const [canPaste, setCanPaste] = useState(clipboard !== null);
  const container = useRef<HTMLDivElement>(null);
  const sound = vm.editingTarget?.getSounds()[soundIndex];

  const acts = session && {
    copy: () => {
      clipboard = session.copy();
      setCanPaste(true);
      return clipboard;
    },
    paste: () => clipboard && session.paste(clipboard),
  };
  useSoundKeys(
    session,
    container,
    () => acts?.copy(),
    () => void acts?.paste(),
  );

  if (!session || !acts || !sound) return null;
  return (
    <SoundEditor
      canPaste={canPaste}
      canRedo={session.canRedo}
      canUndo={session.canUndo}
      chunkLevels={session.levels}
      // A name that is being typed stays with its sound.
      key={sound.soundId}
      duration={(sound.sampleCount ?? 0) / (sound.rate || 1)}
      isStereo={session.buffer.numberOfChannels !== 1}
      name={sound.name}
      playhead={session.playhead}
      ref={container}
      selection={session.selection}
      size={sound.asset?.data?.byteLength ?? 0}
      tooLoud={session.tooLoud}
      onChangeName={(name) => {
        // Somebody else may have deleted it while the name was typed.
        const place = vm.editingTarget?.getSounds().findIndex(({ soundId }) => soundId === sound.soundId) ?? -1;
        if (place !== -1) vm.renameSound(place, name);
      }}
      onContainerClick={({ target }: MouseEvent) => {
        if (target === container.current && session.selection) session.select(null);
      }}
      onCopy={acts.copy}
      onCopyToNew={() => void session.copyToNew(acts.copy(), sound.name)}
      onDelete={() => void session.delete()}
      onEffect={(effect) => void session.applyEffect(effect)}
      onPaste={acts.paste}
      onPlay={() => session.play()}
      onRedo={() => void session.redo()}
      onSetTrim={(selection) => session.select(selection)}
      onStop={() => session.stop()}
      onUndo={() => void session.undo()}
    />
  );
}
