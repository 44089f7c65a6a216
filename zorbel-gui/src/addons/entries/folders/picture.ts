import folderSvg from "lucide-static/icons/folder-open.svg?raw";
import speakerSvg from "lucide-static/icons/volume-2.svg?raw";
import { greyIcon } from "#widgets/icons/index.ts";
import { getCostumeUrl, type PictureAsset } from "../../../lib/costume-url.ts";
import type { AssetEntry } from "../../../lib/editor-hooks/assets.ts";

const speaker = greyIcon(speakerSvg);
const openFolderUrl = greyIcon(folderSvg);
const openFolderIcon: PictureAsset = { assetId: "&__za_folders_folder", encodeDataURI: () => openFolderUrl };

const SIDE = 40;
const CORNERS = [
  [0, 0],
  [SIDE, 0],
  [0, SIDE],
  [SIDE, SIDE],
] as const;

const idOf = ({ asset, url }: AssetEntry): string => asset?.assetId ?? url ?? "";

/** The first four pictures in one; drawn when a tile that is in view asks for it. */
function folderPreviewImage(items: readonly AssetEntry[], assetId: string): PictureAsset {
  return {
    assetId,
    encodeDataURI() {
      const images = items.map(({ asset, url }, i) => {
        const address = url ? speaker : asset ? getCostumeUrl(asset) : null;
        if (!address) return "";
        const [x, y] = CORNERS[i]!;
        const text = address.replaceAll("&", "&amp;").replaceAll('"', "&quot;").replaceAll("<", "&lt;");
        return `<image x="${x}" y="${y}" width="${SIDE}" height="${SIDE}" href="${text}"/>`;
      });
      const size = 2 * SIDE;
      // One or two pictures stand in the middle.
      const [left, top] = [items.length < 2 ? -SIDE / 2 : 0, items.length < 3 ? -SIDE / 2 : 0];
      const view = `width="${size}" height="${size}" viewBox="${left} ${top} ${size} ${size}"`;
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${view}>${images.join("")}</svg>`;
      // Pictures can be large, so only what would end the address is written in another way.
      return `data:image/svg+xml;,${svg.replace(/[%#]/g, encodeURIComponent)}`;
    },
  };
}

/** What a folder's tile shows. It stays the same object while it looks the same. */
export function folderPicture(items: readonly AssetEntry[], isOpen: boolean, last?: PictureAsset): PictureAsset {
  if (isOpen) return openFolderIcon;
  const first = items.slice(0, CORNERS.length);
  const id = ["za_folder", ...first.map(idOf), ""].join("&&");
  return last?.assetId === id ? last : folderPreviewImage(first, id);
}
