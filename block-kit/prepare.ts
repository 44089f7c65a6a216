/*
 * Connects the kit to a runtime by filling the shared `projectLists` with functions that read
 * `vm`, and by setting the monitor and device lookups on the kit itself. These functions look at
 * the runtime each time they are called, so a switch of the editing target takes effect without
 * preparing again. Targets are told apart by a key: `STAGE` for the stage, the name for a sprite.
 */
import { successorOf } from "#runtime/model/deleted-variables.ts";
import type { Target } from "#runtime/model/target.ts";
import { nameOnStage } from "#runtime/model/variable-references.ts";
import { projectLists, STAGE } from "./blocks/menus.ts";
import { kit } from "./facade.ts";
import type { Kit } from "./kit.ts";

interface Named {
  name: string;
}

interface PreparedTarget {
  isStage: boolean;
  isOriginal?: boolean;
  getName?(): string;
  sprite?: Named;
  getCostumes(): Named[];
  getSounds(): Named[];
  variables: Record<string, Named & { type: string }>;
  blocks: { _blocks: Record<string, { fields: Record<string, { id?: string | null }> }> };
}

/** What the kit asks of the runtime: names for menus, ticks for checkboxes, the state of devices. */
export interface PreparedRuntime {
  editingTarget: PreparedTarget | null | undefined;
  getPeripheralIsConnected?(extensionId: string): boolean;
  runtime: {
    targets: PreparedTarget[];
    getTargetForStage(): PreparedTarget | null | undefined;
    getMonitorState(): { get(id: string): { visible: boolean } | undefined };
  };
}

declare module "./kit.ts" {
  interface Kit {
    prepareBlockEditor: typeof prepareBlockEditor;
  }
}

const names = (list: readonly Named[] | undefined) => (list ?? []).map(({ name }) => name);

/**
 * Ties the kit to a runtime and gives it back, always the same object. `useCatBlocks` chooses the hat style of
 * workspaces injected afterwards.
 */
export function prepareBlockEditor(vm?: PreparedRuntime | null, useCatBlocks = false): Kit {
  kit.useCatBlocks_ = useCatBlocks;
  kit.applyBlockEditorPerformancePatches?.(kit);
  // Without a runtime the style and the patches above still apply, and lookups from an earlier
  // call stay in force.
  if (!vm) return kit;
  const nameOf = (target: PreparedTarget) => target.getName?.() ?? target.sprite?.name ?? "";
  // Only an explicit false leaves a target out; one that lacks `isOriginal` counts as an original.
  const originals = () => vm.runtime.targets.filter(({ isOriginal }) => isOriginal !== false);
  const others = () => originals().filter((target) => target !== vm.editingTarget);
  const keyOf = (target: PreparedTarget) => (target.isStage ? STAGE : nameOf(target));
  // Variables of the stage never count as own, because sprites use them too.
  const isOwn = (variableId: string, { isStage, variables }: PreparedTarget) => !isStage && variableId in variables;
  Object.assign(projectLists, {
    sprites: () =>
      others()
        .filter(({ isStage }) => !isStage)
        .map(nameOf),
    costumes: () => names(vm.editingTarget?.getCostumes()),
    backdrops: () => names(vm.runtime.getTargetForStage()?.getCostumes()),
    sounds: () => names(vm.editingTarget?.getSounds()),
    isStage: () => !!vm.editingTarget?.isStage,
    editedName: () => (vm.editingTarget ? keyOf(vm.editingTarget) : STAGE),
    // `owner` is a key as `keyOf` makes it; one that matches no target gives an empty list.
    variablesOf: (owner) => {
      const variables = Object.values(originals().find((target) => keyOf(target) === owner)?.variables ?? {});
      return names(variables.filter(({ type }) => type === ""));
    },
    isOwnElsewhere: (variableId) => others().some((target) => isOwn(variableId, target)),
    successorOf: (variableId) => successorOf(variableId, vm.runtime.getTargetForStage() as Target),
    nameOnStage: (name, type) => nameOnStage(name, type, originals()),
    // A target with its own variable of this id is skipped, since its blocks mean that one. Blocks
    // are counted, not fields: a block with two fields of this id adds one.
    countUsesElsewhere: (variableId) => {
      const users = others().filter((target) => !isOwn(variableId, target));
      const blocks = users.flatMap((target) => Object.values(target.blocks._blocks));
      return blocks.filter(({ fields }) => Object.values(fields).some(({ id }) => id === variableId)).length;
    },
  } satisfies typeof projectLists);
  // A monitor the runtime has no entry for counts as hidden, just as a device counts as
  // unconnected where the runtime cannot tell.
  kit.isMonitored = (id) => vm.runtime.getMonitorState().get(id)?.visible ?? false;
  kit.isDeviceConnected = (id) => !!vm.getPeripheralIsConnected?.(id);
  return kit;
}

kit.prepareBlockEditor = prepareBlockEditor;
