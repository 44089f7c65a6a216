import type { Kit } from "#block-kit/kit.ts";
import type { Variable, VariableMap } from "#block-kit/variables.ts";
import { uses } from "#runtime/model/deleted-variables.ts";
import type { Target } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Translate } from "../../api.ts";

/** What a variable is to become: one of the edited sprite alone, or of all; and a cloud variable or none. */
interface Wish {
  toLocal: boolean;
  toCloud: boolean;
}

/** Converts variables and lists, and tells the user why one stays as it is. */
export class VariableConverter {
  constructor(
    private readonly kit: Kit,
    private readonly vm: VirtualMachine,
    private readonly msg: Translate,
  ) {}

  /** All in one step. The variable stays the same one for the blocks that use it. */
  convert(variable: Variable, wish: Wish): void {
    const { toLocal, toCloud } = wish;
    if (toLocal === variable.isLocal && toCloud === variable.isCloud) return;
    // The project knows what is on screen.
    this.kit.Events.flush();
    const name = this.kit.Variables.nameFor_(variable, toCloud);
    const refusal = this.refusal(variable, name, wish);
    if (refusal) {
      alert(refusal);
      return;
    }
    const map = variable.getWorkspace().getVariableMap() as VariableMap;
    this.kit.asOneStep(() => {
      // The cloud never sees it under the name that it has outside.
      if (toCloud) map.renameVariable(variable, name);
      map.moveVariable(variable, toLocal, toCloud);
      map.renameVariable(variable, name);
    });
  }

  private refusal(variable: Variable, name: string, { toLocal, toCloud }: Wish): string | null {
    const { msg, vm } = this;
    const id = variable.getId();
    const originals = vm.runtime.targets.filter(({ isOriginal }) => isOriginal);
    if (!toLocal) {
      // A copied sprite has variables with the ids of the original's.
      const conflicts = originals.filter((target) =>
        Object.values(target.variables).some((other) =>
          other.id === id
            ? !target.isStage && target !== vm.editingTarget
            : other.name === name && other.type === variable.type,
        ),
      );
      return conflicts.length > 0 ? msg("cant-convert-conflict", { sprites: this.namesOf(conflicts) }) : null;
    }
    if (toCloud) return msg("cant-convert-cloud");
    if (vm.editingTarget?.isStage) return msg("cant-convert-stage");
    // In old projects sprites may have one of their own with this id.
    const users = originals.filter(
      ({ blocks, isStage, variables }) => (isStage || !(id in variables)) && uses(blocks, id).length > 0,
    );
    if (users.every((target) => target === vm.editingTarget)) return null;
    return users.length === 1
      ? msg("cant-convert-used-elsewhere", { sprite: this.namesOf(users) })
      : msg("cant-convert-to-local", { sprites: this.namesOf(users) });
  }

  private namesOf(targets: readonly Target[]): string {
    const nameOf = (target: Target) =>
      target.isStage ? this.kit.ZorbelMsgs.translate("SENSING_OF_STAGE", "Stage") : target.getName();
    return targets.map(nameOf).join(", ");
  }
}
