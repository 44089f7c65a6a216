/** The script of packaged pages, where this is the global `Scaffolding`. */
import "./older-engines.ts";
import { openArchive } from "../serialise/archive.ts";
import { LocalStorageProvider, WebSocketProvider } from "./cloud.ts";

export { boot } from "./boot.ts";
export { Scaffolding } from "./scaffolding.ts";
export const Cloud = { LocalStorageProvider, WebSocketProvider };
export const Zip = { open: openArchive };
