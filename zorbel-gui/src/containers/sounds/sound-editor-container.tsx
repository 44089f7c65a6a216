import { type MouseEvent, useEffect, useReducer, useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { SoundEditor } from "../../components/sounds/sound-editor/sound-editor.tsx";
import type { Samples } from "../../lib/audio/samples.ts";
import { SoundSession } from "../../lib/audio/sound-session.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";

interface Props {
  soundIndex: number;
  vm: VirtualMachine;
}

/** The session of a sound. Another one begins with another sound, and when somebody else has changed this one. */
function useSoundSession({ soundIndex, vm }: Props): SoundSession | null {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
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
  if (target && sound && buffer) {
    session.current ??= SoundSession.open(vm, target.id, sound.soundId, buffer, redraw);
  }
  useEffect(
    () => () => {
      session.current?.close();
      session.current = null;
    },
    [],
  );
  return session.current;
}

/** Typing, and copying text, have nothing to do with the sound. */
function isForOthers({ target }: KeyboardEvent): boolean {
  const element = target as HTMLElement;
  const isEditable = element.isContentEditable || /^(input|textarea|select)$/i.test(element.tagName ?? "");
  return isEditable || Boolean(document.querySelector('[role="dialog"]'));
}

/** What was copied last. It stays while other sprites, and other tabs, are on show. */
let clipboard: Samples | null = null;

/** Edits the sound with this index of the edited sprite. */
export function SoundEditorContainer({ soundIndex, vm }: Props) {
  const store = useEditorStore();
  const session = useSoundSession({ soundIndex, vm });
  const [canPaste, setCanPaste] = useState(clipboard !== null);
  const container = useRef<HTMLDivElement>(null);
  const sound = vm.editingTarget?.getSounds()[soundIndex];

  const acts = session && {
    copy: () => {
      clipboard = session.copy();
      setCanPaste(true);
    },
    paste: () => clipboard && session.paste(clipboard),
  };
  const latest = useRef({ acts, session });
  latest.current = { acts, session };

  useEffect(() => {
    /** Returns whether the key was meant for the sound. */
    const act = ({ ctrlKey, key, metaKey, shiftKey, target }: KeyboardEvent): boolean => {
      const { acts, session } = latest.current;
      if (!session || !acts) return false;
      if (ctrlKey || metaKey) {
        const letter = key.toLowerCase();
        if (letter === "z") {
          const isPossible = shiftKey ? session.canRedo : session.canUndo;
          if (isPossible) void (shiftKey ? session.redo() : session.undo());
          return isPossible;
        }
        if (shiftKey) return false;
        if (letter === "c") {
          // Text that is selected elsewhere is what the user wants to copy.
          if (String(window.getSelection()).trim()) return false;
          acts.copy();
        } else if (letter === "v") acts.paste();
        else if (letter === "a") session.select({ start: 0, end: 1 });
        else return false;
        return true;
      }
      if (key === " ") {
        // A button that the keyboard has reached is pressed with it.
        if ((target as Element).closest?.("button")) return false;
        if (session.playhead !== null) session.stop();
        else session.play();
      } else if (key === "Delete" || key === "Backspace") {
        if (session.selection) void (shiftKey ? session.deleteInverse() : session.delete());
      } else if (key === "Escape") session.select(null);
      else return false;
      return true;
    };
    const handleKeyPress = (event: KeyboardEvent) => {
      // On the page itself keys are prevented from scrolling it, which says nothing about whom they are for.
      const isTaken = event.defaultPrevented && event.target !== document.body;
      if (isTaken || isForOthers(event) || store.getState().zorbelGui.mode.isFullScreen) return;
      if (act(event)) event.preventDefault();
    };
    document.addEventListener("keydown", handleKeyPress);
    return () => document.removeEventListener("keydown", handleKeyPress);
  }, [store]);

  if (!session || !acts || !sound) return null;
  return (
    <SoundEditor
      canPaste={canPaste}
      canRedo={session.canRedo}
      canUndo={session.canUndo}
      chunkLevels={session.levels}
      duration={(sound.sampleCount ?? 0) / (sound.rate || 1)}
      isStereo={session.buffer.numberOfChannels !== 1}
      name={sound.name}
      playhead={session.playhead}
      ref={container}
      selection={session.selection}
      size={sound.asset?.data?.byteLength ?? 0}
      tooLoud={session.tooLoud}
      onChangeName={(name) => vm.renameSound(soundIndex, name)}
      onContainerClick={({ target }: MouseEvent) => {
        if (target === container.current && session.selection) session.select(null);
      }}
      onCopy={acts.copy}
      onCopyToNew={() => void session.copyToNew(sound.name)}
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
