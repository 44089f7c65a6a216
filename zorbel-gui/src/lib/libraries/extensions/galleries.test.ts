/*
 * Runs the gallery readers against a stubbed fetch and checks the items they build. Each test sets
 * `answers` first and then calls `load`, which imports a fresh copy of the module, since the list
 * of galleries and the cache are made when it is loaded. A gallery without an answer gets status
 * 503 and so counts as failed.
 */
import { beforeEach, expect, it, vi } from "vitest";

const entry = { id: "pump", slug: "tools/pump", name: "Pump", description: "Pumps." };
const usual = { extensions: [entry] };
/**
 * The empty banner leads to the placeholder picture, and the creators are split at the comma, with
 * a space put before the remark.
 */
const quillon = { banner: "", desc: "Draws.", url: "draw.js", tags: ["art"], creator: "Ada(drawings), Bo" };

const gallery = "https://gallery.kelvra.example/";
/**
 * The address of the source "pq". Astra takes its placeholder picture from here too, and holver
 * its samples.
 */
const pellora = "https://extensions.kelvra.example/";

/** Answers of the galleries by the beginning of their address; the others are away. */
let answers: Record<string, unknown>;

beforeEach(() => {
  vi.resetModules();
  vi.stubGlobal("fetch", async (address: string) => {
    const found = Object.keys(answers).find((start) => address.startsWith(start));
    return found ? Response.json(answers[found]) : new Response("", { status: 503 });
  });
});
const load = async () => {
  // Comes first because galleries.ts reads the addresses while it is being loaded.
  await import("#distribution/testing/addresses.ts");
  return (await import("./galleries.ts")).loadGalleries();
};

it("lists the galleries that can be read in their order, and names the others", async () => {
  answers = {
    "https://quillon.example/": { extensions: { Draw: quillon } },
    "https://astra.example/": {
      extensions: [null, { ...entry, id: undefined, by: ["Ada", null, { link: "https://a.test" }] }],
    },
    [gallery]: usual,
  };
  const { failed, items } = await load();
  // The order is that of the table of galleries, not of `answers`. Astra's null entry yields
  // nothing, and its other entry falls back to the slug for its id.
  expect(items.map(({ name, tags }) => [name, tags])).toEqual([
    ["Pump", ["kelvrix"]],
    ["Pump", ["astra"]],
    ["Draw", ["art", "ql"]],
  ]);
  expect([...failed]).toEqual(["pq", "holver"]);
  expect(items[2]).toMatchObject({
    credits: ["Ada (drawings)", "Bo"],
    extensionURL: "https://quillon.example/extension-code/draw.js",
    iconURL: "https://quillon.example/extension-thumbs/images/unknown.svg",
  });
});

it("builds the addresses of a gallery as that gallery does", async () => {
  const full = {
    ...entry,
    docs: true,
    image: "p.svg",
    samples: ["C# & more"],
    original: "Bo",
    by: [{ name: "Ada", link: "https://a.test" }, "Cy"],
  };
  answers = {
    [gallery]: { extensions: [full] },
    [pellora]: { extensions: [{ ...full, zorbelCompatible: true }] },
    "https://astra.example/": usual,
    "https://holver.example/": { extensions: [{ ...full, image: null }] },
  };
  const { items } = await load();
  // All but astra's entry ask for docs, but only pq has a place for them among those three.
  // Holver's script is named after the entry's name, not its slug.
  expect(items.map(({ docsURI, extensionURL, iconURL }) => [extensionURL, iconURL, docsURI])).toEqual([
    [`${gallery}extension/tools/pump.js`, `${gallery}image/p.svg`, undefined],
    [`${pellora}tools/pump.js`, `${pellora}p.svg`, `${pellora}tools/pump`],
    ["https://astra.example/extensions/tools/pump.js", `${pellora}images/unknown.svg`, undefined],
    ["https://holver.example/featured/Pump.js", "https://holver.example/images/unknown.svg", undefined],
  ]);
  // Only an explicit true in `zorbelCompatible` makes an entry compatible; a missing one doesn't.
  expect(items.map(({ incompatibleWithZorbel }) => incompatibleWithZorbel)).toEqual([true, false, true, true]);
  expect(items[0]!.credits).toEqual(["Bo", { name: "Ada", link: "https://a.test" }, "Cy"]);
  // The name is encoded twice. Reading the parameter undoes one layer, and the other keeps the #
  // from cutting off the path as a fragment.
  const sample = new URL(items[3]!.samples![0]!.href, "https://editor.test").searchParams.get("project_url")!;
  expect(decodeURIComponent(new URL(sample).pathname)).toBe("/samples/C# & more.zb3");
});

it("leaves out a gallery with a broken entry", async () => {
  // JSON drops the undefined tags, so reading the entry throws and the whole gallery is lost. The
  // one item left is from the other gallery.
  answers = { "https://quillon.example/": { extensions: { Draw: { ...quillon, tags: undefined } } }, [gallery]: usual };
  expect((await load()).items).toHaveLength(1);
});

it("offers the list that comes along also without a network, and asks the galleries again next time", async () => {
  const pump = { name: "Pump", description: "Pumps.", code: "pump.js", creator: "Ada" };
  vi.doMock("#distribution/prismmod-extensions.ts", () => ({ default: [pump] }));
  answers = {};
  // `hasFailed` looks at the online galleries alone, so it is true although the bundled list gave
  // an item.
  const { hasFailed, items } = await load();
  expect([hasFailed, items.map(({ extensionURL }) => extensionURL)]).toEqual([
    true,
    ["https://prismmod.example/extensions/pump.js"],
  ]);
  // The same module instance that `load` used, as nothing has reset the modules since. Its cache
  // stays empty after a total failure.
  expect((await import("./galleries.ts")).loadedGalleries()).toBeNull();
  vi.doUnmock("#distribution/prismmod-extensions.ts");
});
