/*
 * Checks that a failed load isn't kept, while a successful one is shared: two fetches serve four
 * calls.
 */
import { expect, it, vi } from "vitest";
import { loadSoundCatalogue } from "./catalogues.ts";

it("loads a list once for all, and tries again after a failure", async () => {
  const answers = [new Response("", { status: 404 }), Response.json([{ name: "Cat" }])];
  const fetch = vi.fn(async () => answers.shift()!);
  vi.stubGlobal("fetch", fetch);
  await expect(loadSoundCatalogue()).rejects.toThrow("404");
  const lists = await Promise.all([loadSoundCatalogue(), loadSoundCatalogue()]);
  expect(lists[0]).toEqual([{ name: "Cat" }]);
  expect(lists[1]).toBe(lists[0]);
  // Without await: a loaded list comes back as the array itself, not as a promise.
  expect(loadSoundCatalogue()).toBe(lists[0]);
  expect(fetch).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});
