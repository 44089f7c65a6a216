/*
 * Builds the question-mark help icon once, when the module loads.
 */
import helpSvg from "lucide-static/icons/circle-question-mark.svg?raw";
import { greyIcon } from "../icons/index.ts";

export const helpIconDark = greyIcon(helpSvg);
