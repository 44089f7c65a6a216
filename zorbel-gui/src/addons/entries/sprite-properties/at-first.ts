import type { SettingValue } from "../../manifest.ts";

/** Classes of the body. */
export const SHOWN = "za-show-sprite-properties";
export const HIDDEN = "za-hide-sprite-properties";

/** Whether the panel is open before anybody has opened or closed it. */
export const isShownAtFirst = (get: (setting: string) => SettingValue): boolean =>
  !get("autoCollapse") && !get("hideByDefault");
