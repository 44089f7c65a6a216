// @vitest-environment fresh-jsdom
import { act } from "react";
import { beforeEach, expect, it, vi } from "vitest";
import { isTrustedExtensionURL } from "../../lib/security/unsandboxed.ts";
import {
  closeExtensionImportMethodModal,
  openCustomExtensionModal,
  openExtensionImportMethodModal,
  openExtensionLibrary,
  openVantleExtensionModal,
  setSelectedExtension,
  setSelectedExtensions,
} from "../../reducers/modals.ts";
import type { AppStore } from "../../reducers/store.ts";
import { click, render, type } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { CustomExtensionModalContainer } from "./custom-extension-modal.tsx";
import { ExtensionImportMethodModalContainer } from "./extension-import-method-modal.tsx";
import { VantleExtensionModalContainer } from "./vantle-extension-modal.tsx";

const loadExtensionURL = vi.fn(async (_address: string) => {});
const alert = vi.fn();
let store: AppStore;

beforeEach(() => {
  localStorage.clear();
  loadExtensionURL.mockReset();
  alert.mockReset();
  vi.stubGlobal("alert", alert);
  store = createTestStore({ vm: Object.assign(createFakeVm(), { extensionManager: { loadExtensionURL } }) });
});

const modals = () => store.getState().zorbelGui.modals;
const button = (text: string) => [...document.querySelectorAll("button")].find((one) => one.textContent === text)!;
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve, 5)));

it("takes an approval to run without the sandbox back when the same text is loaded again", async () => {
  const address = "data:application/javascript,1%20%2B%201";
  const page = render(<CustomExtensionModalContainer />, store);
  for (const isTicked of [true, false]) {
    act(() => store.dispatch(openCustomExtensionModal({ initialType: "text", initialText: "1 + 1" })));
    click(document.querySelector('input[type="checkbox"]')!);
    click(button("Load"));
    await settle();
    expect(isTrustedExtensionURL(address)).toBe(isTicked);
  }
  expect(loadExtensionURL.mock.calls).toEqual([[address], [address]]);
  expect(modals().customExtensionModal).toBe(false);
  page.unmount();
});

it("keeps what was typed past a click that slips beside the dialog, and until it could be loaded", async () => {
  loadExtensionURL.mockRejectedValueOnce(new Error("broken"));
  const address = "https://a.test/a.js";
  const field = () => document.querySelector("input")!;
  const open = () => {
    store.dispatch(openCustomExtensionModal());
    return render(<CustomExtensionModalContainer />, store);
  };
  let page = open();
  type(field(), address);
  const beside = document.querySelector('[role="dialog"]')!.parentElement!;
  act(() => beside.dispatchEvent(new MouseEvent("mousedown", { bubbles: true })));
  click(beside);
  expect(modals().customExtensionModal).toBe(true);
  for (const left of [address, ""]) {
    click(button("Load"));
    await settle();
    page.unmount();
    page = open();
    expect(field().value).toBe(left);
  }
  page.unmount();
});

it("loads files in their order until one fails, and only real addresses", async () => {
  loadExtensionURL.mockResolvedValueOnce().mockRejectedValueOnce(new Error("broken"));
  // An add-on may name a way that there isn't.
  store.dispatch(openCustomExtensionModal({ initialType: "folder" as never }));
  const page = render(<CustomExtensionModalContainer />, store);
  const field = document.querySelector<HTMLInputElement>("input")!;
  const allowed = ["", "a.js", "file:///a.js", "https://a.test/a.js"].map((address) => {
    type(field, address);
    return !button("Load").disabled;
  });
  expect(allowed).toEqual([false, false, false, true]);
  // A blank is the last character for as long as the next one is not there.
  type(field, "data:text/javascript,let ");
  expect(field.value).toMatch(/let $/);

  const files = ["a", "b", "c"].map((name) => new File([name], `${name}.js`, { type: "text/javascript" }));
  act(() => {
    const event = new Event("drop", { bubbles: true });
    field.dispatchEvent(Object.assign(event, { dataTransfer: { files } }));
  });
  expect(button("Selected: a.js, b.js, c.js")).toBeDefined();
  click(button("Load"));
  await vi.waitFor(() => expect(alert).toHaveBeenCalledWith("Could not import: broken"));
  expect(loadExtensionURL.mock.calls.map(([address]) => atob(address.split(",")[1]!))).toEqual(["a", "b"]);
  page.unmount();
});

it("imports a batch past failures, tells the counts, and leaves the next import alone", async () => {
  const batch = [{ kind: "native-extension" as const, extensionId: "pen" }, { extensionId: "lost" }];
  const open = () => {
    store.dispatch(setSelectedExtensions(batch.slice()));
    store.dispatch(openExtensionLibrary());
    store.dispatch(openExtensionImportMethodModal());
  };
  open();
  const page = render(<ExtensionImportMethodModalContainer />, store);
  click(button("Normal Import"));
  await settle();
  expect(alert).toHaveBeenLastCalledWith("1 extensions imported, 1 failed");
  expect(modals()).toMatchObject({
    extensionImportMethodModal: false,
    extensionLibrary: false,
    selectedExtensions: [],
  });

  let end = () => {};
  loadExtensionURL.mockReturnValueOnce(new Promise((resolve) => (end = resolve)));
  act(open);
  click(button("Normal Import"));
  act(open);
  end();
  await settle();
  expect(alert).toHaveBeenCalledTimes(2);
  expect(modals()).toMatchObject({
    extensionImportMethodModal: true,
    extensionLibrary: true,
    selectedExtensions: batch,
  });
  page.unmount();
});

it("shows why a single import failed, and hands over the text of the next try", async () => {
  store.dispatch(setSelectedExtension({ extensionId: "pump", extensionURL: "https://a.test/pump.js" }));
  store.dispatch(openExtensionImportMethodModal());
  loadExtensionURL.mockRejectedValueOnce(new Error("no pump"));
  const page = render(<ExtensionImportMethodModalContainer />, store);
  click(button("Normal Import"));
  await settle();
  expect(document.body.textContent).toContain("no pump");
  vi.stubGlobal("fetch", async () => new Response("a b"));
  click(button("Import as Text"));
  await settle();
  expect(loadExtensionURL).toHaveBeenLastCalledWith("data:application/javascript,a%20b");
  expect(modals().selectedExtension).toBeNull();

  // The dialog is closed before the import fails.
  let fail = (_error: Error) => {};
  loadExtensionURL.mockReturnValueOnce(new Promise((_resolve, reject) => (fail = reject)));
  act(() => {
    store.dispatch(setSelectedExtension({ extensionId: "pump", extensionURL: "https://a.test/pump.js" }));
    store.dispatch(openExtensionImportMethodModal());
  });
  click(button("Normal Import"));
  act(() => store.dispatch(closeExtensionImportMethodModal()));
  fail(new Error("gone"));
  await settle();
  expect(alert.mock.calls).toEqual([["Could not import: gone"]]);
  page.unmount();
});

it("finds an extension of Vantle and hands on the chosen version", async () => {
  const versions = [{ version: "2", assetUri: "https://v.test/2.js" }, { assetUri: "https://v.test/1.js" }, {}, null];
  const answers: object[] = [{ versions: [] }, { body: { eid: "7", name: "Pump", description: {}, versions } }];
  vi.stubGlobal("fetch", async () => Response.json(answers.shift()));
  store.dispatch(openVantleExtensionModal());
  const page = render(<VantleExtensionModalContainer />, store);
  type(document.querySelector("input")!, " 7 ");
  click(button("查询"));
  await settle();
  expect(document.body.textContent).toContain("No versions found for this extension.");
  click(button("查询"));
  await settle();
  const select = document.querySelector("select")!;
  expect([...select.options].map(({ text }) => text)).toEqual(["2 (最新)", "#2", "#3", "#4"]);
  const choose = (value: string) =>
    act(() => {
      select.value = value;
      select.dispatchEvent(new Event("change", { bubbles: true }));
    });
  choose("2");
  expect(button("确认").disabled).toBe(true);
  choose("1");
  click(button("确认"));
  expect(modals()).toMatchObject({
    vantleExtensionModal: false,
    extensionImportMethodModal: true,
    selectedExtension: { extensionId: "7", extensionURL: "https://v.test/1.js" },
  });
  page.unmount();
});
