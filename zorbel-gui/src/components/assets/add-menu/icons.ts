import paintSvg from "lucide-static/icons/paintbrush.svg?raw";
import librarySvg from "lucide-static/icons/search.svg?raw";
import surpriseSvg from "lucide-static/icons/sparkles.svg?raw";
import uploadSvg from "lucide-static/icons/upload.svg?raw";
import { whiteIcon } from "#widgets/icons/index.ts";

/** Those of the entries that all add menus have. */
export const addIcons = {
  upload: whiteIcon(uploadSvg),
  surprise: whiteIcon(surpriseSvg),
  paint: whiteIcon(paintSvg),
  library: whiteIcon(librarySvg),
};
