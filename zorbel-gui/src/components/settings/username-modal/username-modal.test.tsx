// @vitest-environment fresh-jsdom
import { expect, it } from "vitest";
import { setUsername, setUsernameInvalid } from "../../../reducers/pq.ts";
import { click, render, type } from "../../../testing/render.tsx";
import { createTestStore } from "../../../testing/store.ts";
import { UsernameModalContainer } from "./username-modal.tsx";

it("asks for another name when the server has refused this one", () => {
  const store = createTestStore();
  // Both actions must come before the rendering: the dialog takes the name and its validity from
  // the store only for its first state.
  store.dispatch(setUsername("refused"));
  store.dispatch(setUsernameInvalid(true));
  const page = render(<UsernameModalContainer />, store);
  const field = document.querySelector("input")!;
  const ok = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "OK")!;
  // Types four names into the same field and notes after each whether OK could be pressed. The
  // empty name passes, "a b" fails for its space and "käse" for its ä.
  const allowed = ["", "a b", "Robin-2_", "käse"].map((name) => {
    type(field, name);
    return !ok.disabled;
  });
  expect(allowed).toEqual([true, false, true, false]);

  type(field, "Robin");
  click(ok);
  // Read after the click, as an earlier snapshot of the state would still hold the refused name.
  const { pq } = store.getState().zorbelGui;
  expect([pq.username, pq.usernameInvalid]).toEqual(["Robin", false]);
  page.unmount();
});

it("does not confirm the refused name itself", () => {
  const store = createTestStore();
  // Nothing is typed in this test, so OK stays disabled by the mark alone.
  store.dispatch(setUsernameInvalid(true));
  const page = render(<UsernameModalContainer />, store);
  expect([...document.querySelectorAll("button")].find(({ textContent }) => textContent === "OK")!.disabled).toBe(true);
  page.unmount();
});
