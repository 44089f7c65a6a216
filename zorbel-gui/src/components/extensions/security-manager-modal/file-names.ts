const LONGEST_STEM = 80;
const LONGEST_EXTENSION = 30;
/** No system has files with longer names. */
const LONGEST_NAME = 255;

/** These turn the letters after them around, so that a program's name ends in that of a picture. */
const turningMarks = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** A file name in two parts that fit on the screen. A name without a dot has no extension and stays whole. */
export function shortenFileName(given: string): { stem: string; extension: string | null } {
  const name = given.replace(turningMarks, "");
  const dot = name.lastIndexOf(".");
  if (dot < 0) return { stem: name.slice(0, LONGEST_NAME), extension: null };
  const [stem, extension] = [name.slice(0, dot), name.slice(dot + 1)];
  return {
    stem: stem.length > LONGEST_STEM ? `${stem.slice(0, LONGEST_STEM)}[...]` : stem,
    extension: extension.length > LONGEST_EXTENSION ? `[...]${extension.slice(-LONGEST_EXTENSION)}` : extension,
  };
}

/** Endings of files that some system runs when they are opened. */
export const executableFileExtensions: ReadonlySet<string> = new Set(
  (
    "exe msi msix msixbundle com scf scr sct dll appx appxbundle reg iso drv sys app dmg pkg so a run appimage deb rpm snap " +
    "flatpakref jar crx xpi url webloc inetloc lnk shortcut bat cmd ps1 psm1 asp vbs vbe ws wsf wsc ahk docm dotm xlm xlsm " +
    "xltm xla xlam pptm potm ppsm sldm sh js py"
  ).split(" "),
);

export function isExecutable(name: string): boolean {
  // Some systems drop dots and blanks at the end of a name when they save the file.
  const kept = name.replace(/[.\s]+$/, "");
  return kept.includes(".") && executableFileExtensions.has(kept.split(".").at(-1)!.toLowerCase());
}
