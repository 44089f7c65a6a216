// @vitest-environment fresh-jsdom
import { expect, it, vi } from "vitest";
import type { Deck } from "../../../lib/libraries/decks.ts";
import { openTipsLibrary } from "../../../reducers/modals.ts";
import { click, render } from "../../../testing/render.tsx";
import { createTestStore } from "../../../testing/store.ts";
import { TipsLibrary } from "./tips-library.tsx";

/**
 * The default steps include one with a title, so such a deck passes the library's filter.
 * `changes` replaces whole fields, `steps` included.
 */
const deck = (name: string, changes: Partial<Deck> = {}): Deck => ({
  name,
  img: "",
  tags: [],
  urlId: name,
  steps: [{ video: "intro" }, { title: "Begin" }],
  ...changes,
});

it("offers the tutorials that stand for themselves, and begins the chosen one", async () => {
  const { cards } = createTestStore().getState().zorbelGui;
  // Only the first deck should be offered: the second has the key `requiredProjectId`, whatever
  // its value, and the third has no step with a title.
  const content = {
    fly: deck("Make it fly"),
    remix: deck("Remix", { requiredProjectId: "" }),
    film: deck("Film", { steps: [{ video: "film" }] }),
  };
  // Begins at step 3, so the later check for step 0 proves that choosing a deck resets it.
  const store = createTestStore({ cards: { ...cards, content, step: 3 } });
  store.dispatch(openTipsLibrary());
  const page = render(<TipsLibrary />, store);
  const tutorials = () => [...document.querySelectorAll('[class*="library-item_library-item_"]')];
  await vi.waitFor(() => expect(tutorials().map(({ textContent }) => textContent)).toEqual(["Make it fly"]));
  click(tutorials()[0]!);
  const gui = store.getState().zorbelGui;
  expect(gui.cards).toMatchObject({ activeDeckId: "fly", step: 0, visible: true });
  // The component's own handler for a chosen item dispatches no closing, so this checks that the
  // library closes all the same.
  expect(gui.modals.tipsLibrary).toBe(false);
  page.unmount();
});
