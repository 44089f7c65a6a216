import { slice } from "#widgets/slice.ts";
import { type Decks, decks } from "../lib/libraries/decks.ts";

export interface CardsState {
  visible: boolean;
  content: Decks;
  activeDeckId: string | null;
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
export const NEXT_STEP = `${PREFIX}NEXT_STEP`;

export const cardsReducer = slice<CardsState>(initialState, {
  [`${PREFIX}ACTIVATE_DECK`]: (state, { activeDeckId }) => ({
    ...state,
    activeDeckId,
    step: 0,
    x: 0,
    y: 0,
    expanded: true,
    visible: true,
  }),
  [`${PREFIX}CLOSE_CARDS`]: (state) => ({ ...state, visible: false }),
  [`${PREFIX}VIEW_CARDS`]: (state) => ({ ...state, visible: true }),
  [`${PREFIX}SHRINK_EXPAND_CARDS`]: (state) => ({ ...state, expanded: !state.expanded }),
  [NEXT_STEP]: (state) => (state.activeDeckId === null ? state : { ...state, step: state.step + 1 }),
  [`${PREFIX}PREV_STEP`]: (state) =>
    state.activeDeckId === null || state.step === 0 ? state : { ...state, step: state.step - 1 },
  [`${PREFIX}DRAG_CARD`]: (state, { x, y }) => ({ ...state, x, y }),
  [`${PREFIX}START_DRAG`]: (state) => ({ ...state, dragging: true }),
  [`${PREFIX}END_DRAG`]: (state) => ({ ...state, dragging: false }),
});

export const activateDeck = (activeDeckId: string) => ({ type: `${PREFIX}ACTIVATE_DECK`, activeDeckId });
export const closeCards = () => ({ type: `${PREFIX}CLOSE_CARDS` });
export const shrinkExpandCards = () => ({ type: `${PREFIX}SHRINK_EXPAND_CARDS` });
export const nextStep = () => ({ type: NEXT_STEP });
export const prevStep = () => ({ type: `${PREFIX}PREV_STEP` });
export const dragCard = (x: number, y: number) => ({ type: `${PREFIX}DRAG_CARD`, x, y });
export const startDrag = () => ({ type: `${PREFIX}START_DRAG` });
export const endDrag = () => ({ type: `${PREFIX}END_DRAG` });
