import { isDataAddress } from "../../util/data-address.ts";
import type { ExtensionInfo } from "../api.ts";

// Far above what extensions have. Beyond, the palette would hold up the whole editor.
const LONGEST_TEXT = 10_000;
/** Letters of all pictures together. */
const LONGEST_PICTURES = 2 ** 22;
/** Texts, numbers, blocks, menus and whatever else the description consists of. */
const MOST_PARTS = 50_000;

/** Throws when a sandboxed extension describes more than an editor can show. */
export function checkSize(description: ExtensionInfo): ExtensionInfo {
  let parts = 0;
  let pictures = 0;
  const visit = (value: unknown): void => {
    if (++parts > MOST_PARTS) throw new Error("The extension has too many blocks or menu entries.");
    if (typeof value === "string" && value.length > LONGEST_TEXT) {
      if (!isDataAddress(value)) throw new Error("The extension has a text that is too long.");
      pictures += value.length;
      if (pictures > LONGEST_PICTURES) throw new Error("The extension's pictures are too large.");
    } else if (typeof value === "object" && value !== null) Object.values(value).forEach(visit);
  };
  visit(description);
  return description;
}
