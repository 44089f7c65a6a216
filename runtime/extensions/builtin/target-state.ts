import type { Runtime } from "../../engine/runtime.ts";
import type { Target } from "../../model/target.ts";

/** What an extension keeps for each target. A clone begins with a copy of its original's. */
export class TargetState<State extends object> {
  readonly #key: string;
  readonly #initial: () => State;
  /** Leaves the targets to themselves. */
  readonly dispose: () => void;

  constructor(
    runtime: Runtime,
    key: string,
    initial: () => State,
    onCopy: (clone: Target, state: State) => void = () => {},
  ) {
    this.#key = key;
    this.#initial = initial;
    this.dispose = runtime.listen({
      targetWasCreated: (clone, original) => {
        const state = original?.customState[key] as State | undefined;
        if (!state) return;
        const copy = structuredClone(state);
        clone.customState[key] = copy;
        onCopy(clone, copy);
      },
    });
  }

  of(target: Target): State {
    return (target.customState[this.#key] ??= this.#initial()) as State;
  }
}
