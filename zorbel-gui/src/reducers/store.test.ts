// @vitest-environment fresh-jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { slice } from "#widgets/slice.ts";
import { AddonHooks } from "../lib/addon-hooks.ts";
import {
  closeAlert,
  filterPopupAlerts,
  showAlertWithTimeout,
  showExtensionAlert,
  showStandardAlert,
} from "./alerts.ts";
import { updateBlockDrag } from "./block-drag.ts";
import { activateColorPicker, deactivateColorPicker } from "./color-picker.ts";
import { closeCustomBlockEditor, openCustomBlockEditor } from "./custom-procedures.ts";
import { stageSizeFromAddress } from "./custom-stage-size.ts";
import { guiInitialState, guiReducer, initFullScreen, initPlayer } from "./gui.ts";
import { applyInitialLocale, initialLocaleState } from "./locales.ts";
import { openAboutMenu, openAccentMenu, openSettingsMenu } from "./menus.ts";
import { closeCustomExtensionModal, openCustomExtensionModal } from "./modals.ts";
import { setProjectTitle } from "./project-title.ts";
import { createAppStore } from "./store.ts";

/**
 * The paint editor's part is left out, since the store fills it in by itself.
 */
const newStore = () => createAppStore({ locales: initialLocaleState, zorbelGui: guiInitialState });
let store: ReturnType<typeof newStore>;
/**
 * Reads the state anew at each call. A result kept from before a dispatch would go on showing the
 * old values.
 */
const gui = () => store.getState().zorbelGui;

beforeEach(() => {
  vi.useFakeTimers();
  // Creating the store also points AddonHooks.appStateStore at it, so that hook belongs to the
  // current test's store.
  store = newStore();
});
afterEach(() => {
  vi.useRealTimers();
  // The hook lives on a shared object that outlasts the store. Left in place, one test's recorder
  // would hear the reductions of the next.
  AddonHooks.appStateReducer = () => {};
});

describe("the store", () => {
  it("changes nothing for an unknown action", () => {
    // Compares by identity: the very same object must come back, not an equal copy. The cast lets
    // a type through that no reducer declares.
    expect(guiReducer(guiInitialState, { type: "unknown" } as never)).toBe(guiInitialState);
  });

  it("tells add-ons of every reduction", () => {
    const seen: unknown[] = [];
    // Set after the store was built, so the action Redux sends at creation is not among those
    // seen.
    AddonHooks.appStateReducer = (action, previous, next) => {
      seen.push([action.type, previous?.zorbelGui.projectTitle, next.zorbelGui.projectTitle]);
    };
    // Goes through the hook's store with a type in plain text, which also proves that
    // createAppStore handed over this very store.
    AddonHooks.appStateStore!.dispatch({ type: "projectTitle/SET_PROJECT_TITLE", title: "Owls" });
    expect(seen).toEqual([["projectTitle/SET_PROJECT_TITLE", "", "Owls"]]);
  });

  it("combines full screen and player at start", () => {
    // Each of the two functions takes a state and returns one. That isFullScreen is still true
    // shows that initPlayer keeps what initFullScreen set.
    expect(initPlayer(initFullScreen(guiInitialState)).mode).toEqual({
      isEmbedded: false,
      isFullScreen: true,
      isPlayerOnly: true,
      hasEverEnteredEditor: false,
    });
  });

  it("passes the first and the last action of a burst", () => {
    const dispatched: boolean[] = [];
    // Records from inside the reducer, so an action that is held back before it leaves no entry.
    AddonHooks.appStateReducer = (_action, _previous, next) => dispatched.push(next.zorbelGui.blockDrag);
    // The first true passes at once. Of the false, true and false that follow within the same
    // moment, the last one alone gets through.
    for (const flag of [true, false, true, false]) store.dispatch(updateBlockDrag(flag));
    expect(dispatched).toEqual([true]);
    // After 30 ms the closing false has arrived. Without it, the state would stay at true after
    // the drag has ended.
    vi.advanceTimersByTime(30);
    expect(dispatched).toEqual([true, false]);
    // Nothing else is waiting: the two middle flags were dropped, not delayed.
    vi.advanceTimersByTime(100);
    expect(dispatched).toHaveLength(2);
  });

  it("answers whoever asked for a colour or a custom block, after the change", () => {
    const colours: unknown[] = [];
    // Notes whether the picker is still active at the moment of the call. The false expected below
    // means the state had changed before the answer went out.
    const receive = (colour: string) => colours.push([colour, gui().colorPicker.active]);
    store.dispatch(activateColorPicker(receive));
    // Closing without a colour answers nobody, so this round adds no entry.
    store.dispatch(deactivateColorPicker());
    store.dispatch(activateColorPicker(receive));
    store.dispatch(deactivateColorPicker("#123456"));
    // The picker is closed already and its receiver is done with, so this second colour reaches no
    // one.
    store.dispatch(deactivateColorPicker("#654321"));
    expect(colours).toEqual([["#123456", false]]);

    const onClose = vi.fn();
    store.dispatch(openCustomBlockEditor(document.createElement("mutation"), onClose));
    store.dispatch(closeCustomBlockEditor());
    // Called once, with undefined, because the editor was closed without a result.
    expect(onClose.mock.calls).toEqual([[undefined]]);
  });
});

// Never run: the type check fails here once a misspelt field compiles.
const _misspelt = () => {
  // @ts-expect-error
  store.dispatch({ type: "projectTitle/SET_PROJECT_TITLE", titel: "Owls" });
  // @ts-expect-error
  store.dispatch({ type: "zorbel-gui/color-picker/DEACTIVATE_COLOR_PICKER", colour: "#123456" });
  // @ts-expect-error
  slice("").on(setProjectTitle, (_state, { titel }) => titel);
};

describe("languages", () => {
  it("bring their texts along, English where one is missing", async () => {
    vi.useRealTimers();
    // For this action dispatch gives a promise. The new texts can be read from the state once it
    // is fulfilled.
    await store.dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "ar" });
    const { locale, isRtl, messages } = store.getState().locales;
    expect([locale, isRtl, messages["gui.prompt.cancel"]]).toEqual(["ar", true, "إلغاء"]);
    // Each id of the English table must be there, translated or not, so that a lookup does not
    // come back empty.
    expect(Object.keys(messages)).toEqual(expect.arrayContaining(Object.keys(initialLocaleState.messages)));
  });

  it("stay with the last choice, whichever texts arrive last", async () => {
    const choose = (locale: string) => store.dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale });
    // Both choices start without waiting for each other. German was chosen first, so its texts
    // must not switch the language back, even if they come in after English.
    await Promise.all([choose("de"), choose("en")]);
    expect(store.getState().locales.locale).toBe("en");
  });

  it("come with their own texts into a table that an add-on has added to before", async () => {
    // Copies the outer table, because initialLocaleState is shared with the other tests.
    const table = { ...initialLocaleState.messagesByLocale };
    // French now has an entry before its own texts were brought in, so the mere presence of a
    // French table cannot mean that they are loaded.
    table.fr = { ...table.fr, "addon.hello": "Bonjour" };
    store.dispatch({ type: "zorbel-gui/locales/UPDATE_LOCALES", messagesByLocale: table });
    await store.dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "fr" });
    const { messages } = store.getState().locales;
    // One text comes from the editor and one from the add-on: loading must merge the two, not
    // replace either.
    expect([messages["gui.menuBar.file"], messages["addon.hello"]]).toEqual(["Fichier", "Bonjour"]);
  });

  it("start in English for an unknown code", () => {
    expect(applyInitialLocale(initialLocaleState, "xx")).toBe(initialLocaleState);
  });
});

describe("menus and dialogs", () => {
  it("opening a menu closes its neighbours with their submenus, not its own", () => {
    // Lists the open menus in the order of the state's fields, not of their opening. That is why
    // settingsMenu comes first below, though accentMenu was opened before it.
    const open = () => Object.entries(gui().menus).flatMap(([name, isOpen]) => (isOpen ? [name] : []));
    store.dispatch(openAccentMenu());
    store.dispatch(openSettingsMenu());
    expect(open()).toEqual(["settingsMenu", "accentMenu"]);
    // The about menu is a neighbour of the settings menu, so that one closes and takes its accent
    // submenu along.
    store.dispatch(openAboutMenu());
    expect(open()).toEqual(["aboutMenu"]);
  });

  it("the custom extension dialog forgets its data when it closes", () => {
    const data = { initialType: "text", initialText: "x" } as const;
    store.dispatch(openCustomExtensionModal(data));
    expect(gui().modals.customExtensionModalData).toBe(data);
    store.dispatch(closeCustomExtensionModal());
    expect(gui().modals).toMatchObject({ customExtensionModal: false, customExtensionModalData: null });
  });
});

describe("alerts", () => {
  // An alert about an extension has no alertId and is listed by the extension's name.
  const shown = () => gui().alerts.alertsList.map(({ alertId, extensionName }) => alertId ?? extensionName);

  it("replace others as their definition says", () => {
    // The repeated id gives two entries, since this alert does not replace its own kind, and the
    // unknown id gives none.
    for (const id of ["importingAsset", "pqSaveToDiskSuccess", "pqSaveToDiskSuccess", "unknown"]) {
      store.dispatch(showStandardAlert(id));
    }
    expect(shown()).toEqual(["importingAsset", "pqSaveToDiskSuccess", "pqSaveToDiskSuccess"]);
    // Saving clears both success alerts but leaves importingAsset, which is not among those it
    // replaces.
    store.dispatch(showStandardAlert("saving"));
    expect(shown()).toEqual(["importingAsset", "saving"]);
  });

  it("name the extension whose device was lost, if the editor knows it", () => {
    store.dispatch(showExtensionAlert({ extensionId: "unknown" }));
    store.dispatch(showStandardAlert("saving"));
    store.dispatch(showExtensionAlert({ extensionId: "microbit" }));
    expect(shown()).toEqual(["saving", "micro:bit"]);
    // Two alerts are in the list, but one of them passes the filter.
    expect(filterPopupAlerts(gui().alerts.alertsList)).toHaveLength(1);
    // Takes a position in the list, not an id: 1 is the micro:bit alert, behind saving at 0.
    store.dispatch(closeAlert(1));
    // Its name depends on the language.
    store.dispatch(showExtensionAlert({ extensionId: "extfind" }));
    expect(shown()).toEqual(["saving", "Load ExtFind extension"]);
  });

  // The first alert comes at 0 ms and the second at 2000 ms, yet a single one is listed at 2999
  // ms. At 3000 ms the first one's time is up and the list is empty, although the second has stood
  // for just 1000 ms.
  it("disappear after their time, newer ones of the same kind too", () => {
    showAlertWithTimeout(store.dispatch, "saveSuccess");
    vi.advanceTimersByTime(2000);
    showAlertWithTimeout(store.dispatch, "saveSuccess");
    vi.advanceTimersByTime(999);
    expect(shown()).toEqual(["saveSuccess"]);
    vi.advanceTimersByTime(1);
    expect(shown()).toEqual([]);
  });
});

// Without a size the stage is 480 by 360. A hyphen parts the numbers as well as an x does, and
// 5000 is cut down to 4096. A lone 640 is no size, so the default holds.
it.each([
  ["", 480, 360],
  ["?size=640x480", 640, 480],
  ["?size=5000-10", 4096, 10],
  ["?size=640", 480, 360],
])("the address %j asks for a stage of %i by %i", (query, width, height) => {
  const complain = vi.fn();
  vi.stubGlobal("alert", complain);
  expect(stageSizeFromAddress(query)).toEqual({ width, height });
  // Just the size that cannot be read brings up a message. One that is too large is cut down
  // silently.
  expect(complain).toHaveBeenCalledTimes(query === "?size=640" ? 1 : 0);
});
