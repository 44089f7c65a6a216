import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { targetOf } from "#runtime/stage/sprite-drag.ts";
import { StageInput } from "#runtime/stage/stage-input.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { deactivateColorPicker } from "../../reducers/color-picker.ts";
import { type Question, Stage } from "./stage.tsx";
import type { StageDimensions } from "./stage-dimensions.ts";
import { useRenderer } from "./stage-renderer.ts";
import { useColorPicking } from "./use-color-picking.ts";

interface Props {
  /** Selects a double-clicked sprite where editor windows decide what is edited. */
  onRequestSelectTarget?: (targetId: string) => void;
  stageDimensionsOverride?: StageDimensions | null;
  stageSize: StageDisplaySize;
  vm: VirtualMachine;
}

/** Connects the picture of the stage with the running project: its renderer, the pointer and its questions. */
export function StageContainer({ onRequestSelectTarget, stageDimensionsOverride, stageSize, vm }: Props) {
  const store = useEditorStore();
  const { isEmbedded, isFullScreen, isPlayerOnly } = useEditorState((state) => state.zorbelGui.mode);
  // The picture gets another size with the stage, and in full screen with the window.
  useEditorState((state) => state.zorbelGui.customStageSize);
  useEditorState((state) => state.zorbelGui.pq.dimensions);
  useEditorState((state) => state.zorbelGui.pq.isWindowFullScreen);

  const renderer = useRenderer(vm);
  const dragCanvas = useRef<HTMLCanvasElement>(null);
  const area = useRef<HTMLDivElement>(null);
  const picking = useColorPicking(renderer);
  const [question, handleQuestionAnswered] = useQuestion(vm);

  // Sprites are dragged as pictures while editing, and by themselves where the project is played.
  const useEditorDragStyle = !isFullScreen && !isPlayerOnly;
  const live = useRef({ useEditorDragStyle, picking });
  live.current = { useEditorDragStyle, picking };

  const input = useMemo(
    () =>
      new StageInput(vm, renderer, {
        getDragCanvas: () => (live.current.useEditorDragStyle ? dragCanvas.current : null),
        isColorPicking: () => store.getState().zorbelGui.colorPicker.active,
        onColorChosen: (point) => store.dispatch(deactivateColorPicker(live.current.picking.colorAt(point))),
        // Nothing is drawn again for a drag.
        onDragChange: (isDragging) => Stage.markDragging(area.current, isDragging),
        onPickPoint: (point) => live.current.picking.setPoint(point),
      }),
    [vm, renderer, store],
  );
  useEffect(() => input.attachMouseEvents(), [input]);
  useLayoutEffect(() => {
    const { width, height } = input.updateRect();
    renderer.resize(width, height);
  });
  useEffect(() => {
    (globalThis as { addonAPI?: { refreshAfterDomRemount?(): void } }).addonAPI?.refreshAfterDomRemount?.();
  }, []);

  const disableEditingTargetChange = isFullScreen || isEmbedded || isPlayerOnly;
  const handleDoubleClick = (event: { clientX: number; clientY: number }) => {
    if (disableEditingTargetChange || input.hasPickedColor) return;
    const { x, y } = input.pointOf(event);
    const target = targetOf(vm, renderer.pick(x, y));
    if (!target) return;
    // Only sprites have windows, their clones have none.
    const { id } = target.sprite.clones[0]!;
    if (onRequestSelectTarget) onRequestSelectTarget(id);
    else vm.setEditingTarget(id);
  };

  return (
    <Stage
      areaRef={area}
      canvas={renderer.canvas}
      colorInfo={picking.colorInfo}
      dragRef={dragCanvas}
      isDragging={input.isDragging}
      isFullScreen={isFullScreen || isEmbedded}
      overlay={renderer.overlayContainer}
      question={question}
      stageDimensionsOverride={stageDimensionsOverride}
      stageSize={stageSize}
      useEditorDragStyle={useEditorDragStyle}
      onDeactivateColorPicker={() => store.dispatch(deactivateColorPicker())}
      onDoubleClick={handleDoubleClick}
      onQuestionAnswered={handleQuestionAnswered}
    />
  );
}

/** The question that the project asks, or null, and how to answer it. */
function useQuestion(vm: VirtualMachine): [question: Question | null, answer: (text: string) => void] {
  const [question, setQuestion] = useState<Question | null>(null);
  useLayoutEffect(() => {
    let round = 0;
    const questionListener = (asked?: string | null) => {
      const text = asked ?? null;
      // The next one may come before the page is drawn without this one.
      if (text === null) round += 1;
      // Extensions ask for numbers, too.
      setQuestion(text === null ? null : { round, text: String(text) });
    };
    vm.runtime.addListener("QUESTION", questionListener);
    // The project may have asked while no stage was there to hear it.
    questionListener(vm.runtime.currentQuestion);
    return () => {
      vm.runtime.removeListener("QUESTION", questionListener);
    };
  }, [vm]);
  const handleQuestionAnswered = (text: string) => {
    // The box goes first: the answer may bring the next question, which begins with an empty field.
    flushSync(() => setQuestion(null));
    vm.runtime.emit("ANSWER", text);
  };
  return [question, handleQuestionAnswered];
}
