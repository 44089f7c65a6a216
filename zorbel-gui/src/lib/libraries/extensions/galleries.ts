import { addresses } from "#distribution/product.ts";
import { guiLog } from "../../log.ts";
import type { Credit, ExtensionLibraryItem } from "./index.ts";
import { request } from "./request.ts";
import type { ExtensionSource } from "./sources.ts";

/** An entry in the index of most galleries. */
interface GalleryEntry {
  id?: string;
  slug: string;
  name: string;
  nameTranslations?: Record<string, string>;
  description: string;
  descriptionTranslations?: Record<string, string>;
  image?: string | null;
  original?: People;
  by?: People;
  docs?: boolean;
  samples?: string[];
  zorbelCompatible?: boolean;
}

interface Person {
  name: string;
  link?: string;
}

/** Some galleries give names alone. */
type People = string | (string | Person)[];

interface Gallery {
  source: ExtensionSource;
  /** Address of its list. */
  index: string;
  /** An empty list stands for what is no entry at all. `skipsGaps`: what is missing beside the script does not matter. */
  read(entry: never, name: string, skipsGaps: boolean): ExtensionLibraryItem | [];
}

const { extensionGallery, otherGalleries } = addresses;
const NO_IMAGE = "images/unknown.svg";

/** A list from outside may hold anything, and cards can only show texts. */
function text(value: unknown): string {
  if (typeof value !== "string") throw new TypeError(`The gallery names a text that is none: ${JSON.stringify(value)}`);
  return value;
}

function creditsOf({ original, by }: GalleryEntry): Credit[] {
  // A list may have gaps, and people without a name.
  return [original ?? [], by ?? []].flat().flatMap((person) => {
    const { link, name }: Partial<Person> = typeof person === "string" ? { name: person } : (person ?? {});
    if (!name) return [];
    return link ? { name: text(name), link: text(link) } : text(name);
  });
}

/** Opens the project in a window of its own. `projects` is where the gallery keeps its samples. */
const sampleOf = (projects: string, name: string) => ({
  // Read once as the parameter and once more as an address.
  href: `editor?project_url=${projects}samples/${encodeURIComponent(encodeURIComponent(text(name)))}.zb3`,
  text: name,
});

/** Where a gallery keeps what belongs to an entry. */
interface Places {
  tag: string;
  script(entry: GalleryEntry): string;
  icon(image: string | undefined): string;
  /** Absent when it has no documentation. */
  docs?(slug: string): string;
  projects: string;
}

const reader =
  (places: Places) =>
  (entry: GalleryEntry): ExtensionLibraryItem => ({
    name: text(entry.name),
    nameTranslations: entry.nameTranslations ?? {},
    description: text(entry.description ?? ""),
    descriptionTranslations: entry.descriptionTranslations ?? {},
    extensionId: text(entry.id ?? entry.slug),
    extensionURL: places.script(entry),
    iconURL: places.icon(entry.image || undefined),
    tags: [places.tag],
    credits: creditsOf(entry),
    ...(entry.docs === true && places.docs && { docsURI: places.docs(entry.slug) }),
    ...(entry.samples && { samples: entry.samples.map((name) => sampleOf(places.projects, name)) }),
    incompatibleWithZorbel: entry.zorbelCompatible !== true,
    featured: true,
  });

interface QuillonEntry {
  desc?: string;
  url: string;
  banner?: string | null;
  tags: string[];
  creator?: string;
}

/** "Ada(art), Bo" names two people, the first with a remark. */
function readCreators(creator: string, skipsGaps: boolean): Credit[] {
  return creator.split(", ").flatMap((part) => {
    const [, name, remark] = /^(.*?)(?:\s*\(([^)]*)\))?$/.exec(part)!;
    if (!name && skipsGaps) return [];
    if (!name) throw new Error("The gallery names a creator without a name.");
    return remark === undefined ? name : `${name} (${remark})`;
  });
}

const readQuillon =
  (address: string) =>
  (
    { banner, creator = "", desc, tags, url }: QuillonEntry,
    name: string,
    skipsGaps: boolean,
  ): ExtensionLibraryItem => ({
    name,
    description: text(desc ?? ""),
    extensionId: name,
    extensionURL: `${address}extension-code/${url}`,
    iconURL: `${address}extension-thumbs/${banner || NO_IMAGE}`,
    tags: [...(skipsGaps ? (tags ?? []).map(String) : tags.map(text)), "ql"],
    credits: readCreators(creator, skipsGaps),
    incompatibleWithZorbel: false,
    featured: true,
  });

type GallerySource = Extract<ExtensionSource, "kelvra" | "pq" | "astra" | "holver" | "quillon">;

/** How the lists of the online galleries are read, by the address of each. */
const kinds: Record<GallerySource, (address: string) => Omit<Gallery, "source">> = {
  kelvra: (address) => ({
    index: `${address}extensions.json`,
    read: reader({
      tag: "kelvrix",
      script: ({ slug }) => `${address}extension/${slug}.js`,
      icon: (image = NO_IMAGE) => `${address}image/${image}`,
      projects: address,
    }),
  }),
  pq: (address) => ({
    index: `${address}generated-metadata/extensions-v0.json`,
    read: reader({
      tag: "pq",
      script: ({ slug }) => `${address}${slug}.js`,
      icon: (image = NO_IMAGE) => address + image,
      docs: (slug) => address + slug,
      projects: address,
    }),
  }),
  astra: (address) => {
    const read = reader({
      tag: "astra",
      script: ({ slug }) => `${address}extensions/${slug}.js`,
      icon: (image) => (image ? `${address}extensions/${image}` : (extensionGallery ?? address) + NO_IMAGE),
      docs: (slug) => `${address}extensions/${slug}`,
      projects: `${address}extensions/`,
    });
    return {
      index: `${address}extensions/generated-metadata/extensions-v0.json`,
      read: (entry: GalleryEntry | null) => (typeof entry === "object" && entry ? read(entry) : []),
    };
  },
  holver: (address) => ({
    index: `${address}generated-metadata/extensions-v0.json`,
    read: reader({
      tag: "holver",
      script: ({ name }) => `${address}featured/${name}.js`,
      icon: (image = NO_IMAGE) => address + image,
      projects: extensionGallery ?? address,
    }),
  }),
  quillon: (address) => ({
    index: `${address}Gallery%20Files/Extension-Keys.json`,
    read: readQuillon(address),
  }),
};

/** Those that are set, in the order in which their extensions are listed. */
const galleries: readonly Gallery[] = (Object.keys(kinds) as GallerySource[]).flatMap((source) => {
  const address = source === "pq" ? extensionGallery : otherGalleries[source];
  return address ? [{ source, ...kinds[source](address) }] : [];
});

async function readPrismMod(address: string): Promise<ExtensionLibraryItem[]> {
  const { default: extensions } = await import("#distribution/prismmod-extensions.ts");
  return extensions.map(({ banner, code, creator, description, name }) => ({
    name,
    description,
    extensionId: name,
    extensionURL: `${address}extensions/${code}`,
    iconURL: `${address}images/${banner || NO_IMAGE}`,
    tags: ["pm"],
    credits: [creator],
    incompatibleWithZorbel: false,
    featured: true,
  }));
}

async function readGallery({ index, read }: Gallery, skipsBroken: boolean): Promise<ExtensionLibraryItem[]> {
  const response = await request(index);
  if (!response.ok) throw new Error(`HTTP error! status: ${response.status}`);
  const { extensions } = (await response.json()) as { extensions: Record<string, never> };
  return Object.entries(extensions).flatMap(([name, entry]) => {
    try {
      return read(entry, name, skipsBroken);
    } catch (error) {
      if (skipsBroken) return [];
      throw error;
    }
  });
}

export interface GalleryContents {
  items: ExtensionLibraryItem[];
  /** Those that could not be read. */
  failed: ReadonlySet<ExtensionSource>;
  /** Not one of them could be reached over the network. */
  hasFailed: boolean;
}

/** What was read last, kept as long as the page is open. */
let extensionGalleryCache: GalleryContents | null = null;
export const loadedGalleries = (): GalleryContents | null => extensionGalleryCache;

/** Reads all galleries. Those that fail offer nothing, and so do those with a broken entry, unless it is skipped. */
export async function readGalleries({ skipsBroken = false } = {}): Promise<GalleryContents> {
  const failed = new Set<ExtensionSource>();
  const attempt = (source: ExtensionSource, reading: Promise<ExtensionLibraryItem[]>) =>
    reading.catch((error) => {
      guiLog.error(`The extension gallery "${source}" could not be read:`, error);
      failed.add(source);
      return [];
    });
  const lists = galleries.map((gallery) => attempt(gallery.source, readGallery(gallery, skipsBroken)));
  if (otherGalleries.prismMod) {
    const place = galleries.filter(({ source }) => ["kelvra", "pq", "astra"].includes(source)).length;
    lists.splice(place, 0, attempt("pm", readPrismMod(otherGalleries.prismMod)));
  }
  const items = (await Promise.all(lists)).flat();
  const hasFailed = galleries.length > 0 && galleries.every(({ source }) => failed.has(source));
  return { items, failed, hasFailed };
}

/** Reads them for the library, which keeps what it was given. */
export async function loadGalleries(): Promise<GalleryContents> {
  const contents = await readGalleries();
  // Without a network, the next opening tries again.
  if (!contents.hasFailed) extensionGalleryCache = contents;
  return contents;
}

export const isOnlineGallery = (source: ExtensionSource): boolean =>
  galleries.some((gallery) => gallery.source === source);
