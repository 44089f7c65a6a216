// @vitest-environment fresh-jsdom
import { act, type ComponentProps } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { openFileMenu } from "../../reducers/menus.ts";
import { addCompileError, clearCompileErrors, setFramerateState } from "../../reducers/pq.ts";
import { type LoadingState, projectStateInitialState } from "../../reducers/project-state.ts";
import { click, render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { MenuBarContainer } from "./menu-bar.tsx";

/**
 * Filled by `openBar` and unmounted after each test, so every test here has to call `openBar`
 * before it does anything else.
 */
let page: ReturnType<typeof render>;
afterEach(() => page.unmount());

/**
 * Mounts the bar over a store of its own. The fake vm gets a `saveProjectZb3` that yields eight
 * bytes, so a save has something to write. `loadingState` defaults to a project that is showing,
 * the state in which the Share button is drawn.
 */
function openBar(props: ComponentProps<typeof MenuBarContainer> = {}, loadingState: LoadingState = "SHOWING_WITH_ID") {
  const vm = Object.assign(createFakeVm(), { saveProjectZb3: async () => new ArrayBuffer(8) });
  const store = createTestStore({ vm, projectState: { ...projectStateInitialState, loadingState } });
  page = render(<MenuBarContainer {...props} />, store);
  // Changes are laid over the props of the first render, not over those of the previous `draw`, so
  // each call has to name everything that differs from the start.
  return { store, draw: (changes: typeof props) => page.draw(<MenuBarContainer {...props} {...changes} />) };
}

/**
 * The whole text has to match, not a part of it. The `!` only quiets the type checker: without a
 * match the caller gets undefined.
 */
const byText = (selector: string, text: string) =>
  [...document.querySelectorAll(selector)].find(({ textContent }) => textContent === text)!;

/**
 * The key goes to whatever has the focus, so a test must focus something first. It has to bubble
 * to reach handlers further up, such as `moveAlongBar` on the bar, and `act` lets React finish
 * before the next key looks for the focus.
 */
const press = (key: string) =>
  act(() => {
    document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
  });

it("folds away with its menus closed, and comes back when it may no longer fold", () => {
  const onMenuBarCollapseChange = vi.fn();
  const { store, draw } = openBar({ canCollapseMenuBar: true, onMenuBarCollapseChange });
  act(() => store.dispatch(openFileMenu()));
  click(document.querySelector("[aria-label='Collapse menu bar']")!);
  expect(store.getState().zorbelGui.menus.fileMenu).toBe(false);
  // Taking the permission away and giving it back shows that the fold was really undone: had it
  // only been hidden, the second draw would bring back a folded bar. The click accounts for the
  // `[true]` call, the lost permission for `[false]`.
  draw({ canCollapseMenuBar: false });
  draw({ canCollapseMenuBar: true });
  expect(document.querySelector("[aria-label='Collapse menu bar']")).not.toBeNull();
  expect(onMenuBarCollapseChange.mock.calls).toEqual([[true], [false]]);
});

it("has the errors menu closed when new errors come after the old ones went while it was open", () => {
  const { store } = openBar();
  const fail = (id: number) => act(() => store.dispatch(addCompileError({ id, sprite: "Pip", error: "Fault" })));
  // A function rather than a constant, since the button may be another element after the errors
  // went and came back.
  const errors = () => document.querySelector<HTMLElement>("[role=menubar] [aria-label=Errors]")!;
  fail(1);
  click(errors());
  expect(errors().ariaExpanded).toBe("true");
  act(() => store.dispatch(clearCompileErrors()));
  fail(2);
  expect(errors().ariaExpanded).toBe("false");
});

it("saves once for a held Ctrl+S, in either case and with an Arabic keyboard too", async () => {
  // Rejects as a browser does when the user cancels the file dialog. No file gets written, and the
  // number of calls tells how many saves were begun.
  const showSaveFilePicker = vi.fn(() => Promise.reject(new DOMException("Cancelled", "AbortError")));
  openBar({ showSaveFilePicker });
  // Hides the outer `press`: this one sends the key to the document itself, with Ctrl held. It
  // returns whether the browser's own action was stopped, and the total of picker calls so far, so
  // the expected counts below add up from one press to the next.
  const press = async (init: KeyboardEventInit) => {
    const event = new KeyboardEvent("keydown", { ctrlKey: true, cancelable: true, ...init });
    await act(async () => document.dispatchEvent(event));
    return [event.defaultPrevented, showSaveFilePicker.mock.calls.length];
  };
  expect(await press({ key: "S", shiftKey: true })).toEqual([true, 1]);
  // A repeat is still kept from the browser, which would otherwise offer to save the web page, but
  // the count stays at 1.
  expect(await press({ key: "S", repeat: true })).toEqual([true, 1]);
  // The key gives an Arabic letter here, so only `keyCode` 83, the code of the S key, can tell
  // which shortcut is meant.
  expect(await press({ key: "س", keyCode: 83 })).toEqual([true, 2]);
  // 115 is the key code of F4 but also the character code of a lower-case "s". Comparing key codes
  // with the lower-case letter would take F4 for Ctrl+S.
  expect(await press({ key: "F4", keyCode: 115 })).toEqual([false, 2]);
});

it("shows a shared project's page once the server has it", () => {
  const { store } = openBar({ canSave: true, canShare: true });
  const isPage = () => store.getState().zorbelGui.mode.isPlayerOnly;
  click(byText("[role=button]", "Share"));
  // The click has only started the save. The player must not show yet, as the server still has the
  // older state.
  expect([store.getState().zorbelGui.projectState.loadingState, isPage()]).toEqual(["AUTO_UPDATING", false]);
  act(() => store.dispatch({ type: "zorbel-gui/project-state/DONE_UPDATING" }));
  expect(isPage()).toBe(true);
});

it("is worked by keyboard, and has the focus again when an entry has done its work", () => {
  const onClickNewWindow = vi.fn();
  openBar({ onClickNewWindow });
  // Relies on Settings and File being the first two items of the bar in document order.
  const [settings, file] = document.querySelectorAll<HTMLElement>("[role=menubar] [role=menuitem]");
  settings.focus();
  // Right goes from Settings to File, and the two Downs lead into its menu as far as "New window".
  for (const key of ["ArrowRight", "ArrowDown", "ArrowDown"]) press(key);
  expect(document.activeElement!.textContent).toBe("New window");
  press("Enter");
  expect(onClickNewWindow).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(file);
  expect(file.ariaExpanded).toBe("false");
});

it("leaves the focus on a switch that changes its label", () => {
  const { store } = openBar();
  const setFramerate = (framerate: number) => store.dispatch(setFramerateState(framerate));
  // Puts a `setFramerate` on the vm that writes straight to the store, so running the entry comes
  // back as a state change and its label turns from on to off. `MenuEntries` keys its items by
  // position, so the relabelled item is the same element and keeps the focus; a key made from the
  // label would mount a new one.
  Object.assign(store.getState().zorbelGui.vm, { setFramerate });
  document.querySelector<HTMLElement>("[role=menubar] [aria-label=Edit]")!.focus();
  for (const key of ["ArrowDown", "ArrowDown", "ArrowDown", "Enter"]) press(key);
  expect(document.activeElement!.textContent).toBe("Turn off 60 FPS Mode");
});
