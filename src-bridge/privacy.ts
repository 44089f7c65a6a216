/*
 * Names no operations; the page still gets its texts and a fitted window.
 */
import { exposeSmallPage } from "./common.ts";

exposeSmallPage("privacy", {});
