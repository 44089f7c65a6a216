/*
 * Offers the settings operations to a small page whose window follows its height.
 */
import { exposeSmallPage } from "./common.ts";

exposeSmallPage("desktop-settings", { getSettings: true, setSetting: true, openDataFolder: true, restart: true });
