/** One picture that holds many. */
export interface AtlasPage {
  /** As the file says it: a name beside the file, or an address. */
  name: string;
  /** The colours are already multiplied by their opacity. */
  isPremultiplied: boolean;
  /** Of the picture as the regions count it; 0 = as large as it is. */
  width: number;
  height: number;
  image: ImageBitmap | null;
  texture: WebGLTexture | null;
  hasSmallerVersions: boolean;
}

/** A picture's place on its page. Width and height are those before it was turned to fit. */
export interface AtlasRegion {
  name: string;
  page: AtlasPage;
  x: number;
  y: number;
  width: number;
  height: number;
  /** Counter-clockwise, a quarter turn or several. */
  degrees: number;
  /** Empty edges were cut off: what was there on the left and below, and the size of the whole. */
  left: number;
  bottom: number;
  originalWidth: number;
  originalHeight: number;
}

export interface Atlas {
  pages: AtlasPage[];
  regions: Map<string, AtlasRegion>;
}

type Entries = Map<string, string[]>;

const numbersOf = (entries: Entries, key: string): number[] | null => {
  const numbers = entries.get(key)?.map(Number);
  if (numbers?.some((number) => !Number.isFinite(number))) throw new Error(`the atlas has a wrong "${key}"`);
  return numbers ?? null;
};

const degreesOf = ([value = "false"]: string[] = []): number => {
  const degrees = value === "true" ? 90 : value === "false" ? 0 : Number(value);
  if (degrees % 90 !== 0) throw new Error(`the atlas has a picture that is turned by "${value}"`);
  return ((degrees % 360) + 360) % 360;
};

function readRegion(name: string, page: AtlasPage, entries: Entries): AtlasRegion {
  const [x, y, width, height] =
    numbersOf(entries, "bounds") ??
    [numbersOf(entries, "xy"), numbersOf(entries, "size")].flatMap((pair) => pair ?? []);
  if (height === undefined) throw new Error(`the atlas does not say where "${name}" is`);
  const [left = 0, bottom = 0, originalWidth = width, originalHeight = height] =
    numbersOf(entries, "offsets") ?? [numbersOf(entries, "offset") ?? [0, 0], numbersOf(entries, "orig") ?? []].flat();
  const degrees = degreesOf(entries.get("rotate"));
  return {
    name,
    page,
    x: x!,
    y: y!,
    width: width!,
    height,
    degrees,
    left,
    bottom,
    originalWidth: originalWidth!,
    originalHeight,
  };
}

/** Reads the text of an atlas file, in its newer and its older form. */
export function readAtlas(text: string): Atlas {
  const atlas: Atlas = { pages: [], regions: new Map() };
  for (const block of text.replace(/\r\n?/g, "\n").split(/\n\s*\n/)) {
    const lines = block.split("\n").map((line) => line.trim());
    // Every line without a colon begins something; the first one is the page, whose address may have one.
    const sections: { name: string; entries: Entries }[] = [];
    for (const line of lines) {
      if (!line) continue;
      const colon = line.indexOf(":");
      if (colon < 0 || sections.length === 0) sections.push({ name: line, entries: new Map() });
      else {
        const values = line.slice(colon + 1).split(",");
        sections.at(-1)!.entries.set(
          line.slice(0, colon).trim(),
          values.map((value) => value.trim()),
        );
      }
    }
    const [first, ...rest] = sections;
    if (!first) continue;
    const page: AtlasPage = {
      name: first.name,
      isPremultiplied: first.entries.get("pma")?.[0] === "true",
      width: 0,
      height: 0,
      image: null,
      texture: null,
      hasSmallerVersions: false,
    };
    [page.width, page.height] = (numbersOf(first.entries, "size") ?? [0, 0]) as [number, number];
    atlas.pages.push(page);
    for (const { name, entries } of rest) {
      // Pictures of a series share their name and have a number.
      const index = Number(entries.get("index")?.[0] ?? -1);
      const region = readRegion(name, page, entries);
      if (!atlas.regions.has(name)) atlas.regions.set(name, region);
      if (index >= 0) atlas.regions.set(`${name}${index}`, region);
    }
  }
  if (atlas.regions.size === 0) throw new Error("the atlas names no pictures");
  return atlas;
}

/** Where a point of the whole picture, 0 to 1 from its top left corner, lies on the page, 0 to 1 likewise. */
export function pointOnPage(region: AtlasRegion, u: number, v: number): [number, number] {
  const { page, x, y, width, height, degrees, left, bottom, originalWidth, originalHeight } = region;
  const across = u * originalWidth - left;
  const down = v * originalHeight - (originalHeight - bottom - height);
  const [column, row] =
    degrees === 90
      ? [down, width - across]
      : degrees === 180
        ? [width - across, height - down]
        : degrees === 270
          ? [height - down, across]
          : [across, down];
  return [(x + column) / page.width, (y + row) / page.height];
}
