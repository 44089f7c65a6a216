// @vitest-environment fresh-jsdom
import "fake-indexeddb/auto";
import { openDB } from "idb";
import { afterEach, expect, it, vi } from "vitest";
import type { Costume } from "#runtime/model/records.ts";
import { AssetType } from "#runtime/storage/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { guiStorage } from "../storage/gui-storage.ts";
import { serializeCostumeForBackpack } from "./asset-items.ts";
import {
  deleteBackpackItem,
  LOCAL_HOST as host,
  listBackpackItems,
  saveBackpackItem,
  updateBackpackObject,
} from "./store.ts";

/**
 * Body and thumbnail are base64 of plain words, not real pictures, which is enough because these
 * tests only compare them.
 */
const item = {
  type: "costume",
  name: "cat",
  mime: "image/jpeg",
  body: btoa("picture"),
  thumbnail: btoa("small"),
} as const;
const list = () => listBackpackItems({ host, limit: 20, offset: 0 });

// Only the stubbed globals are reset. Stored items stay in the database, so a later test may find
// those of an earlier one behind its own.
afterEach(() => vi.unstubAllGlobals());

it("has a listed costume at hand for the project, whatever its format", async () => {
  const saved = await saveBackpackItem({ host, ...item });
  // Saving has already put the bytes into the editor's storage. Emptying it proves that listing
  // alone brings them back.
  guiStorage.builtinHelper.assets.clear();
  const [listed] = await list();
  expect(listed).toMatchObject({ id: saved.id, name: "cat", thumbnailUrl: `data:;base64,${btoa("small")}` });
  // The body reads as "id.format". The format comes from the asset type and not from the MIME
  // type, so a JPEG is listed as png.
  const [id, format] = listed!.body!.split(".");
  expect(format).toBe("png");
  expect((await guiStorage.load(AssetType.ImageBitmap, id!))!.decodeText()).toBe("picture");
});

it("does not bring back an item by renaming it when another window has deleted it", async () => {
  const { id } = await saveBackpackItem({ host, ...item });
  await deleteBackpackItem({ host, id });
  // Taken after the deletion: a rename that wrote the record back under its old id would make the
  // second list longer.
  const before = await list();
  await expect(updateBackpackObject({ host, id, name: "dog" })).rejects.toThrow("Updating object: ");
  expect(await list()).toEqual(before);
});

it("lists records with lists of numbers for bytes, and those that lack fields", async () => {
  // Opens the database directly, as a foreign writer would. No upgrade step is given, so the
  // object store must already exist.
  const database = await openDB("PQ_Backpack", 1);
  // A plain array, [91, 93], in place of a Uint8Array.
  const text = [...new TextEncoder().encode("[]")];
  await database.add("backpack", { type: "script", name: "typed", mime: "application/json", bodyData: text });
  await database.add("backpack", { type: "sound" });
  database.close();
  // Newest first, so the sound that was added last comes before the script.
  const [sound, script] = await list();
  expect(sound).toMatchObject({ type: "sound", name: "" });
  expect(script).toMatchObject({ name: "typed", bodyUrl: `data:application/json;base64,${btoa("[]")}` });
});

it("makes no item of a format that it does not know", async () => {
  const alert = vi.fn();
  vi.stubGlobal("alert", alert);
  // Begins with a format that is known, so the test passes only if the format is read after the
  // edits have settled.
  const costume = { name: "old", dataFormat: "svg" } as Costume;
  // Changed by the edit that is still being stored.
  const settleEdits = async () => void (costume.dataFormat = "tiff");
  // The machine can do nothing but settle edits, so the format also has to be refused before the
  // body is asked for.
  await expect(serializeCostumeForBackpack(costume, { settleEdits } as VirtualMachine)).rejects.toThrow();
  expect(alert).toHaveBeenCalledWith("Cannot serialize for format: tiff");
});

it("asks a service with the user's token, and gives its items whole addresses", async () => {
  const answer = [{ ...item, id: "a7", body: "abc.svg", thumbnail: "abc.png" }];
  const fetch = vi.fn(async (_address: string, _options: RequestInit) => Response.json(answer));
  vi.stubGlobal("fetch", fetch);
  const place = { host: "https://pack.example", username: "ada", token: "secret" };
  const [listed] = await listBackpackItems({ ...place, limit: 20, offset: 40 });
  expect(fetch.mock.calls[0]).toMatchObject([
    "https://pack.example/ada?limit=20&offset=40",
    { headers: { "x-token": "secret" } },
  ]);
  expect(listed).toMatchObject({ body: "abc.svg", thumbnailUrl: "https://pack.example/abc.png" });
  await expect(updateBackpackObject({ ...place, id: "a7", name: "new" })).rejects.toThrow("not supported");
  // The one call is the listing; the rename is refused without asking the service.
  expect(fetch).toHaveBeenCalledOnce();
});
