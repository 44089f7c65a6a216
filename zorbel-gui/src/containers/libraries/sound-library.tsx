/*
 * Lists the catalogued sounds in the library dialog, previews one while the pointer is on its
 * card, and adds the chosen one to the virtual machine. Entries are reshaped for display, and get
 * their md5ext back before they are added. One preview object serves the whole life of the
 * component and reports its end through a ref that the dialog fills.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { Sound } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { LibraryModal } from "../../components/libraries/library-modal/library-modal.tsx";
import { useSoundIcon } from "../../components/sounds/use-sound-icon.ts";
import { getSharedAudioContext } from "../../lib/audio/audio-context.ts";
import { addLibrarySound, logFailedAddition } from "../../lib/libraries/additions.ts";
import type { SoundCatalogueEntry } from "../../lib/libraries/catalogue-types.ts";
import { loadSoundCatalogue } from "../../lib/libraries/catalogues.ts";
import { soundTags } from "../../lib/libraries/library-tags.ts";
import { SoundPreview } from "../../lib/libraries/sound-preview.ts";
import { useCatalogue } from "../../lib/libraries/use-catalogue.ts";

const messages = defineMessages({
  title: {
    id: "gui.soundLibrary.chooseASound",
    defaultMessage: "Choose a Sound",
    description: "Title of the sound library",
  },
});

/** The card would look for a picture under the file's name, so it goes by another one. */
const toItem = ({ md5ext, ...entry }: SoundCatalogueEntry, rawURL: string) => ({ ...entry, _md5: md5ext, rawURL });

interface Props {
  vm: VirtualMachine;
  onNewSound: (sound?: Sound) => void;
  onRequestClose: () => void;
}

/** Adds a sound to the edited sprite. */
export function SoundLibrary({ vm, onNewSound, onRequestClose }: Props) {
  const intl = useIntl();
  const icon = useSoundIcon();
  const catalogue = useCatalogue(loadSoundCatalogue);
  // Stays null until the catalogue is there, which keeps "not loaded" apart from an empty list.
  const data = useMemo(() => catalogue?.map((entry) => toItem(entry, icon)) ?? null, [catalogue, icon]);

  const handleStop = useRef(() => {});
  // Created once, on the first render, before the dialog has handed over its handler. Going
  // through the ref reaches the latest handler, and the empty function covers a stop that comes
  // earlier.
  const [preview] = useState(() => new SoundPreview(getSharedAudioContext(vm)!, () => handleStop.current()));
  // Without this a sound could play on after the dialog has closed.
  useEffect(() => () => preview.stop(), [preview]);
  return (
    <LibraryModal
      data={data}
      id="soundLibrary"
      setStopHandler={(handler) => {
        handleStop.current = handler;
      }}
      showPlayButton
      tags={soundTags}
      title={intl.formatMessage(messages.title)}
      onItemMouseEnter={({ assetId }) => void preview.play(assetId)}
      onItemMouseLeave={() => preview.stop()}
      onItemSelected={({ _md5, ...entry }) =>
        void addLibrarySound(vm, { ...entry, md5ext: _md5 }).then(onNewSound, logFailedAddition)
      }
      onRequestClose={onRequestClose}
    />
  );
}
