/** Sheets that the paint editor has copied from the editor begin with this. Their classes are not the ones meant. */
const COPY_MARK = "/* DO NOT EDIT\n@todo This file is copied from GUI and should be pulled out into a shared library.";

/** Names by what stands before "_" and the five generated characters. */
const names = new Map<string, string>();
const sheets = document.head.getElementsByTagName("style");
const readSheets = new WeakSet<Element>();

/** Reads the sheets that have come since the last call. Others may have gone, such as that of a previewed font. */
function readNewSheets(): void {
  for (const sheet of sheets) {
    if (readSheets.has(sheet)) continue;
    readSheets.add(sheet);
    const css = sheet.textContent ?? "";
    if (css.startsWith(COPY_MARK)) continue;
    for (const [, name, stem] of css.matchAll(/\.((\w[\w-]*_[\w-]+)_[A-Za-z0-9]{5})(?![\w-])/g)) {
      if (!names.has(stem)) names.set(stem, name);
    }
  }
}

/** The generated class name for "stem_name", unless no sheet of the page has it. */
function classNameOf(stem: string): string | undefined {
  if (!names.has(stem)) readNewSheets();
  return names.get(stem);
}

/** Generated class names joined by blanks, and `others` as they are. What has no class adds nothing. */
export function zorbelClass(...args: (string | { others?: string | readonly string[] })[]): string {
  const last = args.at(-1);
  const others = typeof last === "object" ? (last.others ?? []) : [];
  const found = args.flatMap((stem) => (typeof stem === "string" ? (classNameOf(stem) ?? []) : []));
  return found.concat(others).join(" ");
}
