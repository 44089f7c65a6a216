/*
 * Gives the page `getInfo`, its texts and a window that follows its height.
 */
import { exposeSmallPage } from "./common.ts";

exposeSmallPage("about", { getInfo: true });
