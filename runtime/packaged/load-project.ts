import type { CompiledProjectData } from "../engine/compiled-data.ts";
import type { AssetRequest } from "../storage/storage.ts";
import { pause } from "../util/steps.ts";
import { base85decode } from "./base85.ts";
import type { Scaffolding } from "./scaffolding.ts";
import type { ProjectPlace } from "./settings.ts";

export const CHUNK_TYPE = "application/x-kv-project-chunk";

type Report = (progress: number) => void;

/**
 * Reads the chunks while the page is still arriving. Each one leaves it once it is read, so that the project is there
 * only once.
 */
async function readChunks(size: number, report: Report): Promise<Uint8Array> {
  const buffer = new ArrayBuffer(Math.ceil(size / 4) * 4);
  let offset = 0;
  while (offset < size) {
    const isWhole = document.readyState !== "loading";
    const chunk = document.querySelector<HTMLElement>(`script[type="${CHUNK_TYPE}"]`);
    // Something stands behind those that are all there.
    if (chunk && (isWhole || chunk.nextSibling)) {
      base85decode(chunk.textContent!.trim(), buffer, offset);
      offset += Number(chunk.dataset.size);
      chunk.remove();
      report(offset / size);
      await pause();
    } else if (isWhole) throw new Error("This page did not arrive whole. Load it again.");
    else await new Promise((resolve) => setTimeout(resolve, 20));
  }
  return new Uint8Array(buffer, 0, size);
}

/** A request of the old kind, which alone may read files beside a page from disk in some shells. */
function download(url: string, failure: string, report: Report = () => {}): Promise<Uint8Array> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const fail = () => {
      const isFile = location.protocol === "file:";
      const reason =
        'Zip environment must be used on a website, not on a local file. To fix this error, use the "Plain HTML" environment instead.';
      reject(new Error(isFile ? reason : failure));
    };
    request.responseType = "arraybuffer";
    request.onload = () => {
      // Files have no status.
      if (request.status && (request.status < 200 || request.status > 299)) fail();
      else resolve(new Uint8Array(request.response as ArrayBuffer));
    };
    request.onerror = fail;
    request.onprogress = ({ lengthComputable, loaded, total }) => lengthComputable && report(loaded / total);
    try {
      request.open("GET", url);
      request.send();
    } catch {
      fail();
    }
  });
}

/** Where the loading bar stands before the project comes, and once all its files are read. */
export const FIRST_PROGRESS = 0.1;
const LAST_PROGRESS = 0.98;

/** Finds the project where the packager has put it, and loads it. `report` hears where the loading bar is to stand. */
export async function loadProject(scaffolding: Scaffolding, place: ProjectPlace, report: Report): Promise<void> {
  const { runtime, storage } = scaffolding;
  const { from, isCompiled, size } = place;
  const sourceEnd = from === "files" ? 0.2 : 0.75;
  const reportSource = (part: number) => report(FIRST_PROGRESS + (sourceEnd - FIRST_PROGRESS) * part);
  runtime.on("ASSET_PROGRESS", (finished, total) => {
    if (total > 0) report(sourceEnd + (LAST_PROGRESS - sourceEnd) * (finished / total));
  });
  const readData =
    from === "chunks"
      ? readChunks(size, reportSource)
      : from === "archive"
        ? download("./project.zip", `Request to load project ${isCompiled ? "archive" : "data"} failed.`, reportSource)
        : download("./assets/project.json", "Request to load project data failed.", reportSource);
  if (isCompiled) {
    const [data, text] = await Promise.all([readData, readCompiled(from)]);
    const projectData = JSON.parse(text) as CompiledProjectData;
    return scaffolding.loadCompiledProject({ projectData, assetArchive: data });
  }
  if (from === "files") {
    const addressOf = (id: string, format: string) => new URL(`./assets/${id}.${format}`, location.href).href;
    if (location.protocol === "file:") {
      storage.addHelper({
        load: async (type, id, format) =>
          storage.createAsset(type, format, await download(addressOf(id, format), `Request to load ${id} failed.`), id),
      });
    } else {
      const { ImageBitmap, ImageVector, Sound, Font } = storage.AssetType;
      const get = (asset: AssetRequest) => addressOf(asset.assetId, asset.dataFormat);
      storage.addWebStore([ImageVector, ImageBitmap, Sound, Font], get);
    }
  }
  return scaffolding.loadProject(await readData);
}

/** Scripts that were compiled are a text of their own, in the page or beside it. */
async function readCompiled(from: ProjectPlace["from"]): Promise<string> {
  if (from === "chunks") return document.getElementById("compiled-project")!.textContent!;
  const bytes = await download("./compiled-project.json", "Request to load compiled project data failed.");
  return new TextDecoder().decode(bytes);
}
