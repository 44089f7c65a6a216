// @vitest-environment fresh-jsdom
import "#distribution/testing/addresses.ts";
import { act } from "react";
import { expect, it, vi } from "vitest";
import { openExtensionLibrary } from "../../reducers/modals.ts";
import { click, render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { ExtensionLibrary } from "./extension-library.tsx";

it("marks extensions of a gallery for a batch, and says which galleries are away", async () => {
  const entry = (name: string) => ({ id: name, slug: name, name, description: "" });
  vi.stubGlobal("fetch", async (address: string) =>
    address.startsWith("https://gallery.kelvra.example/")
      ? Response.json({ extensions: [entry("pump"), entry("gears")] })
      : new Response("", { status: 503 }),
  );
  const vm = { ...createFakeVm(), extensionManager: { isBuiltinExtension: () => false } };
  const store = createTestStore({ vm });
  store.dispatch(openExtensionLibrary());
  const nothing = () => {};
  const page = render(
    <ExtensionLibrary
      vm={vm as never}
      onCategorySelected={nothing}
      onEnableProcedureReturns={nothing}
      onRequestClose={nothing}
    />,
    store,
  );
  const button = (text: string) =>
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent!.startsWith(text))!;
  await vi.waitFor(() => expect(button("Kelvra").textContent).toBe("Kelvra2"));
  await vi.waitFor(() => expect(button("Quillon").textContent).toContain("Could not be loaded"));

  click(button("Kelvra"));
  for (const mark of document.querySelectorAll('[title="Select"], [aria-label="Select"]')) click(mark);
  await act(async () => click(button("Batch import 2 extensions")));
  const { extensionImportMethodModal, selectedExtensions } = store.getState().zorbelGui.modals;
  expect(extensionImportMethodModal).toBe(true);
  expect(selectedExtensions).toMatchObject([
    { extensionId: "pump", extensionURL: "https://gallery.kelvra.example/extension/pump.js" },
    { extensionId: "gears" },
  ]);
  page.unmount();
});
