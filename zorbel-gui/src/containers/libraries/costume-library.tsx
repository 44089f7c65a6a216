import { defineMessages, useIntl } from "react-intl";
import { LibraryModal } from "../../components/libraries/library-modal/library-modal.tsx";
import { addLibraryBackdrop, addLibraryCostume, logFailedAddition } from "../../lib/libraries/additions.ts";
import { loadBackdropCatalogue, loadCostumeCatalogue } from "../../lib/libraries/catalogues.ts";
import { backdropTags, spriteTags } from "../../lib/libraries/library-tags.ts";
import { useCatalogue } from "../../lib/libraries/use-catalogue.ts";
import { useEditorState } from "../../lib/store-hooks.ts";

const messages = defineMessages({
  costumes: {
    id: "gui.costumeLibrary.chooseACostume",
    defaultMessage: "Choose a Costume",
    description: "Title of the costume library",
  },
  backdrops: {
    id: "gui.costumeLibrary.chooseABackdrop",
    defaultMessage: "Choose a Backdrop",
    description: "Title of the backdrop library",
  },
});

interface Props {
  onRequestClose: () => void;
}

/** Adds a costume to the edited sprite. */
export function CostumeLibrary({ onRequestClose }: Props) {
  const vm = useEditorState((state) => state.zorbelGui.vm);
  return (
    <LibraryModal
      data={useCatalogue(loadCostumeCatalogue)}
      id="costumeLibrary"
      removedTrademarks
      tags={spriteTags}
      title={useIntl().formatMessage(messages.costumes)}
      onItemSelected={(entry) => void addLibraryCostume(vm, entry).catch(logFailedAddition)}
      onRequestClose={onRequestClose}
    />
  );
}

/** Adds a backdrop to the stage, whatever is edited. */
export function BackdropLibrary({ onRequestClose }: Props) {
  const vm = useEditorState((state) => state.zorbelGui.vm);
  return (
    <LibraryModal
      data={useCatalogue(loadBackdropCatalogue)}
      id="backdropLibrary"
      tags={backdropTags}
      title={useIntl().formatMessage(messages.backdrops)}
      onItemSelected={(entry) => void addLibraryBackdrop(vm, entry).catch(logFailedAddition)}
      onRequestClose={onRequestClose}
    />
  );
}
