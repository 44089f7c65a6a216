/*
 * Checks the restore point store against an in-memory IndexedDB, which this import installs
 * globally. A fake VM supplies project files, a snapshot and a stage size; the store writes them,
 * and the expectations read them back as lists, exported archives or a reloaded project. The tests
 * share one database, so it is emptied before each of them. The pruning rules need no database and
 * are run directly on made-up records.
 */
import "fake-indexeddb/auto";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { openArchive } from "#runtime/serialise/archive.ts";
import { packFiles } from "#runtime/serialise/pack.ts";
import { AssetType } from "#runtime/storage/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { importGitFromProject } from "../../git/repository.ts";
import { storedHistory } from "../../git/testing/stored-history.ts";
import { guiStorage } from "../storage/gui-storage.ts";
import { createPruning, normalizeRestorePointMetadata } from "./record.ts";
import { RestorePointStore } from "./store.ts";

const { TYPE_AUTOMATIC, TYPE_MANUAL } = RestorePointStore;
const bytes = (text: string) => new TextEncoder().encode(text);

/** A runtime with an open project: its text, and assets by file name. */
function fakeVm(files: Record<string, string>, project = "{}") {
  const vm = {
    runtime: { stageWidth: 640, stageHeight: 360 },
    renderer: {
      draw() {},
      // Answers at once, so takeThumbnail clears its timers before they fire. Four base64
      // characters decode to three bytes, the 3 in the size sums below.
      requestSnapshot: (callback: (address: string) => void) => callback("data:image/png;base64,AAAA"),
    },
    saveProjectZb3: () =>
      packFiles(Object.entries({ "project.json": project, ...files }).map(([name, text]) => [name, bytes(text)])),
    listeners: [] as { PROJECT_LOADED?: () => void }[],
    listen(listener: { PROJECT_LOADED?: () => void }) {
      vm.listeners.push(listener);
      return () => {};
    },
    setStageSize(stageWidth: number, stageHeight: number) {
      vm.runtime = { stageWidth, stageHeight };
    },
    quit: vi.fn(),
    loadProject: vi.fn(async (_project: Uint8Array) => {}),
  };
  return vm as typeof vm & VirtualMachine;
}

const list = async () => (await RestorePointStore.getAllRestorePoints()).restorePoints;

// Clearing a store does not reset its key generator, so ids go on rising from test to test. Tests
// therefore take ids from the list.
beforeEach(() => RestorePointStore.deleteAllRestorePoints());

describe("restore points", () => {
  it("share assets and drop them with their last user", async () => {
    await RestorePointStore.createRestorePoint(fakeVm({ "a.svg": "shared", "b.svg": "first" }), "One", TYPE_MANUAL);
    await RestorePointStore.createRestorePoint(fakeVm({ "a.svg": "shared" }), "Two", TYPE_AUTOMATIC);
    const { restorePoints, totalSize } = await RestorePointStore.getAllRestorePoints();
    // Both points may fall in the same second; the order comes from walking the generated ids
    // backwards.
    expect(restorePoints.map(({ title, thumbnailWidth }) => [title, thumbnailWidth])).toEqual([
      ["Two", 640],
      ["One", 640],
    ]);
    // Two points of 2 + 3 bytes each, then 6 for the shared asset counted once and 5 for the
    // other: 21.
    expect(totalSize).toBe(2 * ("{}".length + 3) + "shared".length + "first".length);

    await RestorePointStore.deleteRestorePoint(restorePoints[1].id);
    const { blob, missingAssets } = await RestorePointStore.exportRestorePoint(restorePoints[0].id);
    const archive = await openArchive(new Uint8Array(await blob.arrayBuffer()));
    expect([archive.names, missingAssets]).toEqual([["project.json", "a.svg"], 0]);
  });

  it("bring back the project, its assets, its history and the size of its stage", async () => {
    await importGitFromProject('{"meta":{"platform":{"git":{"version":1}}}}');
    for (const title of ["One", "Two"]) {
      await RestorePointStore.createRestorePoint(fakeVm({ "abc.svg": "<svg/>" }), title, TYPE_MANUAL);
    }
    // Takes the history out of the open project again, so what is found after loading must come
    // from the restore point.
    await importGitFromProject("{}");

    const vm = fakeVm({});
    let asset: string | undefined;
    // The asset is asked for in here because the store's helper is registered just while loading
    // runs. The size is changed before the listeners are called, so 640 at the end shows that the
    // store's listener had the last word.
    vm.loadProject.mockImplementation(async () => {
      asset = (await guiStorage.load(AssetType.ImageVector, "abc", "svg"))?.decodeText();
      vm.setStageSize(480, 360);
      for (const listener of vm.listeners) listener.PROJECT_LOADED?.();
    });
    // Both have one history, which may be large.
    const { restorePoints, totalSize } = await RestorePointStore.getAllRestorePoints();
    const [{ assets, id }] = restorePoints as [(typeof restorePoints)[0]];
    const shared = Object.values(assets).reduce((sum, size) => sum + size);
    expect([Object.keys(assets).length, totalSize]).toEqual([2, shared + 2 * ("{}".length + 3)]);
    const { blob } = await RestorePointStore.exportRestorePoint(id);
    const archive = await openArchive(new Uint8Array(await blob.arrayBuffer()));
    // The history counts among the record's assets, yet the export writes it into project.json and
    // not as a file beside it.
    expect(archive.names).toEqual(["project.json", "abc.svg"]);
    expect(new TextDecoder().decode((await archive.read("project.json"))!)).toContain('"git":{"version":1}');
    await RestorePointStore.loadRestorePoint(vm, id);
    expect(asset).toBe("<svg/>");
    expect(await storedHistory()).toBe('{"version":1}');
    expect(vm.runtime.stageWidth).toBe(640);
  });

  it("leave the open project alone when they are gone", async () => {
    const vm = fakeVm({});
    await expect(RestorePointStore.loadRestorePoint(vm, 99)).rejects.toThrow("Restore point project 99 does not exist");
    expect(vm.quit).not.toHaveBeenCalled();
  });

  it("are written whole or not at all", async () => {
    await expect(RestorePointStore.createRestorePoint(fakeVm({}), "Empty", TYPE_MANUAL)).rejects.toThrow(
      "There are no assets in this project",
    );
    // A value that cannot be stored fails in the middle of the transaction.
    const unstorable = (() => {}) as unknown as Uint8Array;
    const vm = fakeVm({});
    const [project] = await vm.saveProjectZb3("files");
    const picture = { isPacked: false, crc: 0, size: 1, pieces: [unstorable] };
    // The record and the project are added before this asset fails, so an empty list afterwards
    // shows that both were rolled back.
    Object.assign(vm, { saveProjectZb3: async () => [project, ["a.svg", picture]] });
    await expect(RestorePointStore.createRestorePoint(vm, "Broken", TYPE_MANUAL)).rejects.toThrow(
      "Creating restore point: ",
    );
    expect(await list()).toEqual([]);
  });

  it("are taken without a picture when the renderer is dead", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    const vm = fakeVm({ "a.svg": "x" });
    vm.renderer!.requestSnapshot = () => {};
    const created = RestorePointStore.createRestorePoint(vm, "Crash", TYPE_MANUAL);
    // Both timers of takeThumbnail must be waiting before they are run: the first draws in vain,
    // the second gives up with null, which is stored as size 0.
    await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(1), 20_000);
    vi.runAllTimers();
    vi.useRealTimers();
    await created;
    expect(await list()).toMatchObject([{ title: "Crash", thumbnailSize: 0 }]);
  });
});

describe("clearing away automatic restore points", () => {
  const HOUR = 3600;
  /** How many of `perHour` points in each of `hours` hours stay, newest hour first. */
  const keptByHour = (hours: number, perHour: number) => {
    const stays = createPruning();
    return Array.from(
      { length: hours },
      (_, hour) =>
        Array.from({ length: perHour }, (_, i) =>
          stays(normalizeRestorePointMetadata({ type: TYPE_AUTOMATIC, created: (100 - 2 * hour) * HOUR - i + 99 })),
        ).filter(Boolean).length,
    );
  };

  // In the last row 4 + 3 + 2 + 1 + 1 + 1 reaches the 12 allowed for one title, so the seventh
  // hour keeps none.
  it.each([
    [1, 10, [4]],
    [5, 3, [3, 3, 2, 1, 1]],
    [7, 4, [4, 3, 2, 1, 1, 1, 0]],
  ])("of %i hours with %i points each keeps %j", (hours, perHour, kept) => {
    expect(keptByHour(hours, perHour)).toEqual(kept);
  });

  it("keeps 24 in all and every manual one", () => {
    const stays = createPruning();
    // Every tenth record has the unknown type 5, which normalizing turns into manual: 9 of 90. The
    // three titles could keep 12 automatic points each, 36 together, so the overall limit of 24
    // decides.
    const records = Array.from({ length: 90 }, (_, i) =>
      normalizeRestorePointMetadata({ type: i % 10 ? TYPE_AUTOMATIC : 5, title: `${i % 3}`, created: (99 - i) * HOUR }),
    );
    const kept = records.filter(stays);
    expect(kept.filter(({ type }) => type === TYPE_AUTOMATIC)).toHaveLength(24);
    expect(kept.filter(({ type }) => type === TYPE_MANUAL)).toHaveLength(9);
  });
});
