/*
 * Holds which deck of cards is open, at which step, and where the card stands on the page.
 * Activating a deck starts it afresh, even if it was the active one, while closing only hides the
 * cards and keeps deck, step and place. Steps can be turned only with a deck active.
 */
import { action, slice } from "#widgets/slice.ts";
import { type Decks, decks } from "../lib/libraries/decks.ts";

export interface CardsState {
  visible: boolean;
  content: Decks;
  activeDeckId: string | null;
  /**
   * Counts from 0 and is never turned back below it.
   */
  step: number;
  /** Both 0: the card has not been placed yet. */
  x: number;
  y: number;
  expanded: boolean;
  dragging: boolean;
}
const initialState: CardsState = {
  visible: false,
  content: decks,
  activeDeckId: null,
  step: 0,
  x: 0,
  y: 0,
  expanded: true,
  dragging: false,
};

const PREFIX = "zorbel-gui/cards/";

export const activateDeck = action(`${PREFIX}ACTIVATE_DECK`, (activeDeckId: string) => ({ activeDeckId }));
export const closeCards = action(`${PREFIX}CLOSE_CARDS`);
const viewCards = action(`${PREFIX}VIEW_CARDS`);
export const shrinkExpandCards = action(`${PREFIX}SHRINK_EXPAND_CARDS`);
/**
 * Has no upper bound here: whoever dispatches it has to know the deck's last step.
 */
export const nextStep = action(`${PREFIX}NEXT_STEP`);
export const prevStep = action(`${PREFIX}PREV_STEP`);
/**
 * Takes the new position itself, not a distance from the old one, and works whether or not
 * startDrag came before.
 */
export const dragCard = action(`${PREFIX}DRAG_CARD`, (x: number, y: number) => ({ x, y }));
export const startDrag = action(`${PREFIX}START_DRAG`);
export const endDrag = action(`${PREFIX}END_DRAG`);

export const cardsReducer = slice(initialState)
  .on(activateDeck, (state, { activeDeckId }) => ({
    ...state,
    activeDeckId,
    step: 0,
    x: 0,
    y: 0,
    expanded: true,
    visible: true,
  }))
  .on(closeCards, (state) => ({ ...state, visible: false }))
  .on(viewCards, (state) => ({ ...state, visible: true }))
  .on(shrinkExpandCards, (state) => ({ ...state, expanded: !state.expanded }))
  .on(nextStep, (state) => (state.activeDeckId === null ? state : { ...state, step: state.step + 1 }))
  .on(prevStep, (state) =>
    state.activeDeckId === null || state.step === 0 ? state : { ...state, step: state.step - 1 },
  )
  .on(dragCard, (state, { x, y }) => ({ ...state, x, y }))
  .on(startDrag, (state) => ({ ...state, dragging: true }))
  .on(endDrag, (state) => ({ ...state, dragging: false }));
