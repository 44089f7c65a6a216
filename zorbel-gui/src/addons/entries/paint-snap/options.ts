import type { AddonSettings } from "../../api.ts";

/** What things snap to, in the order in which the settings list it. */
export const snapToNames = [
  "pageCenter",
  "pageAxes",
  "pageEdges",
  "pageCorners",
  "objectCenters",
  "objectMidlines",
  "objectEdges",
  "objectCorners",
] as const;
/** Which points of a moved selection snap. */
export const snapFromNames = ["boxCenter", "boxCorners", "boxEdgeMids"] as const;

export type SnapTo = Record<(typeof snapToNames)[number], boolean>;
export type SnapFrom = Record<(typeof snapFromNames)[number], boolean>;

/** Holds until the page is loaded anew, and is read at every step of a drag. */
export interface SnapOptions {
  enabled: boolean;
  snapTo: SnapTo;
  snapFrom: SnapFrom;
  /** In pixels of the screen. */
  threshold: number;
  guideColor: string;
}

export function readOptions(settings: AddonSettings): SnapOptions {
  const read = (names: readonly string[]) => Object.fromEntries(names.map((name) => [name, !!settings.get(name)]));
  return {
    enabled: !!settings.get("enable-default"),
    snapTo: read(snapToNames) as SnapTo,
    snapFrom: read(snapFromNames) as SnapFrom,
    threshold: settings.get("threshold"),
    guideColor: settings.get("guide-color"),
  };
}
