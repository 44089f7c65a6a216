import { newId } from "../../util/ids.ts";

type Kind = "variables" | "lists";

/** The variables, lists and messages of a project while it is converted: old files know them by name alone. */
export class NameTable {
  readonly variables = new Map<string, { id: string; value: unknown; isCloud: boolean }>();
  readonly lists = new Map<string, { id: string; items: unknown[] }>();
  /** By name in small letters, since messages are told apart without regard to case. */
  readonly messages: Map<string, { id: string; name: string }>;

  constructor(readonly stage: NameTable | null = null) {
    this.messages = stage?.messages ?? new Map();
  }

  /** Own ones, then the stage's; one that nobody has is made here. */
  idOf(kind: Kind, name: string): string {
    const known = this[kind].get(name) ?? this.stage?.[kind].get(name);
    if (known) return known.id;
    const id = newId();
    if (kind === "lists") this.lists.set(name, { id, items: [] });
    else this.variables.set(name, { id, value: 0, isCloud: false });
    return id;
  }

  messageOf(name: string): { id: string; name: string } {
    const key = name.toLowerCase();
    const known = this.messages.get(key) ?? { id: newId(), name };
    this.messages.set(key, known);
    return known;
  }
}
