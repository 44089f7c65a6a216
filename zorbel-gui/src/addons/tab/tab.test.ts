// @vitest-environment fresh-jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { menuHooks } from "../../lib/editor-hooks/menus.ts";
import { setFullScreen } from "../../reducers/mode.ts";
import { createTestStore } from "../../testing/store.ts";
import type { AddonSelf } from "../api.ts";
import type { EditorMenuContext } from "./editor-menus.ts";
import { AddonTab } from "./tab.ts";

/**
 * AddonTab reads only the `disabled` flag and listens for the two switch events, so an event
 * target with that flag is enough.
 */
const newSelf = (id: string) => Object.assign(new EventTarget(), { id, disabled: false }) as AddonSelf;
const newTab = (id = "probe", self = newSelf(id)) => new AddonTab(id, self);
/** As the engine does it. */
const setOn = (self: AddonSelf, isOn: boolean) => {
  // The flag has to change before the event goes out: whileEnabled reads it in its listener and
  // would otherwise start again where it should stop.
  Object.assign(self, { disabled: !isOn });
  self.dispatchEvent(new Event(isOn ? "reenabled" : "disabled"));
};
let store: ReturnType<typeof createTestStore>;
let tab: AddonTab;

beforeEach(() => {
  store = createTestStore();
  tab = newTab();
  document.body.replaceChildren();
});

const add = (markup: string, parent: Element = document.body) => {
  // The markup needs a single root, because only the last child is returned.
  parent.insertAdjacentHTML("beforeend", markup);
  return parent.lastElementChild as HTMLElement;
};
/** What a promise has given by now. */
const settled = (promise: Promise<unknown>) =>
  Promise.race([promise, new Promise((resolve) => setTimeout(resolve, 50))]);

test("waits give each element once, and none of a still picture", async () => {
  // This row stands first in the page, so getting the later one shows that the snapshot was passed
  // over.
  add('<div data-editor-window-snapshot="true"><i class="row"></i></div>');
  const first = add('<i class="row"></i>');
  const wait = () => tab.waitForElement(".row", { markAsSeen: true });
  expect(await wait()).toBe(first);
  const next = wait();
  // Undefined means that the timer won: the one row outside the snapshot has already been given to
  // this tab.
  expect(await settled(next)).toBeUndefined();
  // The new row arrives inside an added list, so looking only at the added node itself would miss
  // it.
  const list = add("<ul><li><i class='row'></i></li></ul>");
  expect(await next).toBe(list.querySelector(".row"));
  // What was seen is kept for each tab, so another tab starts again with the first row.
  expect(await newTab("other").waitForElement(".row", { markAsSeen: true })).toBe(first);
});

test("a wait finds what comes to match without being added, and when its condition comes to hold", async () => {
  let isWanted = false;
  const element = add("<p></p>");
  const marked = tab.waitForElement(".marked");
  const wanted = tab.waitForElement("p", { condition: () => isWanted });
  element.className = "marked";
  isWanted = true;
  // Changing a variable leaves no trace in the page; this added element is the page change after
  // which the condition can be asked again.
  add("<hr>");
  expect(await marked).toBe(element);
  expect(await wanted).toBe(element);
});

test("a condition that fails does not hold yet", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const workspace: { parts?: string[] } = {};
  const element = add("<p></p>");
  // Until `parts` is set, reading its length throws. The wait must survive that without rejecting
  // and ask again later.
  const found = tab.waitForElement("p", { condition: () => workspace.parts!.length > 0 });
  workspace.parts = ["one"];
  add("<hr>");
  expect(await found).toBe(element);
  log.mockRestore();
});

test("a wait with actions begins with one of them, and never with that of the fonts", async () => {
  const reduxEvents = ["fontsLoaded/SET_FONTS_LOADED", "zorbel-gui/mode/SET_FULL_SCREEN"] as const;
  const element = tab.waitForElement("b", { reduxEvents });
  // If this action began the wait, the element added next would be found and the check below would
  // not give undefined.
  store.dispatch({ type: "fontsLoaded/SET_FONTS_LOADED" } as never);
  const bold = add("<b></b>");
  expect(await settled(element)).toBeUndefined();
  store.dispatch(setFullScreen(true));
  expect(await element).toBe(bold);
});

test("listeners see the state that an action makes, and their own actions follow it", async () => {
  const seen: unknown[] = [];
  const listener = ({ detail }: any) => {
    seen.push([detail.action.type, tab.editorMode]);
    // The action goes out while the store is still reducing, so the bridge defers it to a
    // microtask. The mode check ends the exchange, since the second event already reports
    // "editor".
    if (tab.editorMode === "fullscreen") tab.redux.dispatch(setFullScreen(false));
  };
  tab.redux.addEventListener("statechanged", listener);
  store.dispatch(setFullScreen(true));
  // Yields once so that the deferred action runs before the listener is removed; without this the
  // second entry would be missing.
  await Promise.resolve();
  tab.redux.removeEventListener("statechanged", listener);
  const type = "zorbel-gui/mode/SET_FULL_SCREEN";
  expect(seen).toEqual([
    [type, "fullscreen"],
    [type, "editor"],
  ]);
});

test("what an add-on does lasts while it is on", () => {
  const self = newSelf("probe");
  const heard: string[] = [];
  newTab("probe", self).whileEnabled((signal) => {
    document.addEventListener("hello", () => heard.push("hello"), { signal });
    heard.push("on");
    return () => heard.push("off");
  });
  const greet = () => document.dispatchEvent(new Event("hello"));
  greet();
  setOn(self, false);
  greet();
  setOn(self, true);
  greet();
  // The second greeting leaves no entry because the aborted signal took the listener away. The
  // last "hello" needs a new signal, as a listener added with an aborted one is never attached.
  expect(heard).toEqual(["on", "hello", "off", "on", "hello"]);
});

test("steps around a method run in the order of the add-ons, whoever came first, and only while theirs is on", () => {
  const greeter = {
    greeting: "Hello",
    greet(name: string) {
      return `${this.greeting} ${name}`;
    },
  };
  const self = newSelf("find-bar");
  // By arrival alone kelvraagent, which wraps last, would be outermost. The expected text has
  // jump-to-def there, so the place in the manifests decides.
  for (const tab of [newTab("jump-to-def"), newTab("find-bar", self), newTab("kelvraagent")]) {
    tab.wrap(greeter, "greet", function (next, name) {
      return `${tab._id}(${next(`${name}!`)})${this.greeting.length}`;
    });
  }
  // Each step adds one "!" on the way in and its name on the way out, hence three marks here and
  // two once find-bar is off. The 5 is the length of "Hello", read through `this`.
  expect(greeter.greet("you")).toBe("jump-to-def(find-bar(kelvraagent(Hello you!!!)5)5)5");
  setOn(self, false);
  expect(greeter.greet("you")).toBe("jump-to-def(kelvraagent(Hello you!!)5)5");
});

const mark = (id: string) => Object.assign(document.createElement("i"), { id });

test("elements share a space by their order and stay before its end", () => {
  const controls = add(
    '<div class="controls_controls-container_AAAAA"><a id="flag"></a><a class="stop-all_stop-all_BBBBB" id="stop"></a><a id="last"></a></div>',
  );
  const append = (space: "afterGreenFlag" | "afterStopButton", id: string, order: number) =>
    tab.appendToSharedSpace({ space, element: mark(id), order });
  // "zero" goes before "one" because 1 > 0, while "one-too" passes its equal and stops at the stop
  // button. In the other space, "before" with 4 goes in front of "after" with 5.
  expect([
    append("afterGreenFlag", "one", 1),
    append("afterGreenFlag", "zero", 0),
    append("afterGreenFlag", "one-too", 1),
    append("afterStopButton", "after", 5),
    append("afterStopButton", "before", 4),
  ]).not.toContain(false);
  const ids = () => [...controls.children].map(({ id }) => id);
  // "last" carries no order, so elements of the space after the stop button pass it and end up
  // behind it.
  expect(ids()).toEqual(["flag", "zero", "one", "one-too", "stop", "last", "before", "after"]);

  const again = mark("again");
  again.dataset.zaId = "x";
  // The id is set before the container is cloned, so the live element and its picture both carry
  // it. The picture stands first in the page and would be the one removed if snapshots were not
  // skipped.
  (controls.children[1] as HTMLElement).dataset.zaId = "x";
  const pictured = controls.insertAdjacentElement("beforebegin", controls.cloneNode(true) as HTMLElement)!;
  pictured.setAttribute("data-editor-window-snapshot", "true");
  // Without its class the picture is not taken for the container, which is looked up by how the
  // class attribute begins.
  pictured.className = "";
  tab.appendToSharedSpace({ space: "afterGreenFlag", element: again, order: 0 });
  expect(ids().slice(0, 3)).toEqual(["flag", "again", "one"]);
  expect(pictured.children[1]!.id).toBe("zero");
});

test("a place that is not there takes nothing", () => {
  const menu = add("<div><p>hide</p></div>");
  // None of the monitor entries is in this menu, so the start is -1 + 1 = 0 and the element is
  // refused although the container exists.
  expect(tab.appendToSharedSpace({ space: "monitor", element: mark("x"), order: 1, scope: menu })).toBe(false);
  expect(tab.appendToSharedSpace({ space: "stageHeader", element: mark("x"), order: 1 })).toBe(false);
  // The name is inherited by every plain object, so only a check for own properties keeps it from
  // being called as a space.
  expect(tab.appendToSharedSpace({ space: "toString" as never, element: mark("x"), order: 1 })).toBe(false);
});

test("a menu without the entry that an element goes behind takes it at its end", () => {
  const append = (menu: HTMLElement, ...marks: [id: string, order: number][]) => {
    const space = "assetContextMenuAfterExport";
    for (const [id, order] of marks) tab.appendToSharedSpace({ space, element: mark(id), order, scope: menu });
    // The marks have an id and no text, the menu's own entries a text and no id, so one list can
    // name both.
    return [...menu.children].map(({ id, textContent }) => id || textContent);
  };
  expect(append(add("<div></div>"), ["b", 2], ["a", 1], ["c", 3])).toEqual(["a", "b", "c"]);
  // Without the export entry the search begins at the start, passes "duplicate", which has no
  // order, and stops at "delete".
  expect(append(add("<div><p>duplicate</p><p>delete</p></div>"), ["a", 1])).toEqual(["duplicate", "a", "delete"]);
});

test("menus get the entries that fit, once for each add-on", () => {
  const chosen: unknown[] = [];
  const register = (id: string) => {
    const action = (context: EditorMenuContext) => chosen.push(context.name);
    const condition = ({ name }: EditorMenuContext) => name !== "Dog";
    const place = { position: "assetContextMenuAfterDelete", order: 1 } as const;
    newTab(id).createEditorContextMenu(action, { ...place, label: id, types: ["sprite"], condition });
    newTab(id).createEditorContextMenu((type) => [
      { ...place, label: `${id} ${type}`, order: 2, callback: action },
      null,
    ]);
  };
  // "one" registers twice through separate tabs, yet the lists below name it once: entries belong
  // to the add-on's id, not to the tab.
  for (const id of ["one", "two", "one"]) register(id);
  const open = (type: string, name: string) => {
    const menu = add("<div><p>export</p><p>delete</p></div>");
    menuHooks.contextMenuOpening.send({ menu, trigger: menu, type, id: 1, name, index: 0 });
    return [...menu.children].slice(2) as HTMLElement[];
  };
  const texts = (entries: HTMLElement[]) => entries.map(({ textContent }) => textContent);
  // The condition turns "Dog" away for the fixed entry only; the entries that the callback returns
  // carry no condition.
  expect(texts(open("sprite", "Dog"))).toEqual(["one sprite", "two sprite"]);
  expect(texts(open("sound", "Cat"))).toEqual(["one sound", "two sound"]);
  expect(texts(open("monitor_large", "Cat"))).toEqual([]);
  const entries = open("sprite", "Cat");
  // Both entries of order 1 come before those of order 2, although "one" registered its second
  // entry before "two" registered at all.
  expect(texts(entries)).toEqual(["one", "two", "one sprite", "two sprite"]);
  // The middle button comes first and must choose nothing, so the name is recorded once.
  for (const button of [1, 0]) entries[1]!.dispatchEvent(new MouseEvent("mousedown", { button }));
  expect(chosen).toEqual(["Cat"]);
});

test("class names are found in the page's sheets, those that come later too", () => {
  const addSheet = (css: string) =>
    document.head.appendChild(Object.assign(document.createElement("style"), { textContent: css }));
  const passing = addSheet("@font-face {}");
  // The wanted class is followed by a pseudo-class, by a longer name with the same beginning and
  // by a second match; only the first is to be given.
  addSheet(".test-input_form_AAAAA:hover,.test-input_form-small_BBBBB{} .test-input_form_CCCCC{}");
  expect(tab.zorbelClass("test-input_form", "test-input_later", { others: ["za-x", "za-y"] })).toBe(
    "test-input_form_AAAAA za-x za-y",
  );
  // One sheet goes and another comes, so their number stays the same and a count alone would not
  // reveal the new class.
  passing.remove();
  addSheet(".test-input_later_DDDDD{}");
  expect(tab.zorbelClass("test-input_later")).toBe("test-input_later_DDDDD");
});

test("a question is answered once, by keys, buttons and the page around it", async () => {
  const press = (element: Element, key: string) =>
    element.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
  const box = () => document.querySelector<HTMLElement>("[role=dialog]")!;
  const typed = tab.prompt("Rename", "Name", "old");
  const field = document.querySelector("input")!;
  expect([document.activeElement, field.selectionEnd]).toEqual([field, 3]);
  field.value = "new";
  press(field, "Enter");
  expect(await typed).toBe("new");

  const given = tab.prompt("Rename", "Name", "old");
  // This finds the new field only because the first question took its own out of the page when it
  // was answered.
  press(document.querySelector("input")!, "Escape");
  expect(await given).toBeNull();

  const confirmed = tab.confirm("Delete", "Really?");
  // A click inside the box bubbles to the element around it, which refuses when clicked itself, as
  // below. The question has to stay open here.
  box().click();
  expect(document.activeElement?.textContent).toBe("OK");
  (document.activeElement as HTMLElement).click();
  expect(await confirmed).toBe(true);

  const refused = tab.confirm("Delete", "Really?");
  box().parentElement!.click();
  expect(await refused).toBe(false);
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

test("a menu of blocks keeps none of the items of a callback that fails", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const addDynamicMenuItem = vi.fn();
  AddonHooks.blockly = { ContextMenu: { addDynamicMenuItem } } as never;
  const breakDown = (items: { text: string }[]) => {
    // The item is added before the failure, so the list handed on must not be the one that this
    // callback changed.
    items.push({ text: "broken" });
    throw new Error("broken");
  };
  tab.createBlockContextMenu(breakDown, { blocks: true });
  tab.createBlockContextMenu((items) => [...items, { text: "whole" }], { blocks: true });
  // Two callbacks were registered but the kit is given one function, which runs both. The wait is
  // needed because registration follows a promise.
  await vi.waitFor(() => expect(addDynamicMenuItem).toHaveBeenCalledOnce());
  const items = addDynamicMenuItem.mock.calls[0][0]([{ text: "own" }], null, "blocks");
  expect(items).toEqual([{ text: "own" }, { text: "whole" }]);
  // The hooks object is shared by the tests of this file, so a kit left here would reach later
  // ones.
  AddonHooks.blockly = null;
  log.mockRestore();
});

test("images follow the theme", () => {
  const draw = (colour: string) => {
    vi.stubGlobal("Recolor", { primary: colour });
    return decodeURIComponent(image.getAttribute("src")!);
  };
  const image = tab.recolorable();
  // The colour has to be set before the address, since setting the address draws at once.
  vi.stubGlobal("Recolor", { primary: "#123456" });
  image.src = `data:image/svg+xml;base64,${btoa('<svg fill="#855CD6"/>')}`;
  expect(draw("#123456")).toContain('fill="#123456"');
  // The property gives back the SVG with its own purple, while the attribute read in `draw` holds
  // the recoloured one.
  expect(decodeURIComponent(image.src)).toContain('fill="#855CD6"');
  vi.unstubAllGlobals();
});
