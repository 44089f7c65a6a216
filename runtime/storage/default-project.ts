import { fromBase64 } from "../util/base64.ts";
import { archiveBase64 } from "./default-project/archive.ts";

/** The project of a new window: a project archive whose first entry is `project.json`. */
export const defaultProjectArchive: Uint8Array = fromBase64(archiveBase64);

/** The empty backdrop's id; with ".svg" behind it also the mark of a sprite that was painted empty. */
export const EMPTY_BACKDROP_ID = "cd21514d0531fdffb22204e0ec5ed84a";
