import { exposeSmallPage } from "./common.ts";

exposeSmallPage("migrate", ["getStep", "finished"]);
