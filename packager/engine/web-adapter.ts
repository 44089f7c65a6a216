import { isDataAddress } from "#runtime/util/data-address.ts";
import type { Adapter } from "./adapter.ts";
import { cacheAsset, cleanCache, forgetAsset, getCachedAsset } from "./assets/asset-cache.ts";
import { fetchFromUrls } from "./assets/download.ts";
import { defaultIcon } from "./default-icon.ts";
import { fetchExtensionSource, wrapExtensionSource } from "./extension-source.ts";
import { readAsArrayBuffer, readAsDataURL } from "./read-file.ts";

const isPng = (bytes: Uint8Array): boolean => String.fromCharCode(...bytes.subarray(1, 4)) === "PNG";

/** The file as a picture of its own size. */
async function toPng(file: Blob): Promise<Uint8Array> {
  const image = new Image();
  const address = URL.createObjectURL(file);
  try {
    image.src = address;
    // Also for drawings, which other ways of decoding refuse.
    await image.decode().catch(() => {
      throw new Error("Cannot load icon");
    });
    const canvas = document.createElement("canvas");
    Object.assign(canvas, { width: image.naturalWidth || 512, height: image.naturalHeight || 512 });
    const context = canvas.getContext("2d");
    if (!context) throw new Error("Cannot get rendering context for icon conversion");
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
    if (!png) throw new Error("Cannot load icon");
    return new Uint8Array(await png.arrayBuffer());
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** Letters of code, letters of an address and lines that a message box can show. */
const LONGEST_CODE = 1000;
const LONGEST_PATH = 60;
const MOST_NAMES = 10;

/** The site comes first, and is whole: a user name before it could pass for another. */
function nameOf(url: string): string {
  if (isDataAddress(url) || !URL.canParse(url)) return "an extension inside the project";
  const { host, pathname, protocol } = new URL(url);
  return `${protocol}//${host}${pathname.slice(0, LONGEST_PATH)}`;
}

/** Serves the engine in the packager's page. */
export class WebAdapter implements Adapter {
  readonly getCachedAsset = getCachedAsset;
  readonly cacheAsset = cacheAsset;
  readonly forgetAsset = forgetAsset;

  constructor() {
    // It only saves room.
    cleanCache().catch(() => {});
  }

  async getAppIcon(file: Blob | null): Promise<Uint8Array> {
    if (!file) return defaultIcon();
    if (file.type !== "image/png") return toPng(file);
    const bytes = await readAsArrayBuffer(file);
    // The type comes from the file's name, and Android's tools refuse other pictures under this one.
    return isPng(bytes) ? bytes : toPng(file);
  }

  async readAsURL(file: Blob, label: string): Promise<string> {
    try {
      return await readAsDataURL(file);
    } catch (error) {
      throw new Error(`${label}: ${error}`);
    }
  }

  async fetchExtensionScript(url: string, { wrap = true }: { wrap?: boolean } = {}): Promise<string> {
    // The second try says in its error which address has failed.
    const source = await fetchExtensionSource(url).catch(() => fetchFromUrls({ url, type: "text" }));
    return wrap ? wrapExtensionSource(source) : source;
  }

  async mayRunCode(code: readonly string[]): Promise<boolean> {
    const text = code.map((each) => each.trim()).join("\n\n");
    const shown = text.length > LONGEST_CODE ? `${text.slice(0, LONGEST_CODE)}...` : text;
    return globalThis.confirm(
      `Comments of this project hold JavaScript code, which can do all that the packaged page may do:\n\n${shown}\n\nIs it to run?`,
    );
  }

  async mayRunExtensions(urls: readonly string[]): Promise<boolean> {
    const names = [...new Set(urls.map(nameOf))];
    const others = names.splice(MOST_NAMES).length;
    if (others > 0) names.push(`and ${others} more`);
    return globalThis.confirm(
      `To compile this project, its extensions have to run in the packager, with all that it may do:\n\n${names.join("\n")}\n\nDo you trust them?`,
    );
  }
}
