import { exposeSmallPage } from "./common.ts";

exposeSmallPage("dialog", ["getBox", "answer", "listFolder", "createFolder"]);
