/*
 * Turns raw SVG text into image addresses once, when the module loads. Their colours are fixed
 * here, so unlike the result of `accentIcon` they do not follow the accent.
 */
import arrowLeft from "lucide-static/icons/arrow-left.svg?raw";
import help from "lucide-static/icons/circle-question-mark.svg?raw";
import trash from "lucide-static/icons/trash-2.svg?raw";
import cross from "lucide-static/icons/x.svg?raw";
import close from "./close.svg?raw";
import { colouredIcon, whiteIcon } from "./icon.ts";

export { accentIcon, colouredIcon, filled, greyIcon, type ImageSource, mirrored, whiteIcon } from "./icon.ts";

export const backIcon = whiteIcon(arrowLeft);
/** A plus: the style of close buttons turns it by 45 degrees. */
export const closeIcon = whiteIcon(close);
/**
 * Drawn from a cross, not from the plus above, so it needs no turning.
 */
export const closeIconOrange = colouredIcon(cross, "#ff8c1a");
export const deleteIcon = whiteIcon(trash);
export const helpIcon = whiteIcon(help);
