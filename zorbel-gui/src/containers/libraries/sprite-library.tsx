/*
 * Shows the sprite catalogue in the library dialog and adds the chosen entry to the virtual
 * machine. The editor switches to the blocks tab only once the addition has succeeded; a failed
 * one goes to logFailedAddition and leaves the tab as it is.
 */
import { defineMessages, useIntl } from "react-intl";
import { LibraryModal } from "../../components/libraries/library-modal/library-modal.tsx";
import { addLibrarySprite, logFailedAddition } from "../../lib/libraries/additions.ts";
import { loadSpriteCatalogue } from "../../lib/libraries/catalogues.ts";
import { spriteTags } from "../../lib/libraries/library-tags.ts";
import { useCatalogue } from "../../lib/libraries/use-catalogue.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { activateTab, BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";

const messages = defineMessages({
  title: {
    id: "gui.spriteLibrary.chooseASprite",
    defaultMessage: "Choose a Sprite",
    description: "Title of the sprite library",
  },
});

/** Adds a sprite to the project and shows its code. */
export function SpriteLibrary({ onRequestClose }: { onRequestClose: () => void }) {
  const { dispatch } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  // Two hooks are called inside the markup. They need the same order on each render, so no
  // conditional return may be put above this one.
  return (
    <LibraryModal
      data={useCatalogue(loadSpriteCatalogue)}
      id="spriteLibrary"
      removedTrademarks
      tags={spriteTags}
      title={useIntl().formatMessage(messages.title)}
      onItemSelected={(entry) =>
        void addLibrarySprite(vm, entry).then(() => dispatch(activateTab(BLOCKS_TAB_INDEX)), logFailedAddition)
      }
      onRequestClose={onRequestClose}
    />
  );
}
