/** With an "s" behind it, their order is meant. */
type Asset = "costume" | "backdrop" | "sound";

/** What both sides changed, each in its own way, for people to read. */
export interface Conflict {
  kind: "script" | "list" | "comment" | "sprite" | "name" | "file" | Asset | `${Asset}s`;
  /** The sprite that it belongs to; null for the stage. */
  sprite: string | null;
  /** What it is called; of a script the opcode of its first block. */
  name: string;
  /** Of a script: what stands in the slots of its first block. Of a name: the other one. */
  details?: readonly string[];
}

export type Report = (conflict: Conflict) => void;

/** Nothing was changed. The same can be asked for once more, with both versions kept. */
export class ConflictError extends Error {
  override name = "ConflictError";
  constructor(readonly conflicts: readonly Conflict[]) {
    const list = conflicts.map(({ kind, sprite, name }) => `${sprite ?? "Stage"}: ${kind} ${name}`);
    super(`Both sides changed the same things (${list.join(", ")})`);
  }
}
