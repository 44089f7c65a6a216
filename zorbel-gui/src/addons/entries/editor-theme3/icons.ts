/*
 * Builds the icon table of the custom block set by tinting SVG sources, which `?raw` imports as
 * text. Each of the five named extensions gets one picture tinted twice, for its blocks and for
 * the menu.
 */
import translate from "lucide-static/icons/languages.svg?raw";
import text2speech from "lucide-static/icons/message-square-more.svg?raw";
import music from "lucide-static/icons/music.svg?raw";
import pen from "lucide-static/icons/pencil.svg?raw";
import addons from "lucide-static/icons/puzzle.svg?raw";
import videoSensing from "lucide-static/icons/video.svg?raw";
import { colouredIcon } from "#widgets/icons/index.ts";
import type { BlockSet } from "../../../lib/themes/block-sets.ts";
import type { Colour } from "../../api.ts";

interface IconColours {
  /** On the blocks. */
  text: Colour;
  /** Of the categories in the column. */
  extensions: Colour;
  addons: Colour;
}

/** For the extensions that have no colours of their own. */
export function extensionIcons(colours: IconColours): BlockSet["extensions"] {
  // The shorthand names become the keys of the table, so renaming an import changes the extension
  // that its icon belongs to.
  const icons = Object.entries({ music, pen, text2speech, translate, videoSensing }).map(([id, icon]) => [
    id,
    { blockIconURI: colouredIcon(icon, colours.text), menuIconURI: colouredIcon(icon, colours.extensions) },
  ]);
  // This entry gets a menu icon but no block icon.
  return { ...Object.fromEntries(icons), "a-b": { menuIconURI: colouredIcon(addons, colours.addons) } };
}
