/*
 * The page asks for its step, and reports the end through `finished`.
 */
import { exposeSmallPage } from "./common.ts";

exposeSmallPage("migrate", { getStep: true, finished: true });
