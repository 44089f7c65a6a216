/*
 * The page reads the request, and sends the decision back through `answer`.
 */
import { exposeSmallPage } from "./common.ts";

exposeSmallPage("security-prompt", { getRequest: true, answer: true });
