import { crc32 } from "../serialise/crc32.ts";
import { joinPieces, type PackedFile, placeFiles } from "../serialise/pack.ts";
import { fromBase64 } from "../util/base64.ts";
import { archiveBase64 } from "./default-project/archive.ts";

/** The project of a new window: a project archive whose first entry is `project.json`. */
export const defaultProjectArchive: Uint8Array = fromBase64(archiveBase64);

/** The same with another text in `project.json`. Its files are only stored, one behind the other. */
export function changeDefaultProject(change: (project: string) => string): Uint8Array {
  const archive = defaultProjectArchive;
  const view = new DataView(archive.buffer, archive.byteOffset);
  const files: [string, PackedFile][] = [];
  for (let at = 0; view.getUint32(at, true) === 0x04034b50; ) {
    const start = at + 30 + view.getUint16(at + 26, true);
    const end = start + view.getUint32(at + 18, true);
    const name = new TextDecoder().decode(archive.subarray(at + 30, start));
    let data = archive.subarray(start, end);
    if (name === "project.json") data = new TextEncoder().encode(change(new TextDecoder().decode(data)));
    files.push([name, { isPacked: false, crc: crc32(data), size: data.length, pieces: [data] }]);
    at = end;
  }
  return joinPieces(placeFiles(files));
}

/** The empty backdrop's id; with ".svg" behind it also the mark of a sprite that was painted empty. */
export const EMPTY_BACKDROP_ID = "cd21514d0531fdffb22204e0ec5ed84a";

export const defaultBackdropSvg = `<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2" viewBox="-1 -1 2 2"></svg>`;

export const defaultCostumeSvg = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100" viewBox="0 0 100 100"><circle cx="50" cy="50" r="42" fill="#56b8ac"/><circle cx="36" cy="44" r="6" fill="#2b2f4a"/><circle cx="64" cy="44" r="6" fill="#2b2f4a"/><path d="M34 62q16 14 32 0" fill="none" stroke="#2b2f4a" stroke-width="5" stroke-linecap="round"/></svg>`;
