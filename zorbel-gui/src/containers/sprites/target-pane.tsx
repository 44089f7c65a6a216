/*
 * Feeds the sprite pane from the store and gives it one set of actions. State comes down through
 * the subscriptions to the targets, the hovered target and block drags; the actions get the
 * machine and the store to work on.
 */
import { useMemo } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { TargetPane } from "../../components/sprites/target-pane/target-pane.tsx";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { createSpriteActions } from "./sprite-actions.ts";

interface Props {
  stageSize: StageDisplaySize;
  vm: VirtualMachine;
  /** Where sprites have editor windows of their own: shows this one in one of them. */
  onRequestSelectTarget?: (id: string) => void;
}

/** The sprites and the stage, below the stage. */
export function ConnectedTargetPane({ stageSize, vm, onRequestSelectTarget }: Props) {
  const store = useEditorStore();
  const targets = useEditorState((state) => state.zorbelGui.targets);
  const hoveredTarget = useEditorState((state) => state.zorbelGui.hoveredTarget);
  const raiseSprites = useEditorState((state) => state.zorbelGui.blockDrag);
  // Whatever memoizes on this object, as ConnectedStageSelector does with its handlers, relies on
  // its staying the same. A caller should therefore keep onRequestSelectTarget stable too, since a
  // new function makes new actions.
  const actions = useMemo(
    () => createSpriteActions(vm, store, onRequestSelectTarget),
    [vm, store, onRequestSelectTarget],
  );
  return (
    <TargetPane
      actions={actions}
      editingTarget={targets.editingTarget}
      hoveredTarget={hoveredTarget}
      raiseSprites={raiseSprites}
      sprites={targets.sprites}
      stage={targets.stage}
      stageSize={stageSize}
    />
  );
}
