import { readAsDataURL } from "../../lib/read-data-url.ts";
import { RefusedAddon } from "./check-addon.ts";
import type { AddonFiles } from "./custom-addons-db.ts";

export interface PackedFile {
  /** Names of the folders and the file, with slashes between them. */
  path: string;
  read(): Promise<Blob>;
}

/** A folder or archive with an add-on. */
export interface AddonPackage {
  name: string;
  /** The text of `addon.json`, if there is one. */
  manifest: string | null;
  fileNames: string[];
  readFiles(): Promise<AddonFiles>;
}

const MANIFEST = "addon.json";
const textFile = /\.(js|css|json)$/;
const pictureFile = /\.(svg|png|jpe?g)$/;
const pictureTypes: Record<string, string> = { svg: "image/svg+xml", png: "image/png" };

const isTaken = (name: string): boolean => textFile.test(name) || pictureFile.test(name);
const baseName = (path: string): string => path.slice(path.lastIndexOf("/") + 1);

/** Everything below `prefix`, by the rest of its path. Files of other kinds are left where they are. */
function filesBelow(prefix: string, packed: PackedFile[]): Pick<AddonPackage, "fileNames" | "readFiles"> {
  const taken = packed
    .filter(({ path }) => path.startsWith(prefix))
    .map(({ path, read }) => ({ name: path.slice(prefix.length), read }))
    .filter(({ name }) => name !== MANIFEST && isTaken(name));
  return {
    fileNames: taken.map(({ name }) => name),
    async readFiles() {
      const files: AddonFiles = {};
      for (const { name, read } of taken) {
        const content = await read();
        const [, ending] = pictureFile.exec(name) ?? [];
        files[name] = ending
          ? await readAsDataURL(new Blob([content], { type: pictureTypes[ending] ?? "image/jpeg" }))
          : await content.text();
      }
      return files;
    },
  };
}

/** The files of a chosen folder, whose name begins each path. */
export async function readFolder(packed: PackedFile[]): Promise<AddonPackage> {
  if (packed.length === 0) throw new RefusedAddon("No files found in the selected folder");
  const [folder, ...rest] = packed[0]!.path.split("/");
  const manifest = packed.find(({ path }) => baseName(path) === MANIFEST);
  return {
    name: rest.length > 0 ? folder! : "custom-addon",
    manifest: manifest ? await (await manifest.read()).text() : null,
    ...filesBelow(rest.length > 0 ? `${folder}/` : "", packed),
  };
}

/** What lies beside `addon.json` and below it; without one the first folder, or all if there are files beside that. */
export async function readZip(archive: File): Promise<AddonPackage> {
  const { openArchive } = await import("#runtime/serialise/archive.ts");
  const opened = await openArchive(new Uint8Array(await archive.arrayBuffer()));
  const packed = opened.names.map((path) => ({
    path,
    read: async () => {
      const content = await opened.read(path);
      if (opened.damaged.has(path)) throw new Error(`${path} is damaged`);
      return new Blob([content as BlobPart]);
    },
  }));
  const manifest = packed.find(({ path }) => baseName(path) === MANIFEST);
  const isLoose = packed.some(({ path }) => !path.includes("/") && isTaken(path));
  const inside = isLoose ? "" : (packed.find(({ path }) => path.includes("/"))?.path ?? "");
  const prefix = manifest ? manifest.path.slice(0, -MANIFEST.length) : inside.slice(0, inside.indexOf("/") + 1);
  return {
    name: archive.name.replace(/\.zip$/i, ""),
    manifest: manifest ? await (await manifest.read()).text() : null,
    ...filesBelow(prefix, packed),
  };
}
