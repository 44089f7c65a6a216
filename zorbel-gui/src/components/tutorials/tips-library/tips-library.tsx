/*
 * Offers the store's tutorials in the shared library dialog and starts the chosen one. `itemsOf`
 * filters the decks and turns them into library items at each render; a choice comes back as an
 * item's id, which is reported and then dispatched to activate the deck.
 */
import { defineMessages, useIntl } from "react-intl";
import type { Decks } from "../../../lib/libraries/decks.ts";
import { tutorialTags } from "../../../lib/libraries/library-tags.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { reportUsage } from "../../../lib/usage.ts";
import { activateDeck } from "../../../reducers/cards.ts";
import { closeTipsLibrary } from "../../../reducers/modals.ts";
import { LibraryModal } from "../../libraries/library-modal/library-modal.tsx";

const messages = defineMessages({
  title: {
    id: "gui.tipsLibrary.tutorials",
    defaultMessage: "Choose a Tutorial",
    description: "Title of the list of tutorials",
  },
});

/** Without a title there is no first card to show, and a deck for a certain project is opened from there. */
const itemsOf = (decks: Decks) =>
  Object.entries(decks)
    .filter(([, deck]) => !("requiredProjectId" in deck) && deck.steps.some((step) => step.title))
    .map(([id, { hidden, img, name, tags }]) => ({ id, name, hidden, tags, rawURL: img, featured: true }));

/** The tutorials to choose from. */
export function TipsLibrary() {
  const { dispatch } = useEditorStore();
  // A record whose keys are the deck ids; the items keep these keys as their `id`.
  const decks = useEditorState((state) => state.zorbelGui.cards.content);
  // The id is the deck's key in the store, not its `urlId`, and `TutorialCards` looks the deck up
  // by the same key.
  const handleItemSelected = ({ id: deckId }: { id: string }) => {
    reportUsage("library", "Select How-to", deckId);
    dispatch(activateDeck(deckId));
  };
  // The request to close has its own handler, separate from the choice, so the dialog can be left
  // without starting a tutorial.
  return (
    <LibraryModal
      data={itemsOf(decks)}
      filterable
      id="tipsLibrary"
      tags={tutorialTags}
      title={useIntl().formatMessage(messages.title)}
      onItemSelected={handleItemSelected}
      onRequestClose={() => dispatch(closeTipsLibrary())}
    />
  );
}
