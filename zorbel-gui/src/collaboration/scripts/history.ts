import type { Blocks } from "#runtime/model/blocks.ts";
import type { ScriptKeeper } from "#runtime/model/script-keeper.ts";
import type { Target } from "#runtime/model/target.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import type { EditStream } from "../edits/stream.ts";
import { carryOut } from "./carry-out.ts";
import { restoreScripts, type ScriptsState, takeScripts } from "./scripts-state.ts";

/** Something that was done here, and can be done again on other scripts. */
export interface OwnAct {
  /** Of the edit that tells of it; null while it is held back. */
  number: number | null;
  /** What is told leads to the same scripts in another way. */
  isRewritten?: boolean;
  redo(): void;
}

/** What the history needs of its surroundings. */
interface Surroundings {
  edits: Pick<EditStream, "confirmed" | "isApplying" | "made">;
  isShared(): boolean;
  /** Tells the others what was done here; several changes may be one act. */
  tell(target: Target, events: readonly WorkspaceEvent[], before: ScriptsState): OwnAct;
  /** What was told leaves now. */
  send(): void;
  /** Runs what changes scripts and does not come from the code area, and lets that follow. */
  show(change: () => void, isFromOthers: boolean): void;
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

  get isShowing(): boolean {
    return this.#around.isShared();
  }

  edit(blocks: Blocks, act: () => readonly WorkspaceEvent[], isShown = false): void {
    if (this.#passes(blocks, act)) return;
    const target = blocks.owner!;
    this.#begin(target);
    const before = takeScripts(target);
    let events: readonly WorkspaceEvent[] = [];
    const change = () => {
      events = this.#as("here", act);
    };
    if (isShown) change();
    else this.#around.show(change, false);
    if (events.length === 0) return;
    const own = this.#around.tell(target, events, before);
    this.#keep(own);
    // So that it ends here to the letter as for the others.
    if (own.isRewritten) this.carryOut(() => {});
  }

  follow(blocks: Blocks, act: () => void): void {
    if (this.#passes(blocks, act)) return;
    this.#around.send();
    this.#begin(blocks.owner!);
    this.#around.show(() => this.#as("here", act), false);
    // Whatever it follows from is told right afterwards.
    this.#keep({ number: this.#around.edits.made + 1, redo: act });
  }

  /** Makes a change of which no account is kept: it is part of another one, comes from somebody else, or nobody shares it. */
  #passes(blocks: Blocks, change: () => void): boolean {
    if (this.#author !== "nobody") {
      if (this.#author === "here") this.#remember(blocks.owner!);
      change();
    } else if (this.#around.edits.isApplying) this.carryOut(change);
    else if (!this.#around.isShared()) change();
    else return false;
    return true;
  }

  /** Runs a change that comes from elsewhere, below the own acts that the host has yet to hear of. */
  carryOut(change: () => void): void {
    this.#around.show(() => {
      const { confirmed } = this.#around.edits;
      const settled = this.#open.filter(({ number }) => number !== null && number <= confirmed);
      this.#open = this.#open.slice(settled.length);
      const isCrossing = this.#open.length > 0;
      const variables = [...this.#before.keys()].map((target) => ({ target, variables: { ...target.variables } }));
      if (isCrossing) for (const [target, state] of this.#before) restoreScripts(target, state);
      this.#before.clear();
      try {
        this.#as("elsewhere", () => {
          if (isCrossing) for (const { redo } of settled) redo();
          change();
        });
      } finally {
        this.#as("here", () => {
          for (const { redo } of this.#open) redo();
        });
        for (const { target, variables: former } of variables) keepVariables(target, former);
      }
    }, true);
  }

  /** Something that is done for this user at once, since others have changed what he is busy with. */
  answer(target: Target, events: readonly WorkspaceEvent[]): void {
    this.#begin(target);
    const before = takeScripts(target);
    this.#as("here", () => carryOut(target, events));
    this.#keep(this.#around.tell(target, events, before));
  }

  /** Another project, or no room any more. */
  clear(): void {
    this.#open = [];
    this.#before.clear();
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

  #begin(target: Target): void {
    const { number = 0 } = this.#open.at(-1) ?? {};
    if (number !== null && number <= this.#around.edits.confirmed) this.clear();
    this.#remember(target);
  }

  #remember(target: Target): void {
    // Its variables are everybody's.
    const stage = target.runtime.getTargetForStage();
    if (stage && stage !== target) this.#remember(stage);
    if (!this.#before.has(target)) this.#before.set(target, takeScripts(target));
  }

  #keep(act: OwnAct): void {
    if (this.#open.at(-1) !== act) this.#open.push(act);
  }
}

/** A variable that was taken away and made again is still the same object, which running scripts hold. */
function keepVariables(target: Target, former: Target["variables"]): void {
  for (const [id, made] of Object.entries(target.variables)) {
    const variable = Object.hasOwn(former, id) ? former[id]! : made;
    if (variable === made || variable.type !== made.type) continue;
    Object.assign(variable, { name: made.name, isCloud: made.isCloud });
    target.variables[id] = variable;
  }
}
