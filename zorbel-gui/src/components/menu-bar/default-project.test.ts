// @vitest-environment fresh-jsdom
import { Blob } from "node:buffer";
import { createIntl } from "react-intl";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { VirtualMachine } from "#runtime/vm.ts";
import { setDefaultProject } from "./default-project.ts";

/**
 * Must equal the key that the storage code writes, because the tests read `localStorage` directly.
 */
const KEY = "zorbel-gui.customDefaultProject";
/**
 * No translations are loaded, so the default messages are used; the empty handler silences the
 * errors about that.
 */
const intl = createIntl({ locale: "en", onError: () => {} });
const shownAlert = vi.fn();

beforeEach(() => {
  vi.stubGlobal("alert", shownAlert);
  // The test page's own has no streams.
  vi.stubGlobal("Blob", Blob);
});
// Without the clearing, the value "earlier" and the recorded alert of one test would reach the
// next.
afterEach(() => {
  localStorage.clear();
  shownAlert.mockClear();
});

const vmWithArchive = (size: number) =>
  ({
    runtime: { targets: [] },
    // A size of 0 gives an archive without bytes, which sends `packProject` on to the single files
    // below.
    saveProjectZb3: async () => new ArrayBuffer(size),
    saveProjectZb3DontZip: () => ({ "project.json": new TextEncoder().encode("{}") }),
  }) as unknown as VirtualMachine;

it("leaves room for the settings: a large project is refused with its size", async () => {
  localStorage.setItem(KEY, "earlier");
  // 1,340,000 bytes are 1.34 MB, shown as 1.3 with one decimal, against a limit of 1,000,000
  // bytes, shown as 1.
  await setDefaultProject(vmWithArchive(1_340_000), intl);
  expect(localStorage.getItem(KEY)).toBe("earlier");
  expect(shownAlert).toHaveBeenCalledWith(expect.stringMatching(/too large.* 1\.3 MB.* 1 MB/));
});

it("packs the single files when the runtime gives no archive", async () => {
  await setDefaultProject(vmWithArchive(0), intl);
  // A zip archive begins with the letters "PK", which are these two bytes.
  expect(JSON.parse(localStorage.getItem(KEY)!).data.slice(0, 2)).toEqual([0x50, 0x4b]);
});
