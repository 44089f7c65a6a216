import { exposeSmallPage } from "./common.ts";

exposeSmallPage("desktop-settings", ["getSettings", "setSetting", "openDataFolder", "restart"]);
