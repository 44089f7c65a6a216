import type { FontManager } from "#runtime/fonts/font-manager.ts";
import type { StorageLike } from "#runtime/model/host.ts";
import { AssetType, detectFormat } from "#runtime/storage/index.ts";
import { fontFamilies } from "#runtime/svg/index.ts";
import type { ImportedFile } from "./import-files.ts";

/** Whether the browser can show letters in it. */
export const isFont = (data: Uint8Array<ArrayBuffer>): Promise<boolean> =>
  new FontFace("font to add", data.slice()).load().then(
    () => true,
    () => false,
  );

/** Gives the project a font from a file, by a name that is free. */
export async function uploadFont(
  { data, name }: ImportedFile,
  fonts: FontManager,
  storage: StorageLike,
): Promise<void> {
  if (!(await isFont(data))) throw new Error("This file holds no font.");
  const asset = storage.createAsset(AssetType.Font, detectFormat(data) ?? "ttf", data, null, true);
  fonts.addCustomFont(fonts.getUnusedCustomFont(name), fontFamilies.SANS_SERIF, asset);
}
