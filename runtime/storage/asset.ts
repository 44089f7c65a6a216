import { toBase64 } from "../util/base64.ts";
import { finishInTurns } from "../util/steps.ts";
import { digest, md5 } from "./md5.ts";

export interface AssetKind {
  readonly name: string;
  readonly contentType: string;
  /** The data format that is assumed where none is named. */
  readonly runtimeFormat: string;
}

const kind = (name: string, contentType: string, runtimeFormat: string): AssetKind =>
  Object.freeze({ name, contentType, runtimeFormat });

export const AssetType = Object.freeze({
  Project: kind("Project", "application/json", "json"),
  ImageVector: kind("ImageVector", "image/svg+xml", "svg"),
  ImageBitmap: kind("ImageBitmap", "image/png", "png"),
  Sound: kind("Sound", "audio/x-wav", "wav"),
  Font: kind("Font", "font/ttf", "ttf"),
});

export const DataFormat = Object.freeze({
  JSON: "json",
  SVG: "svg",
  PNG: "png",
  JPG: "jpg",
  WAV: "wav",
  MP3: "mp3",
  TTF: "ttf",
  OTF: "otf",
  WOFF: "woff",
  WOFF2: "woff2",
});

/** What an asset can be made from; text is stored as UTF-8. */
export type AssetData = Uint8Array | ArrayBuffer | readonly number[] | string;

const contentTypes: Readonly<Record<string, string>> = {
  svg: "image/svg+xml",
  png: "image/png",
  jpg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  bmp: "image/bmp",
  json: "application/json",
  ttf: "font/ttf",
  otf: "font/otf",
  woff: "font/woff",
  woff2: "font/woff2",
};

/** First bytes of a format; a text stands for its character codes, `at` moves the place. */
const signatures: readonly { format: string; bytes: string; at?: number }[] = [
  { format: "png", bytes: "\x89PNG" },
  { format: "jpg", bytes: "\xff\xd8\xff" },
  { format: "gif", bytes: "GIF8" },
  { format: "webp", bytes: "WEBP", at: 8 },
  { format: "bmp", bytes: "BM" },
  { format: "wav", bytes: "WAVE", at: 8 },
  { format: "mp3", bytes: "ID3" },
  { format: "ogg", bytes: "OggS" },
  { format: "flac", bytes: "fLaC" },
  { format: "ttf", bytes: "\x00\x01\x00\x00" },
  { format: "otf", bytes: "OTTO" },
  { format: "woff", bytes: "wOFF" },
  { format: "woff2", bytes: "wOF2" },
];

/** The data format by content, since the name of a file may lie; null when it is none that we know. */
export function detectFormat(bytes: Uint8Array): string | null {
  for (const { format, bytes: start, at = 0 } of signatures) {
    if (bytes.length >= at + start.length && [...start].every((letter, i) => bytes[at + i] === letter.charCodeAt(0))) {
      return format;
    }
  }
  // An MP3 without tags begins with a frame: eleven set bits, then a layer that is not 0.
  if (bytes[0] === 0xff && (bytes[1]! & 0xe0) === 0xe0 && (bytes[1]! & 0x06) !== 0) return "mp3";
  const text = new TextDecoder().decode(bytes.subarray(0, 4096)).trimStart();
  if (text.startsWith("<") && /<(\w+:)?svg[\s>]/.test(text)) return "svg";
  if (/^[[{]/.test(text)) return "json";
  return null;
}

export function toBytes(data: AssetData): Uint8Array {
  if (typeof data === "string") return new TextEncoder().encode(data);
  if (data instanceof Uint8Array) return data;
  return new Uint8Array(data);
}

const names = new WeakMap<Uint8Array, string>();

/** Works out the name of a large file in short turns. The asset that is made of it then is there at once. */
export async function nameByContent(data: Uint8Array): Promise<void> {
  if (!names.has(data)) names.set(data, await finishInTurns(digest(data)));
}

/** A costume, sound, font or project as a file. Its bytes never change: an edit makes a new asset. */
export class Asset {
  readonly assetType: AssetKind;
  readonly dataFormat: string;
  readonly assetId: string;
  readonly data: Uint8Array;
  /** True once a server has it. */
  clean = false;

  /** Without an id, the asset is named by its content. */
  constructor(assetType: AssetKind, dataFormat: string, data: Uint8Array, assetId?: string) {
    this.assetType = assetType;
    this.dataFormat = dataFormat;
    this.data = data;
    this.assetId = assetId ?? names.get(data) ?? md5(data);
  }

  decodeText(): string {
    return new TextDecoder().decode(this.data);
  }

  /** A data address. Pictures are named by their content, sounds always as WAV, whatever they are. */
  encodeDataURI(contentType?: string): string {
    const own = this.assetType.name === "Sound" ? undefined : contentTypes[detectFormat(this.data) ?? ""];
    return `data:${contentType ?? own ?? this.assetType.contentType};base64,${toBase64(this.data)}`;
  }

  /** A record sent as JSON finds its asset again by this. */
  toJSON(): { assetId: string; dataFormat: string } {
    return { assetId: this.assetId, dataFormat: this.dataFormat };
  }
}
