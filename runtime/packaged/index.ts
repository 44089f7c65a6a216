/** The script of packaged pages, where this is the global `Scaffolding`. */
export { openArchive } from "../serialise/archive.ts";
export { boot } from "./boot.ts";
export { LocalStorageProvider, WebSocketProvider } from "./cloud.ts";
export { Scaffolding } from "./scaffolding.ts";
