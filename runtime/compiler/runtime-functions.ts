import { support } from "./support.ts";

const supportsCode = (code: string): boolean => {
  try {
    new Function(code);
    return true;
  } catch {
    return false;
  }
};

/** Whether the language has the operator that stands in for what is missing; packed projects run in older ones too. */
export const supportsNullishCoalescing = supportsCode("return null ?? 1");

/**
 * Small functions that compiled scripts use all the time. They are texts, so that each script gets its own: the
 * engine of the language learns what kinds of values they meet, and the scripts must not spoil that for one another.
 */
const smallFunctions = {
  orEmpty: `(value) => (value === undefined || value === null ? "" : value)`,
  number: `(value) => (typeof value === "number" ? value || 0 : toNumber(value))`,
  text: `(value) => (typeof value === "string" ? value : toText(orEmpty(value)))`,
  boolean: `(value) => (typeof value === "boolean" ? value : toBoolean(value))`,
  compareEqual: `(a, b) =>
    typeof a === "number" && typeof b === "number"
      ? a === b || (a !== a && b !== b)
      : (typeof a === "string" && a === b) || compare(a, b) === 0`,
  compareLess: `(a, b) =>
    typeof a === "number" && typeof b === "number" && a === a && b === b ? a < b : compare(a, b) < 0`,
  compareGreater: `(a, b) =>
    typeof a === "number" && typeof b === "number" && a === a && b === b ? a > b : compare(a, b) > 0`,
  readsAsNumber: `(value) => (typeof value === "number" ? value === value : isNumberText(value))`,
  modulo: `(a, b) => {
    const rest = a % b;
    return (rest >= 0 && b > 0) || !(rest / b < 0) ? rest : rest + b;
  }`,
  letterOf: `(index, value) => value.charAt(Math.floor(index) - 1)`,
  items: `(variable) => (Array.isArray(variable.value) ? variable.value : listItems(variable))`,
  // Where the position is no whole number within the list, there is nothing under it.
  itemOf: supportsNullishCoalescing
    ? `(list, index) => list[index - 1] ?? itemAt(list, index)`
    : `(list, index) => {
    const item = list[index - 1];
    return item === undefined || item === null ? itemAt(list, index) : item;
  }`,
  replaceItem: `(list, index, item) => {
    if (list[index - 1] !== undefined) list[index - 1] = item;
    else replaceAnyItem(list, index, item);
  }`,
};

/** Definitions by name. A script is given those whose names occur in its text. */
export const runtimeFunctions: Readonly<Record<string, string>> = Object.fromEntries([
  ...Object.keys(support).map((name) => [name, `const { ${name} } = support;`]),
  ...Object.entries(smallFunctions).map(([name, code]) => [name, `const ${name} = ${code};`]),
]);
