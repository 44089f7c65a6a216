import { exposeSmallPage } from "./common.ts";

exposeSmallPage("update", ["getInfo", "download", "ignore", "later"]);
