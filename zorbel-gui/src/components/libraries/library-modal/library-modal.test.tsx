// @vitest-environment fresh-jsdom
import { act } from "react";
import { beforeEach, expect, it, vi } from "vitest";
import { click, render, type } from "../../../testing/render.tsx";
import type { LibraryEntry } from "./library-entry.ts";
import { LibraryModal } from "./library-modal.tsx";

type Props = Parameters<typeof LibraryModal<LibraryEntry>>[0];

const cat = { name: "Cat", tags: ["animals"] };
const drum = { name: "Drum", tags: ["music"] };
const owl = { name: "Owl", tags: ["animals"] };
const tags = [{ tag: "animals", intlLabel: "Animals" }];

/**
 * Shared log of the callbacks in the order of their calls, each entry being a name followed by the
 * arguments.
 */
const calls: unknown[][] = [];
const note =
  (name: string) =>
  (...values: unknown[]) =>
    void calls.push([name, ...values]);

const cards = () => [...document.querySelectorAll<HTMLElement>('[class*="library-item_library-item_"]')];
/**
 * Takes the last match, because a favourite may stand twice: the copy at the top comes before the
 * one in the whole list.
 */
const card = (name: string) => cards().findLast(({ textContent }) => textContent === name)!;
/**
 * Null at run time when nothing matches, despite the assertion; the playing test relies on that to
 * see that no "Stop" button is left.
 */
const button = (label: string, inside: ParentNode = document) =>
  inside.querySelector<HTMLElement>(`[aria-label="${label}"]`)!;
const names = () => cards().map(({ textContent }) => textContent);
const point = (event: string, element: Element) =>
  act(() => {
    // React derives its enter and leave events from mouseover and mouseout, so these must bubble.
    // The body as related target makes the pointer come from, or go to, a place outside the card.
    element.dispatchEvent(new MouseEvent(event, { bubbles: true, relatedTarget: document.body }));
  });

async function open(props: Partial<Props> = {}) {
  const page = render(
    <LibraryModal
      data={[cat, drum, owl]}
      id="zoo"
      tags={tags}
      title="Choose"
      onItemSelected={note("chosen")}
      onRequestClose={note("closed")}
      {...props}
    />,
  );
  // Waits for at least one card, so a dialog expected to be empty cannot be opened through this
  // helper.
  await vi.waitFor(() => expect(cards()).not.toEqual([]));
  return page;
}

beforeEach(() => {
  // Favourites are stored here and read when the dialog mounts; those of an earlier test would
  // lead the next list.
  localStorage.clear();
  calls.length = 0;
});

it("closes first, then tells what was chosen", async () => {
  const page = await open();
  click(card("Drum"));
  expect(calls).toEqual([["closed"], ["chosen", drum]]);
  page.unmount();
});

it("leads with what was starred at the next opening, and moves it up at once under a tag", async () => {
  const page = await open();
  click(button("Favorite", card("Owl")));
  // Without a tag the list leads with the favourites read at mounting, so a new star moves nothing
  // yet.
  expect(names()).toEqual(["Cat", "Drum", "Owl"]);
  click([...document.querySelectorAll("[role=button]")].find(({ textContent }) => textContent === "Animals")!);
  // Under a tag the current favourites count, and Owl passes Cat at once.
  expect(names()).toEqual(["Owl", "Cat"]);
  page.unmount();
  const next = await open();
  // The new mount reads Owl from storage: one leading copy, then the three items. The separator is
  // no card and is not counted.
  expect(names()).toEqual(["Owl", "Cat", "Drum", "Owl"]);
  click(button("Unfavorite", card("Owl")));
  // Using the star must not also choose the card beneath it.
  expect(calls).toEqual([]);
  expect(localStorage.getItem("pq:library-favorites:zoo")).toBe("[]");
  next.unmount();
});

it("plays a sound while its button is pointed at, and stops it when the list changes", async () => {
  let end = () => {};
  const page = await open({
    filterable: true,
    setStopHandler: (handler) => {
      end = handler;
    },
    showPlayButton: true,
    onItemMouseEnter: note("play"),
    onItemMouseLeave: note("stop"),
  });
  // Pointing at the card alone must start nothing here: the next line still looks for a button
  // labelled "Play".
  point("mouseover", card("Cat"));
  point("mouseover", button("Play", card("Cat")));
  point("mouseout", button("Stop"));
  // Splicing empties the log as it is read, so the later check begins afresh.
  expect(calls.splice(0)).toEqual([
    ["play", cat],
    ["stop", cat],
  ]);
  point("mouseover", button("Play", card("Owl")));
  click(button("Stop"));
  // The preview ended by itself, as the owner would report it. That only resets the dialog's
  // state, hence no further "stop" in the log.
  act(end);
  expect(button("Stop")).toBeNull();
  point("mouseover", button("Play", card("Owl")));
  // Typing stops the running preview before the list narrows and Owl's card disappears.
  type(document.querySelector("input")!, "dru");
  expect(names()).toEqual(["Drum"]);
  expect(calls).toEqual([
    ["play", owl],
    // Pressed without a pointer.
    ["stop", owl],
    ["play", owl],
    ["stop", owl],
  ]);
  page.unmount();
});

it("numbers the cards of all sections on, and shows something else when there are none", async () => {
  const sections = [
    { key: "a", title: "A", items: [] },
    { key: "b", title: "B", items: [cat, drum] },
    { key: "c", title: "C", items: [owl] },
  ];
  const page = await open({ sections, emptyState: "Nothing there" });
  // Owl has index 2: section "a" adds nothing, "b" takes 0 and 1. A count that restarted in each
  // section would choose Cat.
  click(card("Owl"));
  expect(calls.at(-1)).toEqual(["chosen", owl]);
  // The empty section "a" draws neither header nor block.
  expect(document.querySelectorAll("section")).toHaveLength(2);
  page.unmount();
  const empty = render(
    <LibraryModal
      data={[]}
      emptyState="Nothing there"
      id="zoo"
      sections={[sections[0]!]}
      title="Choose"
      onItemSelected={note("chosen")}
      onRequestClose={note("closed")}
    />,
  );
  await vi.waitFor(() => expect(document.body.textContent).toContain("Nothing there"));
  empty.unmount();
});

it("asks before an incompatible item is used, unless it is a favourite or Shift is held", async () => {
  // Answers every question with a refusal, so a choice that gets through was never asked about.
  const confirm = vi.fn(() => false);
  vi.stubGlobal("confirm", confirm);
  const page = await open({ data: [{ ...cat, incompatibleWithZorbel: true, featured: true }] });
  click(card("Cat"));
  expect([calls, confirm.mock.calls.length]).toEqual([[], 1]);
  act(() => {
    card("Cat").dispatchEvent(new MouseEvent("click", { bubbles: true, shiftKey: true }));
  });
  click(button("Favorite"));
  click(card("Cat"));
  // Two choices went through, with Shift and as a favourite, each logging "closed" and "chosen":
  // four calls. The count of questions stays at the one from the first click.
  expect([calls.length, confirm.mock.calls.length]).toEqual([4, 1]);
  page.unmount();
  vi.unstubAllGlobals();
});
