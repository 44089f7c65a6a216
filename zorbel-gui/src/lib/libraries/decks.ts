import type { ReactNode } from "react";
import type { MessageDescriptor } from "react-intl";

/** One card of a deck. `deckIds` makes it the card with more things to try. */
export interface DeckStep {
  title?: string | MessageDescriptor;
  /** Ids in the cards' picture and video tables. */
  image?: string;
  video?: string;
  deckIds?: string[];
  trackingPixel?: ReactNode;
}

export interface Deck {
  name: string | MessageDescriptor;
  img: string;
  tags: string[];
  urlId: string;
  requiredProjectId?: string;
  hidden?: boolean;
  steps: DeckStep[];
}
export type Decks = Record<string, Deck>;

/** The tutorials. The application ships none; the tips library and the cards show whatever stands here. */
export const decks: Decks = {};
