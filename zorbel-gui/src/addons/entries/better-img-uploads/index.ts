/*
 * Puts an upload entry at the head of the menus for adding things, except the one for sounds. The
 * files picked there go through hdFiles, which turns bitmaps into drawings as they are asked for,
 * and from there to assetHooks.upload.
 */
import imageUpSvg from "lucide-static/icons/image-up.svg?raw";
import { whiteIcon } from "#widgets/icons/index.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { menuHooks } from "../../../lib/editor-hooks/menus.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { hdFiles } from "./hd-image.ts";

function userscript({ addon: { settings, tab }, msg }: AddonPublicAPI) {
  const icon = whiteIcon(imageUpSvg);
  tab.whileEnabled(() =>
    menuHooks.addMenuEntries.add("better-img-uploads", (entries, { kind }) => {
      if (kind === "sound") return entries;
      // The fitting is read at each pick, not when the menu is built, so a changed setting holds
      // from the next upload on.
      const onFiles = (files: Iterable<File>) => void assetHooks.upload(kind, hdFiles(files, settings.get("fitting")));
      const accept = ".svg, .png, .bmp, .jpg, .jpeg, .sprite2, .sprite3";
      return [{ id: "hd-upload", title: msg("upload"), icon, file: { accept, multiple: true, onFiles } }, ...entries];
    }),
  );
}

export const resources: AddonResources = { "userscript.js": userscript };
