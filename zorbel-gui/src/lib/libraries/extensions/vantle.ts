/*
 * Reads lists and single records of extensions from the Vantle server and brings them into the
 * shapes that the library and the extension loader use. A page goes from the request through
 * checks of status and body, and then each entry is turned into a library item whose texts have
 * fallbacks. A single record is checked for a usable first version before it is returned. Records
 * found by id stay in a map of this module, so a second search for the same id sends no request.
 */
import { addresses } from "#distribution/product.ts";
import type { SelectedExtension } from "../../../reducers/modals.ts";
import { fixedText } from "../../fixed-text.ts";
import type { ExtensionLibraryItem } from "./index.ts";
import { request } from "./request.ts";

/**
 * Without a Vantle entry the fallback object keeps this destructuring from throwing when the
 * module loads; hasVantle tells the two cases apart.
 */
const { api, site } = addresses.vantle ?? { api: "", site: "" };
export const hasVantle = addresses.vantle !== null;

interface Publisher {
  nickname?: string;
  oid?: string;
  _id?: string;
  id?: string;
}

interface ListEntry {
  eid?: string;
  id?: string;
  name?: string;
  description?: string;
  cover?: string;
  publisher?: Publisher;
}

/** What is known of one extension. */
export interface VantleExtensionMetadata {
  eid?: string;
  name?: string;
  cover?: string;
  description?: string;
  publisher?: Publisher;
  publisherId?: string;
  /** The latest first. */
  versions: { id?: string; version?: string; assetUri?: string }[];
}

/**
 * The keys go to the server as the sortField parameter, so they have to be names it knows; the
 * values are labels.
 */
export const vantleSortFields = {
  likeCount: "最多喜欢",
  updatedAt: "最近更新",
  createdAt: "最新创建",
  donateCount: "最多投币",
} as const;
export type VantleSortField = keyof typeof vantleSortFields;

export interface VantlePage {
  items: ExtensionLibraryItem[];
  hasMore: boolean;
  /** Null when the server doesn't say. */
  total: number | null;
}

/** The page on show, and what becomes of the next one. */
export interface VantleListState extends VantlePage {
  hasFailed: boolean;
  isLoading: boolean;
  page: number;
  sortField: VantleSortField;
}

export interface VantleList extends VantleListState {
  /** Asks for the first page, or another; a newer question makes an older one void. */
  show: (question: { page?: number; query: string; sortField?: VantleSortField }) => void;
}

/**
 * Sent as perPage, and also the page size assumed in working out hasMore when the answer names
 * none.
 */
const PAGE_SIZE = 30;

/**
 * The encoding is needed because a bare # of the fill colours would begin a fragment and cut the
 * image off.
 */
const noCover = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="600" height="310"><path fill="#f5f5f5" d="M0 0h600v310H0z"/><text x="300" y="170" fill="#111" font-family="sans-serif" font-size="40" text-anchor="middle">No Cover</text></svg>',
)}`;

/** The server may say anything, and the interface can only show texts. */
export const toText = (value: unknown): string => (["string", "number"].includes(typeof value) ? String(value) : "");

/**
 * Without a readable nickname there is no credit, even if an id is known. The first non-empty one
 * of oid, _id and id makes the link; with none of them the bare name is returned.
 */
function creditsOf(publisher: Publisher | undefined): ExtensionLibraryItem["credits"] {
  const name = toText(publisher?.nickname);
  if (!publisher || name === "") return [];
  const id = publisher.oid || publisher._id || publisher.id;
  return [id ? { name, link: `${site}student/${id}` } : name];
}

const toItem = (entry: ListEntry): ExtensionLibraryItem => ({
  name: toText(entry.name) || toText(entry.eid) || fixedText("未知扩展"),
  description: toText(entry.description) || fixedText("暂无描述"),
  extensionId: `vantle_${entry.eid ?? entry.id}`,
  vantleId: entry.eid,
  iconURL: toText(entry.cover) || noCover,
  tags: ["vantle"],
  credits: creditsOf(entry.publisher),
  incompatibleWithZorbel: false,
  featured: true,
});

/** One page of the platform's list, counted from 1. */
export async function loadVantlePage(query: string, sortField: VantleSortField, page: number): Promise<VantlePage> {
  // Encoded so that an & in the search text cannot begin another parameter. An empty search leaves
  // the parameter out.
  const name = query ? `&name=${encodeURIComponent(query)}` : "";
  const response = await request(
    `${api}extensions?page=${page}&perPage=${PAGE_SIZE}&sortField=${sortField}&sortType=DESC${name}`,
  );
  if (!response.ok) throw new Error(`Vantle API HTTP error! status: ${response.status}`);
  const { body } = await response.json();
  if (!body?.data) throw new Error("Vantle API response format unexpected");
  // A value that is present but no list counts as an empty page, whereas a missing one has thrown
  // above.
  const entries: ListEntry[] = Array.isArray(body.data) ? body.data : [];
  // With || a zero moves on to the next field: a total of 0 beside a count of 12 gives 12.
  const count: unknown = body.total || body.totalCount || body.count;
  const total = typeof count === "number" ? count : null;
  const size = body.perPage || PAGE_SIZE;
  // With a total of 31 and 30 per page, page 1 has more (30 < 31) and page 2 has not (60 < 31
  // fails). Without a total a full page is taken as a sign of another, so a last page of exactly
  // 30 still gives true.
  const hasMore = total === null ? entries.length >= size : page * size < total;
  return { items: entries.map(toItem), hasMore, total };
}

/** Everything about one extension. `kind` stands in the texts of its failures. */
export async function lookUpVantleExtension(
  id: string,
  kind: { request: string; extension: string },
): Promise<VantleExtensionMetadata> {
  const response = await request(`${api}extensions/${encodeURIComponent(id)}`);
  if (!response.ok) throw new Error(`${kind.request} error! status: ${response.status}`);
  const answer = await response.json();
  // Accepts the record inside a body field as well as a bare one.
  const record = answer?.body ?? answer;
  if (!Array.isArray(record?.versions) || record.versions.length === 0) {
    throw new Error(`No versions found for this ${kind.extension}.`);
  }
  // Callers may rely on this check: findVantleExtension reads the same field with non-null
  // assertions.
  if (!record.versions[0]?.assetUri) throw new Error("The latest version does not include an asset URL.");
  return record;
}

/** What was looked up already, by the id of the extension. */
const vantleMetadataCache = new Map<string, VantleExtensionMetadata>();

/** A listed extension, with the address of its script. */
export async function findVantleExtension(id: string): Promise<SelectedExtension> {
  const kind = { request: "Vantle metadata HTTP", extension: "Vantle extension" };
  // A failed lookup throws before the map is written, so the next call for that id asks the server
  // again.
  const record = vantleMetadataCache.get(id) ?? (await lookUpVantleExtension(id, kind));
  vantleMetadataCache.set(id, record);
  return { extensionId: id, extensionURL: record.versions[0]!.assetUri!, _vantleMeta: record };
}
