import { uniqueName } from "#runtime/util/unique-name.ts";
import { clamp } from "#widgets/geometry.ts";
import type { ItemPlace } from "../messages.ts";

/** A sprite, costume or sound in its list, as the others know it. */
export interface Entry<Thing> {
  thing: Thing;
  name: string;
  /** Name of the file; of a sprite its id. */
  md5: string;
  /** How the file is placed. */
  look?: string;
  /** Names and files that it had, or that its author gave it: edits on their way may still call it so. */
  former?: readonly string[];
}

export type ListEdit<Thing> =
  | { act: "add"; entry: Entry<Thing> }
  /** Puts a copy behind the original. */
  | { act: "duplicate"; at: ItemPlace; thing: Thing; newName?: string }
  | { act: "delete"; at: ItemPlace }
  | { act: "rename"; at: ItemPlace; newName: string }
  | { act: "reorder"; at: ItemPlace; newIndex: number }
  | { act: "draw"; at: ItemPlace; md5: string; look?: string };

export interface ListRules {
  /** The last one stays. */
  keepsOne?: boolean;
  reservedNames?: readonly string[];
}

/** Where the one is that an edit means; -1 when it is gone. */
export function findPlace(entries: readonly Entry<unknown>[], { index, name, md5 }: ItemPlace): number {
  // Scripts of the page tell only the place. What they call it there is no more than a note.
  if (!md5) return entries[index] ? index : -1;
  // Somebody may have renamed it or drawn it anew just now. Copies have the same file, so that alone says nothing.
  const scores = entries.map((entry, i) => {
    const isFile = md5 === entry.md5;
    const isName = name === entry.name;
    const wasFile = isFile || entry.former?.includes(md5);
    const wasName = isName || name === undefined || entry.former?.includes(name);
    return isName || (wasFile && wasName) ? 1 + (isFile ? 4 : 0) + (isName ? 2 : 0) + (i === index ? 1 : 0) : 0;
  });
  const best = Math.max(0, ...scores);
  return best === 0 ? -1 : scores.indexOf(best);
}

/** The list after an edit, by the rules of the runtime. An edit of something that is gone changes nothing. */
export function applyEdit<Thing>(
  list: readonly Entry<Thing>[],
  edit: ListEdit<Thing>,
  { keepsOne, reservedNames = [] }: ListRules = {},
): Entry<Thing>[] {
  const freeName = (name: string, except?: Entry<Thing>) =>
    uniqueName(name, [...reservedNames, ...list.flatMap((entry) => (entry === except ? [] : [entry.name]))]);
  if (edit.act === "add") {
    const { name } = edit.entry;
    return [...list, { ...edit.entry, name: freeName(name), former: [name] }];
  }
  const index = findPlace(list, edit.at);
  const entry = list[index];
  if (!entry) return list.slice();
  const { former = [] } = entry;
  switch (edit.act) {
    case "duplicate": {
      const name = freeName(entry.name);
      return list.toSpliced(index + 1, 0, { ...entry, thing: edit.thing, name, former: [edit.newName ?? name] });
    }
    case "delete":
      return keepsOne && list.length === 1 ? list.slice() : list.toSpliced(index, 1);
    case "rename":
      return list.with(index, {
        ...entry,
        name: freeName(edit.newName, entry),
        former: [...former, entry.name, edit.newName],
      });
    case "reorder":
      return list.toSpliced(index, 1).toSpliced(clamp(edit.newIndex, 0, list.length - 1), 0, entry);
    case "draw":
      return list.with(index, { ...entry, md5: edit.md5, look: edit.look, former: [...former, entry.md5] });
  }
}

/**
 * One list of the project that all members edit. The host's order of the edits decides: when one comes in that stands
 * there before some of this user's, those are made again on top of it.
 */
export class SharedList<Thing> {
  /** As the others will have it once everything has arrived. */
  known: Entry<Thing>[];
  /** As the host had it before the edits in `#own`. */
  #base: Entry<Thing>[] = [];
  #own: { number: number; edit: ListEdit<Thing> }[] = [];

  constructor(
    entries: Entry<Thing>[],
    private readonly rules?: ListRules,
  ) {
    this.known = entries;
  }

  /** This user has made an edit, and it has been told under this number. */
  addOwn(edit: ListEdit<Thing>, number: number, confirmed: number): void {
    if (this.#own.length === 0) this.#base = this.known;
    this.#own.push({ number, edit });
    this.known = applyEdit(this.known, edit, this.rules);
    this.#confirm(confirmed);
  }

  /** The host has carried out this user's edits up to that number. */
  #confirm(number: number): void {
    while (this.#own.length > 0 && this.#own[0]!.number <= number) {
      this.#base = applyEdit(this.#base, this.#own.shift()!.edit, this.rules);
    }
  }

  /** As the host had it when it carried out the edit that comes in now. */
  hostList(confirmed: number): Entry<Thing>[] {
    this.#confirm(confirmed);
    return this.#own.length === 0 ? this.known : this.#base;
  }

  /** Somebody else has made an edit. The result is the list to be shown. */
  addOther(edit: ListEdit<Thing>, confirmed: number): Entry<Thing>[] {
    this.#base = applyEdit(this.hostList(confirmed), edit, this.rules);
    this.known = this.#own.reduce((list, own) => applyEdit(list, own.edit, this.rules), this.#base);
    return this.known;
  }
}
