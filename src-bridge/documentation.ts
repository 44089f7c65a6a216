/*
 * Without operations of its own, the page still gets `kind`, `onEvent` and the common page rules.
 */
import { expose } from "./common.ts";

expose("documentation", {});
