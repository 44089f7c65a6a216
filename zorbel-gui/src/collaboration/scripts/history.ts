import type { Blocks } from "#runtime/model/blocks.ts";
import type { ScriptKeeper } from "#runtime/model/script-keeper.ts";
import type { Target } from "#runtime/model/target.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import type { EditStream } from "../edits/stream.ts";
import { restoreScripts, type ScriptsState, takeScripts } from "./scripts-state.ts";

/** Something that was done here, and can be done again on other scripts. */
export interface OwnAct {
  /** Of the edit that tells of it; not known yet while it is held back. */
  number: number | null;
  redo(): void;
}

/** What the history needs of its surroundings. */
interface Surroundings {
  edits: Pick<EditStream, "confirmed" | "isApplying" | "made">;
  isShared(): boolean;
  /** Own acts may have to be made again. On the host they never do: its order is the true one. */
  isClient(): boolean;
  /** Tells the others what was done here; several changes may be one act. */
  tell(target: Target, events: readonly WorkspaceEvent[]): OwnAct;
  /** What was told leaves now. */
  send(): void;
  /** Runs what changes scripts from elsewhere, and lets the code area follow. */
  show(change: () => void): void;
}

/**
 * Keeps the scripts in the host's order. What comes in may stand before own acts of which the host did not know yet. Then
 * these are taken back, and made again on top of it: all members end with the same scripts, whatever crossed on the way.
 */
export class ScriptHistory implements ScriptKeeper {
  readonly #around: Surroundings;
  /** Own acts that the host had not carried out when it last spoke, oldest first. */
  #open: OwnAct[] = [];
  /** The scripts without these acts, of the targets that they have changed. */
  readonly #before = new Map<Target, ScriptsState>();
  /** Who is changing scripts right now. */
  #author: "nobody" | "here" | "elsewhere" = "nobody";

  constructor(around: Surroundings) {
    this.#around = around;
  }

  edit(blocks: Blocks, act: () => readonly WorkspaceEvent[]): void {
    if (this.#isElsewhere()) {
      this.carryOut(act);
      return;
    }
    const isInner = this.#author !== "nobody";
    if (!isInner && !this.#around.isShared()) {
      act();
      return;
    }
    this.#remember(blocks.owner!);
    const events = this.#as("here", act);
    if (isInner || events.length === 0) return;
    const told = this.#around.tell(blocks.owner!, events);
    if (this.#open.at(-1) !== told) this.#keep(told);
  }

  follow(blocks: Blocks, act: () => void): void {
    if (this.#isElsewhere()) {
      this.carryOut(act);
      return;
    }
    const isInner = this.#author !== "nobody";
    if (!isInner) this.#around.send();
    this.#remember(blocks.owner!);
    this.#as("here", act);
    // Whatever it follows from is told right afterwards.
    if (!isInner) this.#keep({ number: this.#around.edits.made + 1, redo: act });
  }

  /** Runs a change that comes from elsewhere, below the own acts that the host has yet to hear of. */
  carryOut(change: () => void): void {
    if (this.#author !== "nobody") {
      this.#as(this.#author, change);
      return;
    }
    this.#around.show(() => {
      const { confirmed } = this.#around.edits;
      const settled = this.#open.filter(({ number }) => number !== null && number <= confirmed);
      this.#open = this.#open.slice(settled.length);
      const variables = [...this.#before.keys()].map((target) => ({ target, variables: { ...target.variables } }));
      if (this.#open.length > 0) {
        for (const [target, state] of this.#before) restoreScripts(target, state);
      }
      this.#before.clear();
      try {
        this.#as("elsewhere", () => {
          if (this.#open.length > 0) for (const { redo } of settled) redo();
          change();
        });
      } finally {
        this.#as("here", () => {
          for (const { redo } of this.#open) redo();
        });
        for (const { target, variables: former } of variables) keepVariables(target, former);
      }
    });
  }

  /** Another project, or no room any more. */
  clear(): void {
    this.#open = [];
    this.#before.clear();
  }

  #isElsewhere(): boolean {
    return this.#author === "elsewhere" || (this.#author === "nobody" && this.#around.edits.isApplying);
  }

  #as<Result>(author: "here" | "elsewhere", act: () => Result): Result {
    const outer = this.#author;
    this.#author = author;
    try {
      return act();
    } finally {
      this.#author = outer;
    }
  }

  #remember(target: Target): void {
    // Its variables are everybody's.
    const stage = target.runtime.getTargetForStage();
    if (stage && stage !== target) this.#remember(stage);
    if (this.#around.isClient() && this.#around.isShared() && !this.#before.has(target))
      this.#before.set(target, takeScripts(target));
  }

  #keep(act: OwnAct): void {
    if (this.#around.isClient() && this.#around.isShared()) this.#open.push(act);
  }
}

/** A variable that was taken away and made again is still the same object, which running scripts hold. */
function keepVariables(target: Target, former: Target["variables"]): void {
  for (const [id, made] of Object.entries(target.variables)) {
    const variable = Object.hasOwn(former, id) ? former[id]! : made;
    if (variable === made || variable.type !== made.type) continue;
    variable.name = made.name;
    target.variables[id] = variable;
  }
}
