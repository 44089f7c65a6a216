/*
 * Gives the page `getInfo`, its texts and a fitted window.
 */
import { exposeSmallPage } from "./common.ts";

exposeSmallPage("file-access", { getInfo: true });
