/** Joins class names with blanks; absent ones add nothing. The first one names the element. */
export function classNames(...names: (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(" ");
}
