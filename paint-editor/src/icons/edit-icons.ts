import swap from "lucide-static/icons/arrow-left-right.svg?raw";
import paste from "lucide-static/icons/clipboard-paste.svg?raw";
import copy from "lucide-static/icons/copy.svg?raw";
import group from "lucide-static/icons/group.svg?raw";
import redo from "lucide-static/icons/redo-2.svg?raw";
import remove from "lucide-static/icons/trash-2.svg?raw";
import undo from "lucide-static/icons/undo-2.svg?raw";
import ungroup from "lucide-static/icons/ungroup.svg?raw";
import { accentIcon } from "#widgets/icons/index.ts";
import back from "./back.svg?raw";
import backward from "./backward.svg?raw";
import caret from "./caret.svg?raw";
import curved from "./curved.svg?raw";
import flipHorizontal from "./flip-horizontal.svg?raw";
import flipVertical from "./flip-vertical.svg?raw";
import forward from "./forward.svg?raw";
import front from "./front.svg?raw";
import pointed from "./pointed.svg?raw";

/** What the commands show, in the accent. */
export const editIcons = {
  back: accentIcon(back),
  backward: accentIcon(backward),
  caret: accentIcon(caret),
  copy: accentIcon(copy),
  curved: accentIcon(curved),
  flipHorizontal: accentIcon(flipHorizontal),
  flipVertical: accentIcon(flipVertical),
  forward: accentIcon(forward),
  front: accentIcon(front),
  group: accentIcon(group),
  paste: accentIcon(paste),
  pointed: accentIcon(pointed),
  redo: accentIcon(redo),
  remove: accentIcon(remove),
  swap: accentIcon(swap),
  undo: accentIcon(undo),
  ungroup: accentIcon(ungroup),
};
