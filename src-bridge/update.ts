/*
 * Sets up the small page "update" with four named operations.
 */
import { exposeSmallPage } from "./common.ts";

exposeSmallPage("update", { getInfo: true, download: true, ignore: true, later: true });
