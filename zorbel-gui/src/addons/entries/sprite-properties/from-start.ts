/*
 * Sets the panel's style and, by the same rule as the userscript, the body class for its first
 * state; if styleFromStart returns something falsy, no class is added.
 */
import { styleFromStart } from "../../runtime/style-from-start.ts";
import { addonSettingsStore } from "../../settings-store.ts";
import { HIDDEN, isShownAtFirst, SHOWN } from "./at-first.ts";
import style from "./userstyle.css?inline";

const ID = "sprite-properties";

export function foldPropertiesFromStart(): void {
  if (!styleFromStart(ID, { "userstyle.css": style })) return;
  const isShown = isShownAtFirst((setting) => addonSettingsStore.getAddonSetting(ID, setting));
  document.body.classList.add(isShown ? SHOWN : HIDDEN);
}
