import { whiteIcon } from "#widgets/icons/index.ts";
import greenFlag from "./green-flag.svg?raw";
import stop from "./stop.svg?raw";
import turbo from "./turbo.svg?raw";

// Drawn in colours of their own, the same in every theme.
export const greenFlagIcon = whiteIcon(greenFlag);
export const stopIcon = whiteIcon(stop);
export const turboIcon = whiteIcon(turbo);
