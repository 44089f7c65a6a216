/*
 * Lays out the whole editor from the host's data, the paint state and the callbacks of its parent,
 * and leaves the drawing itself to the canvas component. It renders in two stages: at first just
 * the canvas area is there, whose ref reports the element to the parent, and once that element
 * comes back as a prop the bars and the tool palette follow. Eye dropping changes the layout too,
 * as it hides the scrollbars and shows the loupe. Apart from the canvas element, the components
 * read their tool settings from the store themselves.
 */
import { classNames } from "#widgets/class-names.ts";
import type { CanvasTheme } from "../canvas/theme.ts";
import type { ColorInfo } from "../session/eye-dropper.ts";
import { artBoardOf, type PaintHost, stageOf } from "../session/host.ts";
import { useSession } from "../session/session.ts";
import { isVector } from "../store/enums.ts";
import { usePaint } from "../store/use-paint.ts";
import { EyeDropperLoupe } from "./canvas/eye-dropper-loupe.tsx";
import { PaperCanvas } from "./canvas/paper-canvas.tsx";
import { ScrollableCanvas } from "./canvas/scrollable-canvas.tsx";
import { CanvasControls } from "./canvas-controls.tsx";
import { FillColorIndicator, StrokeColorIndicator } from "./colors/indicators.tsx";
import { StrokeWidthIndicator } from "./colors/stroke-width-indicator.tsx";
import { FixedTools } from "./fixed-tools/fixed-tools.tsx";
import { ModeTools } from "./mode-tools/mode-tools.tsx";
import styles from "./paint-editor.module.css";
import { ToolPalette } from "./tool-palette/tool-palette.tsx";
import { useRoom } from "./use-room.ts";
import { InputGroup } from "./widgets/input-group.tsx";

export interface ViewProps {
  host: PaintHost;
  /** Null until it is in the page; the bars come after it. */
  canvas: HTMLCanvasElement | null;
  /**
   * Describes what the loupe shows. Null keeps the loupe away even while the eye dropper is
   * active, and so does its hideLoupe flag.
   */
  colorInfo: ColorInfo | null;
  /** That of the canvas; everything else has the theme of the page. */
  theme: CanvasTheme;
  /**
   * Used directly as a ref, so React calls it with the element on mounting and with null on
   * unmounting. It should keep its identity between renders, since React detaches and attaches a
   * ref again when the function changes.
   */
  setCanvas(canvas: HTMLCanvasElement | null): void;
  /**
   * Also a ref, for the text area that lies in a layer over the canvas; the same holds for its
   * identity.
   */
  setTextArea(textArea: HTMLTextAreaElement | null): void;
  onChangeTheme(): void;
  onZoomIn(): void;
  onZoomOut(): void;
  onZoomReset(): void;
}

/** The bars above the canvas. */
function Bars({ host }: { host: PaintHost }) {
  // Until there is a format, the second row is left out entirely, while the fixed tools above it
  // are already shown. Fill colour and tool options then appear for every format, but the
  // outline's colour and width for vector drawings only.
  const format = usePaint((paint) => paint.format);
  return (
    <div className={styles.editorContainerTop}>
      <div className={styles.row}>
        <FixedTools host={host} />
      </div>
      {format && (
        <div className={styles.row}>
          <InputGroup className={classNames(styles.row, styles.modDashedBorder, styles.modLabeledIconHeight)}>
            <FillColorIndicator className={styles.modMarginAfter} />
            {isVector(format) && <StrokeColorIndicator />}
            {isVector(format) && <StrokeWidthIndicator />}
          </InputGroup>
          <InputGroup className={styles.modModeTools}>
            <ModeTools />
          </InputGroup>
        </div>
      )}
    </div>
  );
}

/** Lays out the bars, the palette, the canvas and what lies below it. */
export function PaintEditorComponent(props: ViewProps) {
  // What is not picked out here, the theme switch and the three zoom callbacks, goes on to the
  // canvas controls. A property added to the view's props ends up there as well unless it is named
  // in this list.
  const { host, canvas, colorInfo, theme, setCanvas, setTextArea, ...controls } = props;
  // Passed down as a property, so the canvas component gets the store itself and not just values
  // selected from it.
  const { store } = useSession();
  const format = usePaint((paint) => paint.format);
  const cursor = usePaint((paint) => paint.cursor);
  // The attribute made from this is left out when false, because React would write a false data
  // attribute as the text "false", and a style rule that tests for its presence would still match.
  const { isNarrow } = useRoom(host);
  // Hides the scrollbars as soon as the dropper is active, whereas the loupe also waits for colour
  // information.
  const isEyeDropping = usePaint((paint) => paint.color.eyeDropper.active);
  return (
    <div
      aria-busy={host.isOutdated}
      className={styles.editorContainer}
      data-narrow={isNarrow || undefined}
      data-paint-theme={theme}
      dir={host.rtl ? "rtl" : "ltr"}
    >
      {canvas && <Bars host={host} />}
      <div className={styles.topAlignRow}>
        {canvas && <ToolPalette className={styles.modeSelector} />}
        <div className={styles.controlsContainer}>
          <ScrollableCanvas canvas={canvas} className={styles.canvasContainer} hideScrollbars={isEyeDropping}>
            <PaperCanvas
              artBoard={artBoardOf(host)}
              bitmapResolution={host.bitmapResolution}
              canvasRef={setCanvas}
              cursor={cursor}
              fontInlineFn={host.fontInlineFn}
              format={format}
              image={host.image}
              imageFormat={host.imageFormat}
              imageId={host.imageId}
              rotationCenterX={host.rotationCenterX}
              rotationCenterY={host.rotationCenterY}
              stage={stageOf(host)}
              steps={host.steps}
              store={store}
              theme={theme}
              zoomLevelId={host.zoomLevelId}
            />
            <div className={styles.textLayer}>
              <textarea className={styles.textArea} ref={setTextArea} spellCheck={false} />
            </div>
            {isEyeDropping && colorInfo && !colorInfo.hideLoupe && (
              <div className={styles.colorPickerWrapper}>
                <EyeDropperLoupe colorInfo={colorInfo} theme={theme} />
              </div>
            )}
          </ScrollableCanvas>
          <CanvasControls {...controls} />
        </div>
      </div>
    </div>
  );
}
