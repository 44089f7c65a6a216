import { type More, otherMembers } from "./stored.ts";

const kept = new WeakMap<object, More>();

/** Remembers the members of a stored record that we do not know, so that saving writes them back. */
export function keepMembers(owner: object, record: object, known: ReadonlySet<string>): void {
  const more = otherMembers(record, known);
  if (Object.keys(more).length > 0) kept.set(owner, more);
  else kept.delete(owner);
}

export const keptMembers = (owner: object): More => kept.get(owner) ?? {};
