import pipette from "lucide-static/icons/pipette.svg?raw";
import { accentIcon, colouredIcon, greyIcon, type ImageSource } from "#widgets/icons/index.ts";
import type { GradientType } from "../store/enums.ts";
import checkers from "./checkerboard.svg?raw";
import horizontal from "./gradient-horizontal.svg?raw";
import radial from "./gradient-radial.svg?raw";
import solid from "./gradient-solid.svg?raw";
import vertical from "./gradient-vertical.svg?raw";
import mixed from "./mixed-colors.svg?raw";
import noColor from "./no-color.svg?raw";

export const gradientIcons: Readonly<Record<GradientType, ImageSource>> = {
  SOLID: accentIcon(solid),
  HORIZONTAL: accentIcon(horizontal),
  VERTICAL: accentIcon(vertical),
  RADIAL: accentIcon(radial),
};
/** With some air around it, as it fills its button. */
export const eyeDropperIcon = greyIcon(pipette.replace("0 0 24 24", "-4 -4 32 32"));

// These have colours of their own.
export const mixedIcon = colouredIcon(mixed, "none");
export const noColorIcon = colouredIcon(noColor, "none");
/** Shines through what is transparent. */
export const checkerboard = colouredIcon(checkers, "none");
