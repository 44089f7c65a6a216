/** The name itself when it is free, else with its end number raised until it is. */
export function uniqueName(name: string, taken: Iterable<string>): string {
  const used = new Set(taken);
  if (!used.has(name)) return name;
  const stem = name.replace(/\d+$/, "");
  let number = Number(name.slice(stem.length)) || 1;
  // Beyond this, adding 1 no longer changes the number.
  if (number >= Number.MAX_SAFE_INTEGER) return uniqueName(`${name}_2`, used);
  do number++;
  while (used.has(stem + number));
  return stem + number;
}
