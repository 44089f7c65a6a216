/*
 * Reads, changes and writes the property lists of macOS applications. `updatePlist` turns a file
 * into plain values, lays the new properties over them and writes the whole list anew, so the
 * layout of the original text is not kept. Reading and writing are recursive and mirror each other
 * for strings, booleans, arrays and dictionaries.
 */
import { createLogger } from "#runtime/util/logger.ts";
import { escapeXml, parseXml, type XmlElement } from "#runtime/util/xml.ts";
import { type PackageFiles, readText } from "./files.ts";

const log = createLogger("packager");

export type Plist = string | boolean | null | Plist[] | { [key: string]: Plist };

function readValue({ children, name, text }: XmlElement): Plist {
  if (name === "true" || name === "false") return name === "true";
  if (name === "string") return text;
  if (name === "array") return children.map(readValue);
  if (name === "dict") {
    // Keys and values are siblings in a dictionary, so each key takes the element right after it:
    // `<key>A</key><true/>` gives `["A", true]`. Elements that are not keys add nothing
    // themselves, and a key at the very end is dropped.
    const entries = children.flatMap((child, i) => {
      const value = children[i + 1];
      return child.name === "key" && value ? [[child.text, readValue(value)]] : [];
    });
    return Object.fromEntries(entries);
  }
  log.warn("unknown plist xml", name);
  return null;
}

/** Reads the lists of properties that applications for macOS describe themselves with. */
export function parsePlist(source: string): Plist {
  // The value is the first child of the outer element; an empty list gives null.
  const [value] = parseXml(source).children;
  return value ? readValue(value) : null;
}

function writeValue(value: Plist): string {
  if (typeof value === "boolean") return value ? "<true/>" : "<false/>";
  // Arrays are objects too, so this check has to come before the next one.
  if (Array.isArray(value)) return `<array>${value.map(writeValue).join("")}</array>`;
  if (typeof value === "object" && value !== null) {
    const entries = Object.entries(value).map(([key, each]) => `<key>${escapeXml(key)}</key>${writeValue(each)}`);
    return `<dict>${entries.join("")}</dict>`;
  }
  if (typeof value !== "string") log.warn("unknown plist value", value);
  return `<string>${escapeXml(String(value))}</string>`;
}

export const serializePlist = (value: Plist): string => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">${writeValue(value)}</plist>`;

/** Changes some properties of a list in the package. */
export async function updatePlist(files: PackageFiles, path: string, properties: Record<string, Plist>): Promise<void> {
  const plist = parsePlist(await readText(files, path));
  // The new properties come last and therefore win, while a key that existed keeps its position.
  files.set(path, serializePlist({ ...(plist as Record<string, Plist>), ...properties }));
}
