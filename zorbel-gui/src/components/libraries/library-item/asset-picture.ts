import { guiStorage } from "../../../lib/storage/gui-storage.ts";

/** The address of a card's picture. */
export const assetPicture = (md5ext?: string, rawURL?: string): string | undefined =>
  md5ext ? guiStorage.assetAddress(md5ext) : rawURL;
