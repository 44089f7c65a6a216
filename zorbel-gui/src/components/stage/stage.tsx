/*
 * Draws the stage as two boxes of layers inside one wrapper. The first holds the project's canvas,
 * its overlay, the monitors, the highlight frame and the loupe; the second holds the microphone
 * indicator, the question and the canvas for a dragged sprite. Both take the same width, height
 * and sideways shift, worked out once per render, so the layers stay aligned. The canvas and the
 * overlay come from the owner as existing elements and are merely put in place here. Modes and the
 * custom size come from the editor's store, while the question, the colour and the drag state come
 * as props.
 */
import type { MouseEventHandler, Ref } from "react";
import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import { DOMElementRenderer } from "#widgets/layout/dom-element-renderer.tsx";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { GreenFlagOverlay } from "./green-flag-overlay.tsx";
import { HighlightFrame } from "./highlight-frame.tsx";
import { type ColorInfo, Loupe } from "./loupe/loupe.tsx";
import { MicIndicator } from "./mic-indicator/mic-indicator.tsx";
import { MonitorList } from "./monitor-list/monitor-list.tsx";
import { QuestionContainer } from "./question/question.tsx";
import styles from "./stage.module.css";
import { getLayoutWidth, getStageDimensions, STAGE_BORDERS, type StageDimensions } from "./stage-dimensions.ts";

export interface Question {
  /** Changes when the project stops asking. What was typed before is not for the next question. */
  round: number;
  /**
   * Shown as it is. Two rounds with the same text still get separate containers, since `round` is
   * the key and not the text.
   */
  text: string;
}

interface Props {
  areaRef: Ref<HTMLDivElement>;
  canvas: HTMLCanvasElement;
  /**
   * Null while there is no point to sample. The loupe needs this value as well as an active colour
   * picker in the store.
   */
  colorInfo: ColorInfo | null;
  /** Gets the canvas on which a dragged sprite is drawn. */
  dragRef: Ref<HTMLCanvasElement>;
  isDragging: boolean;
  /** Full screen or embedded. */
  isFullScreen: boolean;
  onDeactivateColorPicker: () => void;
  onDoubleClick: MouseEventHandler;
  onQuestionAnswered: (answer: string) => void;
  overlay: HTMLElement;
  question: Question | null;
  /**
   * Replaces the computed size and also switches off the column, so the stage then takes just the
   * room it is given.
   */
  stageDimensionsOverride?: StageDimensions | null;
  stageSize: StageDisplaySize;
  /** Monitors can be dragged. */
  useEditorDragStyle: boolean;
}

/** The stage with everything that lies on it. */
export function Stage(props: Props) {
  const { isFullScreen, question, stageDimensionsOverride, stageSize } = props;
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  const isColorPicking = useEditorState((state) => state.zorbelGui.colorPicker.active);
  const isPlayerOnly = useEditorState((state) => state.zorbelGui.mode.isPlayerOnly);
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const isStarted = useEditorState((state) => state.zorbelGui.vmStatus.started);
  const micIndicator = useEditorState((state) => state.zorbelGui.micIndicator);

  // An override wins over the stage size and full screen alike; null and undefined both fall
  // through to the computed size.
  const dimensions = stageDimensionsOverride ?? getStageDimensions(stageSize, customStageSize, isFullScreen);
  const { width, height } = dimensions;
  // The editor keeps a column for the stage, and a narrower one stands in the middle of it.
  const hasColumn = !isPlayerOnly && !isFullScreen && !stageDimensionsOverride;
  // Without a column this equals the stage's own width, which makes the shift below come out as 0.
  const columnWidth = hasColumn ? getLayoutWidth(stageSize) : width;
  // Half of the free room: a column of 480 and a stage of 400 give 40, or -40 from right to left.
  // A stage wider than its column is not shifted, because the difference is held at 0 or above.
  const shift = (Math.max(0, columnWidth - width) / 2) * (isRtl ? -1 : 1);
  // Zero, and the -0 that right-to-left layouts produce, leave the transform out altogether. Even
  // `translateX(0px)` would make the box the reference for fixed elements inside it.
  const shiftStyle = shift ? { transform: `translateX(${shift}px)` } : undefined;

  // The colour picker's background is a sibling of the wrapper, so a click on the stage does not
  // bubble into it and end the picking.
  return (
    <>
      <Box
        className={classNames(
          styles.stageWrapper,
          props.isDragging && styles.dragging,
          isColorPicking && !isFullScreen && styles.withColorPicker,
        )}
        componentRef={props.areaRef}
        style={hasColumn ? { minWidth: columnWidth + STAGE_BORDERS } : undefined}
      >
        <Box
          className={classNames(styles.stage, isFullScreen && styles.fullScreen)}
          style={{ width, height, ...shiftStyle }}
          // Not on what lies over it: a word of an answer is selected in the same way.
          onDoubleClick={props.onDoubleClick}
        >
          <DOMElementRenderer domElement={props.canvas} style={{ width, height }} />
          <DOMElementRenderer domElement={props.overlay} />
          <Box className={styles.monitorWrapper}>
            <MonitorList draggable={props.useEditorDragStyle} stageSize={dimensions} />
          </Box>
          <Box className={styles.frameWrapper}>
            <HighlightFrame className={styles.frame} stageHeight={height} stageWidth={width} />
          </Box>
          {isColorPicking && props.colorInfo && <Loupe colorInfo={props.colorInfo} />}
        </Box>
        <Box className={classNames(styles.stageOverlays, isFullScreen && styles.fullScreen)} style={shiftStyle}>
          <Box className={styles.stageBottomWrapper} style={{ width, height }}>
            {micIndicator && <MicIndicator className={styles.micIndicator} stageSize={dimensions} />}
            {question && (
              <Box className={styles.questionWrapper} style={{ width }}>
                <QuestionContainer
                  isFullScreen={isFullScreen}
                  key={question.round}
                  question={question.text}
                  onQuestionAnswered={props.onQuestionAnswered}
                />
              </Box>
            )}
          </Box>
          <canvas className={styles.draggingSprite} height={0} ref={props.dragRef} width={0} />
        </Box>
        {!isStarted && (
          <GreenFlagOverlay className={styles.greenFlagOverlay} wrapperClass={styles.greenFlagOverlayWrapper} />
        )}
      </Box>
      {isColorPicking && <Box className={styles.colorPickerBackground} onClick={props.onDeactivateColorPicker} />}
    </>
  );
}

/** Puts a dragged sprite above its surroundings, without drawing the stage again. */
Stage.markDragging = (area: HTMLElement | null, isDragging: boolean): void => {
  // The forced value makes repeated calls harmless, and a null area is skipped. React writes the
  // class attribute only when its string changes, so the toggled class survives other renders;
  // when the string does change, `isDragging` decides again.
  area?.classList.toggle(styles.dragging, isDragging);
};
