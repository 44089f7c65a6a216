/*
 * Finds extensions in a built-in table and in the remote galleries, and settles on the one that is
 * meant for an install. A search filters, scores and sorts copies of the items. Resolving looks
 * for an exact match first, then takes an unlisted address if that is allowed, and without an
 * address falls back to the search. Both share the remote list, which is kept for five minutes in
 * a module variable. Names are compared by a reduced key, so case, spaces and punctuation do not
 * matter.
 */
import { readGalleries } from "../../../../lib/libraries/extensions/galleries.ts";
import type { ExtensionLibraryItem } from "../../../../lib/libraries/extensions/index.ts";
import { sourceOf } from "../../../../lib/libraries/extensions/sources.ts";
import { wholeNumber } from "./project-files.ts";

export interface ExtensionCatalogItem {
  extensionId: string;
  name: string;
  description: string;
  source: string;
  tags: string[];
  /** Part of the runtime, and loaded by its id. */
  builtin?: boolean;
  /** Switches something on instead of loading a script. */
  special?: boolean;
  extensionURL?: string;
  credits?: string[];
  docsURI?: string;
  incompatibleWithZorbel?: boolean;
  bluetoothRequired?: boolean;
  internetConnectionRequired?: boolean;
  score?: number;
}

/**
 * Tags are split at single spaces, and a flag counts when its word occurs in the last text. So
 * microbit gets the tags zorbel, hardware and bluetooth, and needs both Bluetooth and the
 * internet.
 */
type Row = [id: string, name: string, description: string, tags: string, flags?: string];

const rows: readonly Row[] = [
  ["music", "Music", "Play instruments and drums.", "sound drum instrument"],
  ["pen", "Pen", "Draw with your sprites.", "draw line stamp render"],
  ["videoSensing", "Video Sensing", "Sense motion with the camera.", "camera motion"],
  ["text2speech", "Text to Speech", "Make your projects talk.", "speech voice", "internet"],
  ["translate", "Translate", "Translate text into many languages.", "translation language", "internet"],
  ["makeymakey", "Makey Makey", "Make anything into a key.", "keyboard hardware"],
  ["microbit", "micro:bit", "Connect your projects with the world.", "hardware bluetooth", "internet bluetooth"],
  ["ev3", "LEGO MINDSTORMS EV3", "Build interactive robots and more.", "lego robot bluetooth", "internet bluetooth"],
  ["boost", "LEGO BOOST", "Bring robotic creations to life.", "lego robot bluetooth", "internet bluetooth"],
  [
    "wedo2",
    "LEGO Education WeDo 2.0",
    "Build with motors and sensors.",
    "lego motor sensor bluetooth",
    "internet bluetooth",
  ],
  [
    "gdxfor",
    "Go Direct Force & Acceleration",
    "Sense push, pull, motion, and spin.",
    "sensor force acceleration bluetooth",
    "internet bluetooth",
  ],
];

const builtinAgentExtensions: readonly ExtensionCatalogItem[] = [
  ...rows.map(([extensionId, name, description, tags, flags = ""]) => ({
    extensionId,
    name,
    description,
    source: "zorbel",
    tags: ["zorbel", ...tags.split(" ")],
    builtin: true,
    bluetoothRequired: flags.includes("bluetooth"),
    internetConnectionRequired: flags.includes("internet"),
  })),
  {
    extensionId: "pq",
    name: "Pellora Blocks",
    description: "Extra Pellora blocks.",
    source: "special",
    tags: ["pq", "runtime", "utility"],
    builtin: true,
    incompatibleWithZorbel: true,
  },
  {
    extensionId: "procedures_enable_return",
    name: "Custom Reporters",
    description: "Allow custom blocks to output values and be used as inputs.",
    source: "special",
    tags: ["pq", "custom blocks", "reporter", "return"],
    special: true,
    incompatibleWithZorbel: true,
  },
];

const catalogText = (value: unknown): string => String(value ?? "").trim();

/** The same for all spellings of a name. */
const catalogMatchKey = (value: unknown): string =>
  catalogText(value)
    .toLowerCase()
    .replace(/\.js$/, "")
    .replace(/[^a-z0-9\u4e00-\u9fff]/g, "");

/**
 * The last part of the path without its ending: "lib/Foo.js?v=2" gives "Foo", as pathname leaves
 * out the query. A data address holds content instead of a name and gives an empty text.
 */
function extensionUrlStem(address: unknown): string {
  const text = catalogText(address);
  if (text === "" || text.startsWith("data:")) return "";
  const path = URL.canParse(text, document.baseURI) ? new URL(text, document.baseURI).pathname : text;
  return (path.split("/").filter(Boolean).at(-1) ?? text).replace(/\.js$/i, "");
}

function toItem(item: ExtensionLibraryItem): ExtensionCatalogItem {
  const { credits = [], description, name, tags = [] } = item;
  // Those before it are the makers' own words, which may be names of other galleries.
  const source = sourceOf({ ...item, tags: tags.slice(-1) });
  // The spread comes first so that the trimmed and merged fields win over the raw ones. The Set
  // keeps a source that is already a tag from being listed twice.
  return {
    ...item,
    name: catalogText(name),
    description: catalogText(description),
    source,
    tags: [...new Set([...tags, source])],
    credits: credits.map((credit) => (typeof credit === "string" ? credit : credit.name)).filter(Boolean),
  };
}

async function readItems(): Promise<ExtensionCatalogItem[]> {
  const { items } = await readGalleries({ skipsBroken: true });
  return items.map(toItem);
}

const FRESH = 300_000;
/**
 * Holds the promise instead of its items, so a search begun during a read waits for that same
 * read. The time is that of the read's start.
 */
let remote: { items: Promise<ExtensionCatalogItem[]>; time: number } | null = null;

/** A gallery that cannot be reached offers nothing. */
function fetchRemoteExtensionGalleries(force: boolean): Promise<ExtensionCatalogItem[]> {
  if (force || !remote || Date.now() - remote.time >= FRESH) {
    remote = { items: readItems(), time: Date.now() };
  }
  return remote.items;
}

/**
 * The values come unchecked and only exact ones count: the include switches turn off at false
 * alone, so the text "false" leaves them on.
 */
export interface ExtensionQuery {
  query?: unknown;
  source?: unknown;
  zorbelCompatibleOnly?: unknown;
  includeBuiltin?: unknown;
  includeRemote?: unknown;
  includeSpecial?: unknown;
  maxResults?: unknown;
}

/**
 * The points add up. The query "pen" gives the built-in Pen 100 for its id, 90 for its name, 50
 * for the joined text and 10 for the one word, 250 in all.
 */
function scoreOf(item: ExtensionCatalogItem, query: string): number {
  const { credits = [], description, extensionId, extensionURL = "", name, tags } = item;
  const text = [extensionId, name, description, extensionURL, extensionUrlStem(extensionURL), ...tags, ...credits].join(
    " ",
  );
  // A query of punctuation alone has an empty key. Without the checks below it would equal the
  // empty key of a missing address and be found in any text.
  const key = catalogMatchKey(query);
  let score = 0;
  if (key && catalogMatchKey(extensionId) === key) score += 100;
  if (key && catalogMatchKey(name) === key) score += 90;
  if (key && catalogMatchKey(extensionUrlStem(extensionURL)) === key) score += 80;
  if (key && catalogMatchKey(text).includes(key)) score += 50;
  for (const word of query.toLowerCase().split(/\s+/)) if (text.toLowerCase().includes(word)) score += 10;
  return score;
}

export async function searchExtensionCatalog(given: ExtensionQuery): Promise<ExtensionCatalogItem[]> {
  const { includeBuiltin, includeRemote, includeSpecial, source = "all", zorbelCompatibleOnly } = given;
  const query = catalogText(given.query);
  const all = [
    ...builtinAgentExtensions,
    ...(includeRemote === false ? [] : await fetchRemoteExtensionGalleries(false)),
  ];
  // The map makes copies, so a score does not end up in the shared built-in or remote items.
  // Without a query each item scores 1 and the order is by name. The cut comes after the sort, so
  // the best ones stay.
  return all
    .filter((item) => {
      if (item.builtin && includeBuiltin === false) return false;
      // The flag decides here, not the source: pq has the source "special" but is filtered as
      // built in.
      if (item.special && includeSpecial === false) return false;
      if (zorbelCompatibleOnly === true && item.incompatibleWithZorbel) return false;
      return !source || source === "all" || item.source === source;
    })
    .map((item) => ({ ...item, score: query ? scoreOf(item, query) : 1 }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || a.name.localeCompare(b.name))
    .slice(0, wholeNumber(given.maxResults, 20, 1, 100));
}

export interface ExtensionResolution {
  item: ExtensionCatalogItem | null;
  /** The item was made from an address that no gallery lists. */
  external: boolean;
  matches: ExtensionCatalogItem[];
  error?: string;
}

/** The one extension that a model means. */
export async function resolveExtensionForInstall(given: Record<string, unknown>): Promise<ExtensionResolution> {
  const [id, address] = [catalogText(given.extensionId), catalogText(given.extensionURL)];
  const source = catalogText(given.source) || "all";
  /** Capitals lead to the same place, and the page about a script is called like it. Other marks count. */
  const place = (url: string) => url.toLowerCase().replace(/\.js$/, "");
  const sameAddress = (other = "") => place(address) === place(other);
  // Two empty keys are not the same; otherwise a missing id would match a name that has no letters
  // the key keeps.
  const same = (a: unknown, b: unknown) => catalogMatchKey(a) !== "" && catalogMatchKey(a) === catalogMatchKey(b);
  const isMeant = ({ extensionId, extensionURL, name, source: from }: ExtensionCatalogItem) => {
    if (source !== "all" && from !== source) return false;
    if (same(id, extensionId) || same(id, name)) return true;
    // A complete address has to match as a whole, since the same file name on another host is
    // another script. Only something like "Foo.js", which does not parse by itself, may match the
    // stem of a listed address.
    return (
      address !== "" &&
      (sameAddress(extensionURL) || (!URL.canParse(address) && same(address, extensionUrlStem(extensionURL))))
    );
  };
  // The galleries are asked only for what is not built in.
  const item =
    builtinAgentExtensions.find(isMeant) ??
    (await fetchRemoteExtensionGalleries(given.forceRefresh === true)).find(isMeant);
  if (item) return { item, external: false, matches: [item] };
  // Reached only after the lists were searched, so a listed address needs no permission.
  if (address) {
    if (given.allowExternalUrl !== true) {
      return {
        item: null,
        external: true,
        matches: [],
        error: "External extensionURL requires allowExternalUrl: true.",
      };
    }
    const stem = extensionUrlStem(address);
    const external: ExtensionCatalogItem = {
      extensionId: id || stem || "external_extension",
      name: id || stem || address,
      description: "External extension URL supplied directly to KelvraAgent.",
      source: "external",
      extensionURL: address,
      tags: ["external"],
      incompatibleWithZorbel: true,
    };
    return { item: external, external: true, matches: [] };
  }
  const matches = await searchExtensionCatalog({ query: catalogText(given.query) || id, source, maxResults: 8 });
  // Only a single match is taken. With two or more the item stays null and the caller gets the
  // candidates to choose from.
  return { item: matches.length === 1 ? matches[0]! : null, external: false, matches };
}
