/*
 * Gives the icons of the connection dialog their colours: white for those on buttons and badges,
 * the accent colour for the two large ones. They are imported as SVG source, not as addresses, so
 * that the text can still be changed here.
 */
import arrowLeft from "lucide-static/icons/arrow-left.svg?raw";
import bluetooth from "lucide-static/icons/bluetooth.svg?raw";
import help from "lucide-static/icons/life-buoy.svg?raw";
import radar from "lucide-static/icons/radar.svg?raw";
import refresh from "lucide-static/icons/refresh-cw.svg?raw";
import nothing from "lucide-static/icons/search-x.svg?raw";
import cross from "lucide-static/icons/x.svg?raw";
import { accentIcon, whiteIcon } from "#widgets/icons/index.ts";

export const backIcon = whiteIcon(arrowLeft);
export const bluetoothIcon = whiteIcon(bluetooth);
export const cancelIcon = whiteIcon(cross);
export const helpIcon = whiteIcon(help);
export const refreshIcon = whiteIcon(refresh);
/** In thin lines, since they are shown large. */
export const nothingFoundIcon = accentIcon(nothing.replace('stroke-width="2"', 'stroke-width="1.5"'));
/**
 * `replace` with a string changes the first match alone, and returns the source untouched if the
 * attribute is not written exactly so.
 */
export const radarIcon = accentIcon(radar.replace('stroke-width="2"', 'stroke-width="1"'));
