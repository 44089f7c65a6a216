/*
 * Lays out the stage with its header, in the editor, in a window of its own, embedded or in full
 * screen. It first works out whether the stage is fitted to a container; the resulting size goes
 * to the stage, and a bar width derived from it goes to the header and the wrapper. Without
 * fitting both are null, and the header finds its own width. Around that it marks the page while
 * in full screen, follows presses on the stage and keeps the focus inside.
 */
import { type CSSProperties, memo, useEffect, useLayoutEffect, useRef, useSyncExternalStore } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import { isDialogOpen, keepFocusInside } from "#widgets/dialogs/dialog-window.tsx";
import type { Size } from "#widgets/geometry.ts";
import { Box } from "#widgets/layout/box.tsx";
import { editorHooks } from "../../../lib/editor-hooks/index.ts";
import { useKeys } from "../../../lib/keys.ts";
import type { StageDisplaySize } from "../../../lib/layout-constants.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { Loader } from "../../gui/loader/loader.tsx";
import { StageContainer } from "../stage-container.tsx";
import {
  fitStageToContainer,
  getEditorHeaderHeight,
  getLayoutWidth,
  getStageDimensions,
  HEADER_HEIGHT,
  STAGE_BORDERS,
  type StageDimensions,
} from "../stage-dimensions.ts";
import { StageHeaderContainer } from "../stage-header/stage-header.tsx";
import { watchStagePresses } from "../stage-presses.ts";
import styles from "./stage-wrapper.module.css";

const { fullScreenRoom, headerHeight } = editorHooks.stage;

interface Props {
  /** The room in the window that holds the stage. */
  containerSize?: Size;
  /**
   * Needed only for fitting; without it the stage is not fitted.
   */
  customStageSize?: Size;
  /** Makes the stage as large as its window allows. */
  fitToContainer?: boolean;
  isEmbedded?: boolean;
  /** Full screen or embedded. */
  isFullScreen?: boolean;
  isRendererSupported: boolean;
  isRtl: boolean;
  loading?: boolean;
  onRequestSelectTarget?: (targetId: string) => void;
  onToggleAutoFit?: () => void;
  /** The stage stands in a window of its own. */
  showAutoFitButton?: boolean;
  stageSize: StageDisplaySize;
  stageWindowAutoFit?: boolean;
  vm: VirtualMachine;
}

/**
 * Null means that the stage is not fitted. That includes a container whose width or height is
 * missing or zero.
 */
function fittedDimensions(props: Props, header: number): StageDimensions | null {
  const { containerSize, customStageSize, fitToContainer } = props;
  if (!fitToContainer || !containerSize?.width || !containerSize.height || !customStageSize) return null;
  // With a header of 44, a container of 500 by 400 leaves 498 by 354, and a stage of 480 by 360 is
  // shown at 472 by 354. A container lower than the header gives 0 rather than a negative height,
  // and fitStageToContainer then keeps the stage's own size.
  const available = {
    width: Math.max(0, containerSize.width - STAGE_BORDERS),
    height: Math.max(0, containerSize.height - header - STAGE_BORDERS),
  };
  return fitStageToContainer(available, customStageSize);
}

/** In a low window the picture is narrow, and the buttons above it still have the room of their usual column. */
const fittedBarWidth = ({ containerSize, stageSize }: Props, { width }: Size): number =>
  Math.max(width, Math.min(getLayoutWidth(stageSize), containerSize!.width - STAGE_BORDERS));

/** The stage under its header. */
export const StageWrapper = memo(function StageWrapper(props: Props) {
  const { isEmbedded, isFullScreen, isRendererSupported, isRtl, showAutoFitButton, stageSize, vm } = props;
  // The version itself is not used. Subscribing renders the wrapper again when it changes, so that
  // the height below is read anew.
  useSyncExternalStore(headerHeight.subscribe, () => headerHeight.version);
  const isPlayerOnly = useEditorState((state) => state.zorbelGui.mode.isPlayerOnly);
  const header = isPlayerOnly ? HEADER_HEIGHT : getEditorHeaderHeight();
  const isBelowHeader = !isEmbedded && !isFullScreen;
  // Embedded or in full screen, no height is taken off for the header.
  const fitted = fittedDimensions(props, isBelowHeader ? header : 0);
  // A picture 472 wide in a container of 500, with a column of 480, gets a bar of max(472,
  // min(480, 498)) = 480, and the wrapper becomes 482. Null is passed on as it is, and StageHeader
  // replaces it.
  const barWidth = fitted && fittedBarWidth(props, fitted);
  const wrapperWidth = barWidth && barWidth + STAGE_BORDERS;
  // The room is not read here but in getStageDimensions, which the header calls as it renders; a
  // change has to start from this component.
  useSyncExternalStore(fullScreenRoom.subscribe, () => fullScreenRoom.version);
  // A selector with `:has` would search the whole page for the stage at each change of a block.
  useLayoutEffect(() => {
    const { classList } = document.documentElement;
    classList.toggle("has-full-screen-stage", isFullScreen);
    // The class sits on the root element, outside this component, and would outlast an unmounted
    // stage without this.
    return () => classList.remove("has-full-screen-stage");
  }, [isFullScreen]);

  // The function returned by watchStagePresses serves as the effect's cleanup, and the empty list
  // keeps one pair of listeners per mount.
  useEffect(watchStagePresses, []);
  const element = useRef<HTMLDivElement>(null);
  // What lies behind the stage must not be pressed unseen.
  const keepFocus = (event: KeyboardEvent) => {
    // An open dialog is left alone, or the focus would be pulled out of it back to the stage.
    if (!isDialogOpen()) keepFocusInside(event, element.current!);
    return false;
  };
  useKeys({ stayInFullScreen: isFullScreen && keepFocus });

  // Spreading false, null or 0 adds nothing, so the header height is set only below a header and
  // the fixed, centred width only for a fitted stage.
  return (
    <Box
      className={classNames(
        styles.stageWrapper,
        isEmbedded && styles.embedded,
        isFullScreen && styles.fullScreen,
        isBelowHeader && styles.offsetControls,
        showAutoFitButton && styles.inWindow,
      )}
      componentRef={element}
      dir={isRtl ? "rtl" : "ltr"}
      style={
        {
          ...(isBelowHeader && { "--stage-header-height": `${header}px` }),
          ...(wrapperWidth && { width: wrapperWidth, minWidth: wrapperWidth, marginInline: "auto" }),
        } as CSSProperties
      }
    >
      <div>
        <StageHeaderContainer
          isStageWindowAutoFit={props.stageWindowAutoFit}
          showStageWindowAutoFitButton={showAutoFitButton}
          stageSize={stageSize}
          vm={vm}
          width={barWidth}
          onToggleStageWindowAutoFit={props.onToggleAutoFit}
        />
      </div>
      <Box className={styles.stageCanvasWrapper}>
        {isRendererSupported ? (
          <StageContainer
            stageDimensionsOverride={fitted}
            stageSize={stageSize}
            vm={vm}
            onRequestSelectTarget={props.onRequestSelectTarget}
          />
        ) : (
          <EmptyRoom stageSize={stageSize} />
        )}
      </Box>
      {props.loading && <Loader isFullScreen={isFullScreen} />}
    </Box>
  );
});

/** Header and sprites keep their width where the stage cannot be drawn. */
function EmptyRoom({ stageSize }: Pick<Props, "stageSize">) {
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  // Passing false takes the size from the chosen stage size, not from the window.
  const { height, width } = getStageDimensions(stageSize, customStageSize, false);
  // The wider of stage and column counts: a stage of 300 in a column of 480 still holds 482 pixels
  // with its borders.
  return <div style={{ width: Math.max(width, getLayoutWidth(stageSize)) + STAGE_BORDERS, height }} />;
}
