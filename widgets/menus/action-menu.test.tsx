// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it, vi } from "vitest";
import { render } from "../testing/render.tsx";
import { ActionMenu, type ActionMenuEntry } from "./action-menu.tsx";

vi.stubGlobal("CSS", { escape: (text: string) => text });

const focused = () => document.activeElement?.getAttribute("aria-label") ?? null;

it("leaves the focus where the keyboard is, and gives it up after a click of the pointer", () => {
  const runs: (string | null)[] = [];
  // Each run notes which button has the focus while the action runs, not afterwards.
  const entry = (id: string): ActionMenuEntry => ({ id, title: id, icon: "", onClick: () => runs.push(focused()) });
  const [surprise, library] = [entry("surprise"), entry("library")];
  const page = render(<ActionMenu main={library} moreButtons={[surprise, library]} />);
  // Button 0 is the main one, 1 and 2 the entries. A `detail` of 0 stands for the keyboard, 1 for
  // a pointer click.
  const press = (index: number, detail: number) => {
    const button = document.querySelectorAll("button")[index]!;
    act(() => {
      button.focus();
      button.dispatchEvent(new MouseEvent("click", { bubbles: true, detail }));
    });
    return focused();
  };
  expect(press(1, 0)).toBe("surprise");
  // The entry of the main button goes over to it, which stays on show while a dialog is open.
  press(2, 0);
  // The main button and its entry share the label "library", so the elements themselves are
  // compared.
  expect(document.activeElement).toBe(document.querySelector("button"));
  expect(press(0, 1)).toBeNull();
  // The last run still saw "library", because the menu blurs the button only after the action.
  expect(runs).toEqual(["surprise", "library", "library"]);
  page.unmount();
});
