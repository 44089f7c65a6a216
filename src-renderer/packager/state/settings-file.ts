/*
 * Copies settings, turns them into plain JSON values and back, and fits foreign settings to the
 * defaults. A file becomes a marked record with its type, name and base64 data, and
 * deserializeSettings makes a File of each such record. mergeSettings comes after that, since it
 * has to see files as files and not as records.
 */
import { readAsArrayBuffer } from "#packager/engine/read-file.ts";
import { fromBase64, toBase64 } from "#runtime/util/base64.ts";

type Values = Record<string, unknown>;
const MARK = "__isBlob";

/**
 * Lists, files and null count as single values, so that the functions below do not walk through
 * them key by key.
 */
const isObject = (value: unknown): value is Values =>
  typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof Blob);

/** Files stay the same; all else is a copy. */
export function deepCopyKeepingBlobs<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(deepCopyKeepingBlobs) as Value;
  if (!isObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, each]) => [key, deepCopyKeepingBlobs(each)])) as Value;
}

/** The settings as JSON can hold them, with the files in them. */
export async function serializeSettings(settings: Values): Promise<Values> {
  const result: Values = {};
  for (const [key, value] of Object.entries(settings)) {
    // A setting of this name could be mistaken for a file when it is read back.
    if (key === MARK) throw new Error(`Can't serialize special key: ${MARK}`);
    if (value instanceof Blob) {
      const data = toBase64(await readAsArrayBuffer(value));
      result[key] = { [MARK]: true, type: value.type, name: (value as File).name ?? "", data };
    } else result[key] = isObject(value) ? await serializeSettings(value) : value;
  }
  return result;
}

export function deserializeSettings(settings: unknown): unknown {
  if (!isObject(settings)) return settings;
  if (settings[MARK] === true) {
    const { data, name, type } = settings;
    return new File([fromBase64(String(data)) as Uint8Array<ArrayBuffer>], String(name), { type: String(type) });
  }
  return Object.fromEntries(Object.entries(settings).map(([key, value]) => [key, deserializeSettings(value)]));
}

const kindOf = (value: unknown): string =>
  value === null ? "null" : Array.isArray(value) ? "list" : value instanceof Blob ? "file" : typeof value;

/** The value as far as it is of the same make as the defaults, which fill in the rest. */
export function mergeSettings<Defaults>(value: unknown, defaults: Defaults): Defaults {
  // Null as a default marks a place for a file. Any other kind of value there fails the comparison
  // below, and null stays.
  if (defaults === null && value instanceof Blob) return value as Defaults;
  if (value === undefined || kindOf(value) !== kindOf(defaults)) return defaults;
  // A list is taken whole, without a look at its entries.
  if (!isObject(defaults)) return value as Defaults;
  const given = value as Values;
  // The keys come from the defaults: { a: 1, b: 2 } merged into { a: 0, c: 3 } gives { a: 1, c: 3
  // }.
  return Object.fromEntries(
    Object.entries(defaults).map(([key, each]) => [
      key,
      mergeSettings(Object.hasOwn(given, key) ? given[key] : undefined, each),
    ]),
  ) as Defaults;
}
