import "#distribution/testing/addresses.ts";
import { createHash } from "node:crypto";
import { afterEach, expect, test, vi } from "vitest";
import { installTestAdapter } from "../../testing/adapter.ts";
import { sha256Hex } from "./digest.ts";
import { fetchFromUrls } from "./download.ts";
import { fetchLargeAsset } from "./fetch-large-asset.ts";
import { type LargeAsset, largeAssets } from "./large-assets.ts";
import { sha256 } from "./sha256.ts";

afterEach(() => void vi.unstubAllGlobals());

/** Answers by address: a status, a text, or null for no answer at all. */
function serve(answers: Record<string, number | string | null>): string[] {
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    asked.push(url);
    const answer = answers[url];
    // An address that isn't listed fails like a broken connection, so serve({}) cuts off the
    // network.
    if (answer === null || answer === undefined) throw new TypeError("no answer");
    return typeof answer === "number" ? new Response("", { status: answer }) : new Response(answer);
  });
  return asked;
}

// A 404 ends the search at once, so b is never asked. After a 500 or no answer the next mirror is
// tried, and a status is reported in preference to a missing answer, whichever came first.
test.each([
  [{ a: 404, b: "there" }, "Couldn't fetch a: status code 404", ["a"]],
  [{ a: null, b: 500 }, "Couldn't fetch b: status code 500", ["a", "b"]],
  [{ a: 500, b: null }, "Couldn't fetch a: status code 500", ["a", "b"]],
  [{ a: null, b: null }, "Could not fetch a for unknown reason.", ["a", "b"]],
])("mirrors %j: %s", async (answers, message, expected) => {
  const asked = serve(answers);
  await expect(fetchFromUrls({ url: ["a", "b"], type: "text" })).rejects.toThrow(message);
  expect(asked).toEqual(expected);
});

test("a damaged archive in the cache is deleted and downloaded again; a wrong one is refused", async () => {
  const name = "webview-mac";
  const asset = largeAssets[name] as LargeAsset;
  const url = asset.src[0]!;
  const kept = new Map<LargeAsset, Uint8Array | string>([[asset, new Uint8Array([1, 2])]]);
  installTestAdapter(undefined, {
    getCachedAsset: async (each) => kept.get(each) ?? null,
    cacheAsset: async (each, data) => void kept.set(each, data),
    forgetAsset: async (each) => void kept.delete(each),
  });
  // Makes the hash of "sound" the expected one, so neither the two bytes in the cache nor "false"
  // can match.
  vi.spyOn(asset, "sha256", "get" as never).mockReturnValue(
    (await sha256Hex(new TextEncoder().encode("sound"))) as never,
  );
  const progress: number[] = [];
  const fetchIt = () =>
    fetchLargeAsset(name, "arraybuffer", { abortTarget: new EventTarget(), report: (p) => progress.push(p) });

  serve({ [url]: "false" });
  await expect(fetchIt()).rejects.toThrow(/^Hash mismatch for webview-mac, found \w{64} but expected/);
  expect(kept.size).toBe(0);
  serve({ [url]: "sound" });
  expect(new TextDecoder().decode(await fetchIt())).toBe("sound");
  // Nothing can be downloaded now, so the last fetch succeeds only if the cache was filled by the
  // one before.
  serve({});
  progress.length = 0;
  await fetchIt();
  expect(progress).toEqual([0, 0.5, 1]);
});

test("digests without the page's help", () => {
  // The padding of SHA-256 takes at least 9 bytes: 55 still fits into one block of 64, 56 needs a
  // second.
  for (const length of [0, 55, 56, 64, 1000]) {
    const data = Uint8Array.from({ length }, (_, i) => i * 7);
    expect(Buffer.from(sha256(data)).toString("hex")).toBe(createHash("sha256").update(data).digest("hex"));
  }
});
