// @vitest-environment fresh-jsdom
import { beforeEach, describe, expect, it, vi } from "vitest";
import { VirtualMachine } from "#runtime/vm.ts";
import { GUIStorage } from "./gui-storage.ts";

// A storage reads the custom project as it is constructed, so one left by an earlier test would
// pass for the built-in one.
beforeEach(() => localStorage.clear());

describe("the default project", () => {
  const load = async (storage: GUIStorage) => (await storage.load(storage.AssetType.Project, "0", "json"))?.data;

  it("can be replaced by the user's own, in other windows too", async () => {
    // The second storage plays a window that was open before the project was replaced.
    const [storage, open] = [new GUIStorage(), new GUIStorage()];
    const builtIn = await load(storage);
    expect(String.fromCharCode(...builtIn!.slice(0, 2))).toBe("PK");
    storage.setCustomDefaultProject(new Uint8Array([1, 2, 3]));
    expect(await load(storage)).toEqual(new Uint8Array([1, 2, 3]));
    expect(await load(new GUIStorage())).toEqual(new Uint8Array([1, 2, 3]));
    // Browsers send this event only to other windows than the one that wrote, so the test sends it
    // by hand to make the open storage read again.
    window.dispatchEvent(new StorageEvent("storage", { key: open.CUSTOM_DEFAULT_PROJECT_KEY }));
    expect(await load(open)).toEqual(new Uint8Array([1, 2, 3]));
    storage.removeCustomDefaultProject();
    expect(await load(storage)).toEqual(builtIn);
  });

  it("names its things in the user's language", async () => {
    const storage = new GUIStorage();
    // Only the variable gets a foreign name; the rest keep their English text. Setting the
    // translator files the project anew, so the load below already sees it.
    storage.setTranslatorFunction(({ id, defaultMessage }) =>
      id?.endsWith("variable") ? "моя" : String(defaultMessage),
    );
    const vm = new VirtualMachine();
    vm.attachStorage(storage);
    // Loading it into the machine also shows that the archive is still readable after its names
    // were exchanged.
    await vm.loadProject((await load(storage))!);
    const [stage, bird] = vm.runtime.targets;
    expect(Object.values(stage!.variables).map(({ name }) => name)).toEqual(["моя"]);
    expect(bird!.getCostumes().map(({ name }) => name)).toEqual(["wings up", "wings down"]);
  });

  it("stays when the new one cannot be kept, and the caller hears of it", async () => {
    const storage = new GUIStorage();
    storage.setCustomDefaultProject(new Uint8Array([1]));
    const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new Error("full");
    });
    // The error must reach the caller, and the bytes stored before must remain the default.
    expect(() => storage.setCustomDefaultProject(new Uint8Array([2]))).toThrow("full");
    full.mockRestore();
    expect(await load(storage)).toEqual(new Uint8Array([1]));
  });
});
