import { useEffect } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { useKeys } from "../../../lib/keys.ts";
import { STAGE_DIMENSION_DEFAULTS, type StageDisplaySize } from "../../../lib/layout-constants.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { setFullScreen } from "../../../reducers/mode.ts";
import { setStageSizeMode } from "../../../reducers/stage-size.ts";
import { getLayoutWidth, getStageDimensions } from "../stage-dimensions.ts";
import { EditorBar } from "./editor-bar.tsx";
import { OverlayBar } from "./overlay-bar.tsx";

export interface StageHeaderProps {
  isStageWindowAutoFit?: boolean;
  onToggleStageWindowAutoFit?: () => void;
  /** The stage stands in a window of its own. */
  showStageWindowAutoFitButton?: boolean;
  stageSize: StageDisplaySize;
  vm: VirtualMachine;
  /** Left out, the bar is as wide as the stage or its column. */
  width?: number | null;
}

/** The bar above the stage: run controls, sizes and full screen. */
export function StageHeaderContainer(props: StageHeaderProps) {
  const { dispatch } = useEditorStore();
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  const stageSizeMode = useEditorState((state) => state.zorbelGui.stageSize.stageSize);
  const isFullScreen = useEditorState((state) => state.zorbelGui.mode.isFullScreen);

  // Only a stage that is larger than the large size, even when it is constrained, needs both sizes.
  const { constrained, large } = STAGE_DIMENSION_DEFAULTS;
  const showFixedLargeSize = customStageSize.width * constrained.scale > large.width;
  useEffect(() => {
    if (stageSizeMode === "large" && !showFixedLargeSize) dispatch(setStageSizeMode("full"));
  }, [stageSizeMode, showFixedLargeSize, dispatch]);

  useKeys({ leaveFullScreen: isFullScreen && (() => dispatch(setFullScreen(false))) });

  return <StageHeader {...props} showFixedLargeSize={showFixedLargeSize} />;
}

interface ViewProps extends StageHeaderProps {
  showFixedLargeSize: boolean;
}

function StageHeader(props: ViewProps) {
  const { stageSize, vm } = props;
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  const { isEmbedded, isFullScreen, isPlayerOnly } = useEditorState((state) => state.zorbelGui.mode);
  // The full size follows the window's width, so the window's size counts here too.
  useEditorState((state) => state.zorbelGui.pq.dimensions);

  const isOverlay = isFullScreen || isEmbedded;
  const { width } = getStageDimensions(stageSize, customStageSize, isOverlay);
  if (isOverlay) return <OverlayBar vm={vm} width={width} />;
  const columnWidth = isPlayerOnly ? 0 : getLayoutWidth(stageSize);
  return <EditorBar {...props} width={props.width ?? Math.max(width, columnWidth)} />;
}
