/*
 * Shows the sounds of the edited sprite as a list, together with the editor of the selected one
 * and the dialogs that add more. The sounds are read from the machine, while the targets in the
 * store serve as the signal to draw again. A hook keeps the selection in step with that list, and
 * the actions receive its select function, so they can change the project and then move the
 * selection. Without an audio context the list is still there, but the add menu and both dialogs
 * are left out and a notice replaces the editor.
 */
import micSvg from "lucide-static/icons/mic.svg?raw";
import volumeSvg from "lucide-static/icons/volume-2.svg?raw";
import { useMemo, useRef, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { Sound } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";
import { addIcons } from "../../components/assets/add-menu/icons.ts";
import { AssetPanel } from "../../components/assets/asset-panel/asset-panel.tsx";
import { takeWantedSound } from "../../components/assets/asset-rows/shown-lists.ts";
import { useSameItems } from "../../components/assets/asset-rows/use-same-items.ts";
import { ErrorBoundaryHOC } from "../../components/gui/error-boundary/error-boundary-hoc.tsx";
import { SoundEditorNotSupported } from "../../components/sounds/sound-editor/sound-editor.tsx";
import { useSoundIcon } from "../../components/sounds/use-sound-icon.ts";
import { getSharedAudioContext } from "../../lib/audio/audio-context.ts";
import type { AddEntry } from "../../lib/editor-hooks/menus.ts";
import { formatDecimals } from "../../lib/format-text.ts";
import { loadSoundCatalogue, withList } from "../../lib/libraries/catalogues.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { SOUND_FILES } from "../../lib/uploads/sound-upload.ts";
import { closeSoundLibrary, closeSoundRecorder, openSoundLibrary, openSoundRecorder } from "../../reducers/modals.ts";
import type { Drop } from "../drag/sortable-hoc.tsx";
import { RecordModal } from "./record-modal.tsx";
import { createSoundActions } from "./sound-actions.ts";
import { SoundEditorContainer } from "./sound-editor-container.tsx";

const messages = defineMessages({
  upload: { id: "gui.soundTab.fileUploadSound", defaultMessage: "Upload Sound", description: "Adds sounds from files" },
  surprise: {
    id: "gui.soundTab.surpriseSound",
    defaultMessage: "Surprise",
    description: "Adds any sound of the library",
  },
  record: { id: "gui.soundTab.recordSound", defaultMessage: "Record", description: "Adds a sound from the microphone" },
  library: {
    id: "gui.soundTab.addSoundFromLibrary",
    defaultMessage: "Choose a Sound",
    description: "Opens the sound library",
  },
});

const icons = {
  add: whiteIcon(volumeSvg),
  record: whiteIcon(micSvg),
};

/**
 * The dialog's module is imported only when this loader runs, so it is not loaded along with the
 * tab.
 */
const soundLibrary = withList(
  loadSoundCatalogue,
  async () => (await import("../libraries/sound-library.tsx")).SoundLibrary,
);

/**
 * The selected sound. Another sprite begins with its first one. The choice stays while somebody else in a room sorts, adds
 * and deletes sounds; when it goes, the one in its place follows.
 */
function useSelection(vm: VirtualMachine) {
  const targetId = useEditorState((state) => state.zorbelGui.targets.editingTarget);
  const sounds = vm.editingTarget?.getSounds() ?? [];
  // Runs once per mount, so a wanted sound is taken only when the tab opens. The index may count
  // from the end: for -1, at() gives the last sound, and the lines below replace -1 with its real
  // place.
  const [selection, setSelection] = useState(() => {
    const index = takeWantedSound();
    return { targetId, index, sound: sounds.at(index) };
  });
  // The sound itself outranks its index: if it moves from 2 to 4, the index becomes 4. If it is
  // gone, the old index is kept within the list, so 5 becomes 2 when three sounds are left, and an
  // empty list gives 0.
  const place = sounds.indexOf(selection.sound!);
  const index = place >= 0 ? place : Math.max(0, Math.min(selection.index, sounds.length - 1));
  // The state is set while rendering, so React renders this component again before it goes on to
  // the children, and no frame shows the wrong sound. What is stored here satisfies both
  // conditions on the next pass; otherwise this would never come to rest.
  if (selection.targetId !== targetId) setSelection({ targetId, index: 0, sound: sounds[0] });
  else if (selection.index !== index || selection.sound !== sounds[index]) {
    setSelection({ targetId, index, sound: sounds[index] });
  }
  // Add-ons select a sound right after its sprite.
  const select = useRef((wanted: number) => {
    // The ref keeps the function of the first render, so that the actions built on it need not be
    // made again. For that reason it asks the machine for the sprite and its sounds at each call
    // instead of using the list of a render.
    const target = vm.editingTarget;
    if (target) setSelection({ targetId: target.id, index: wanted, sound: target.getSounds()[wanted] });
  });
  return { index, select: select.current };
}

/** The sounds of the edited sprite, and the editor of the selected one. In the page only while selected. */
export const ConnectedSoundTab = ErrorBoundaryHOC("Sound Tab")(function SoundTab({ vm }: { vm: VirtualMachine }) {
  const store = useEditorStore();
  const intl = useIntl();
  const url = useSoundIcon();
  const isLibraryOpen = useEditorState((state) => state.zorbelGui.modals.soundLibrary);
  const isRecorderOpen = useEditorState((state) => state.zorbelGui.modals.soundRecorder);
  // Every change of the runtime's targets: names, lengths and the order of the sounds come from there.
  useEditorState((state) => state.zorbelGui.targets);
  // Asked once and kept while the tab is mounted. The recorder depends on the answer, since its
  // player takes the context without checking it.
  const [isSupported] = useState(() => getSharedAudioContext(vm) !== null);
  const { index, select } = useSelection(vm);
  // The panel's handlers read the selected index from here when they are called, so one that was
  // made in an earlier render still gets the current value.
  const selectedIndex = useRef(index);
  selectedIndex.current = index;
  // The details are the length in seconds: 48000 samples at a rate of 24000 give 2. A missing
  // sample count gives 0, and a rate that is missing or zero is replaced by 1, so there is no
  // division by zero.
  const items = useSameItems(
    (vm.editingTarget?.getSounds() ?? []).map((sound: Sound) => ({
      name: sound.name,
      url,
      details: formatDecimals((sound.sampleCount ?? 0) / (sound.rate || 1)),
      dragPayload: sound,
    })),
  );
  // Since select stays the same, these are made again only for another machine or store, and the
  // menu entries below keep their identity with them.
  const actions = useMemo(() => createSoundActions(vm, store, select), [vm, store, select]);
  const addEntries = useMemo<AddEntry[]>(
    () => [
      {
        id: "upload",
        title: intl.formatMessage(messages.upload),
        icon: addIcons.upload,
        file: { accept: SOUND_FILES, multiple: true, onFiles: actions.handleSoundUpload },
      },
      {
        id: "surprise",
        title: intl.formatMessage(messages.surprise),
        icon: addIcons.surprise,
        onClick: actions.handleSurpriseSound,
      },
      {
        id: "record",
        title: intl.formatMessage(messages.record),
        icon: icons.record,
        // This only sets a flag in the store, and the dialog below appears because of it. While it
        // is set, the listener for the machine's events also holds back target updates, and it
        // asks for a new list once the recorder closes.
        onClick: () => store.dispatch(openSoundRecorder()),
      },
      {
        id: "library",
        title: intl.formatMessage(messages.library),
        icon: addIcons.library,
        onClick: () => store.dispatch(openSoundLibrary()),
      },
    ],
    [actions, intl, store],
  );
  // This return has to stay below all the hooks, because React needs the same ones in the same
  // order on every render, with or without an edited sprite.
  if (!vm.editingTarget) return null;
  return (
    <AssetPanel
      addEntries={isSupported ? addEntries : undefined}
      addIcon={icons.add}
      items={items}
      kind="sound"
      selectedItemIndex={index}
      onDeleteClick={(deleted) => actions.handleDeleteSound(deleted, selectedIndex.current)}
      onDrop={(drop: Drop) => actions.handleDrop(drop, selectedIndex.current)}
      onDuplicateClick={actions.handleDuplicateSound}
      onExportClick={actions.handleExportSound}
      onItemClick={select}
    >
      {items.length > 0 &&
        (isSupported ? <SoundEditorContainer soundIndex={index} vm={vm} /> : <SoundEditorNotSupported />)}
      {isLibraryOpen && isSupported && (
        <LoadedDialog
          id="soundLibrary"
          load={soundLibrary}
          vm={vm}
          onNewSound={actions.handleNewSound}
          onRequestClose={() => store.dispatch(closeSoundLibrary())}
        />
      )}
      {isRecorderOpen && isSupported && (
        <RecordModal vm={vm} onClose={() => store.dispatch(closeSoundRecorder())} onNewSound={actions.handleNewSound} />
      )}
    </AssetPanel>
  );
});
