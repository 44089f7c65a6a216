import { runtimeArchives } from "#distribution/desktop-runtimes.ts";

/** A file that the packager needs and does not carry. */
export interface LargeAsset {
  /** Mirrors, asked in order, or a path beside the page. */
  src: string | readonly string[];
  /** Of the bytes, in lower-case hexadecimal digits. */
  sha256?: string;
  /** In bytes; for progress where the server does not tell the size. */
  estimatedSize: number;
  /** It belongs to this very build of the packager, and says so at its end. */
  useBuildId?: boolean;
}

const archive = (file: string, estimatedSize: number): LargeAsset => ({
  src: runtimeArchives.mirrors.map((mirror) => mirror + file),
  sha256: runtimeArchives.digests[file] ?? "",
  estimatedSize,
});

const script = (name: string, estimatedSize: number): LargeAsset => ({
  src: `scaffolding/${name}`,
  estimatedSize,
  useBuildId: true,
});

export const largeAssets = {
  "nwjs-win64": archive("nwjs-v0.68.1-win-x64.zip", 119821598),
  "nwjs-win32": archive("nwjs-v0.68.1-win-ia32.zip", 112613344),
  "nwjs-mac": archive("nwjs-v0.68.1-osx-x64.zip", 119091132),
  "nwjs-linux-x64": archive("nwjs-v0.68.1-linux-x64.zip", 135854818),
  "electron-win32": archive("electron-v22.3.27-win32-ia32.zip", 90856612),
  "electron-win64": archive("electron-v22.3.27-win32-x64.zip", 96605498),
  "electron-win-arm": archive("electron-v22.3.27-win32-arm64.zip", 94065344),
  "electron-mac": archive("electron-v22.3.27-macos-universal.zip", 160882083),
  "electron-linux64": archive("electron-v22.3.27-linux-x64.zip", 93426892),
  "electron-linux-arm32": archive("electron-v22.3.27-linux-armv7l.zip", 82722572),
  "electron-linux-arm64": archive("electron-v22.3.27-linux-arm64.zip", 93932512),
  "webview-mac": archive("WebView-macos-7.zip", 3530149),
  "steamworks.js": archive("steamworks.js-0.3.2.zip", 3279554),
  scaffolding: script("scaffolding-full.js", 960000),
  "scaffolding-min": script("scaffolding-min.js", 670000),
  addons: script("addons.js", 11500),
  "zorbel-vm": script("zorbel-vm.js", 485000),
} satisfies Record<string, LargeAsset>;

export type LargeAssetName = keyof typeof largeAssets;
