/*
 * Offers add-ons one set of calls for sprites, costumes and sounds, provided through assetHooks
 * while the component is mounted. Each kind has its own way to read and set the selection: sprites
 * go through the edited target, costumes and sounds through the selection kept for their lists.
 */
import { useEffect } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { selectedInList, selectInList } from "../../components/assets/asset-rows/shown-lists.ts";
import { moveRow, shownRows } from "../../components/assets/asset-rows/use-asset-acts.ts";
import { type AssetKind, assetHooks } from "../../lib/editor-hooks/assets.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { tileInfo } from "../sprites/sprite-selector-item.tsx";
import { uploadFiles } from "./upload-files.ts";

interface Operations {
  selectedIndex(vm: VirtualMachine): number | null;
  select(index: number, vm: VirtualMachine): void;
}

/**
 * Reading and selecting must count in the same order. For stage, A, a clone of A, and B, the index
 * of B is 1.
 */
const spriteTargets = (vm: VirtualMachine) =>
  vm.runtime.targets.filter(({ isOriginal, isStage }) => isOriginal && !isStage);

/** How each kind of asset is selected while its list is not on show, too. */
const operations: Record<AssetKind, Operations> = {
  sprite: {
    selectedIndex(vm) {
      const index = spriteTargets(vm).findIndex(({ id }) => id === vm.editingTarget?.id);
      // While the stage is edited no sprite matches, which gives null.
      return index === -1 ? null : index;
    },
    select(index, vm) {
      const target = spriteTargets(vm)[index];
      if (target) vm.setEditingTarget(target.id);
    },
  },
  costume: {
    // The list's own selection comes first, 0 included; the costume the target wears only stands
    // in for a missing one.
    selectedIndex: (vm) => selectedInList("costume") ?? vm.editingTarget?.currentCostume ?? null,
    select(index, vm) {
      // Both have to be set: selectedIndex asks the list first and would go on giving its former
      // index.
      vm.editingTarget?.setCostume(index);
      selectInList("costume", index);
    },
  },
  sound: {
    selectedIndex: () => selectedInList("sound"),
    select: (index) => selectInList("sound", index),
  },
};

/** Lets add-ons select and add sprites, costumes and sounds, whatever is on show. */
export function useAssetOperations(vm: VirtualMachine): void {
  const store = useEditorStore();
  // What provide returns withdraws the operations, so a new store or vm replaces them.
  useEffect(
    () =>
      assetHooks.provide({
        tileInfo,
        shownRows,
        moveRow,
        selectedIndex: (kind) => operations[kind].selectedIndex(vm),
        selectItem: (kind, index) => operations[kind].select(index, vm),
        upload: (kind, files) => uploadFiles(kind, files, vm, store),
      }),
    [store, vm],
  );
}
