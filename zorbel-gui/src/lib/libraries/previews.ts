import { loadedPart, loadOnce } from "#widgets/on-demand/load-once.ts";
import type { CataloguePreviews } from "./catalogue-types.ts";

const FOLDER = "static/libraries/previews";

const load = async (): Promise<CataloguePreviews> => (await fetch(`${FOLDER}/places.json`)).json();

/** Without them the libraries show the pictures themselves, which takes longer. */
export const loadPreviews = (): Promise<unknown> => loadOnce(load).catch(() => {});

const sheets = new Map<string, HTMLImageElement>();

/**
 * Keeps a sheet that has been shown. Else the web engine would take it for another one each time that a library opens, and
 * hold the pixels of each for minutes.
 */
export function keepSheet(address: string): void {
  if (sheets.has(address)) return;
  sheets.set(address, Object.assign(new Image(), { src: address }));
}

/** The small copy of a picture, as an image shows it. */
export function previewOf(md5ext: string) {
  const previews = loadedPart(load);
  const place = previews?.places[md5ext.split(".")[0]!];
  if (!place) return undefined;
  const [sheet, x, width, height] = place;
  return {
    sheet: `${FOLDER}/${sheet}.webp`,
    viewBox: `xywh(${x}px 0px ${width}px ${height}px)`,
    size: { width: width / previews!.density, height: height / previews!.density },
  };
}
