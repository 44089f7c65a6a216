/*
 * Lets the page call `exportSettings`; texts and window fitting are not set up here.
 */
import { expose } from "./common.ts";

expose("addons", { exportSettings: true });
