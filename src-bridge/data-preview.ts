/*
 * The page gets one operation, `getAddress`, and no window fitting.
 */
import { expose } from "./common.ts";

expose("data-preview", { getAddress: true });
