import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import { brotliCompressSync, brotliDecompressSync, constants } from "node:zlib";

/** A drawing of the project that a new window shows: the libraries have them too, for those who deleted them. */
export const firstDrawing = (name: string): string =>
  fs.readFileSync(path.join(import.meta.dirname, `../runtime/storage/default-project/${name}.svg`), "utf8");

export const catalogueFile = (name: string): string => path.join(import.meta.dirname, `catalogues/${name}.json`);

export const readCatalogue = <Entry>(name: string): Entry[] => JSON.parse(fs.readFileSync(catalogueFile(name), "utf8"));

/** The files that the catalogues name, each called by its content. */
export class Assets {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
    fs.mkdirSync(folder, { recursive: true });
  }

  /** Stores a file unless it is there already. */
  add<Format extends string>(bytes: Uint8Array | string, dataFormat: Format) {
    const assetId = createHash("md5").update(bytes).digest("hex");
    const md5ext = `${assetId}.${dataFormat}`;
    const target = path.join(this.#folder, `${md5ext}.br`);
    if (!fs.existsSync(target)) {
      const params = { [constants.BROTLI_PARAM_QUALITY]: 11, [constants.BROTLI_PARAM_SIZE_HINT]: bytes.length };
      fs.writeFileSync(target, brotliCompressSync(bytes, { params }));
    }
    return { assetId, md5ext, dataFormat };
  }

  read(md5ext: string): Buffer {
    return brotliDecompressSync(fs.readFileSync(path.join(this.#folder, `${md5ext}.br`)));
  }

  /** Takes away the files that these texts don't name. */
  removeOthers(catalogues: readonly string[]): void {
    for (const file of fs.readdirSync(this.#folder)) {
      const name = path.basename(file, ".br");
      if (!catalogues.some((text) => text.includes(name))) fs.rmSync(path.join(this.#folder, file));
    }
  }
}
