import { commitTextToRaster } from "../../bitmap/floating-selection.ts";
import { paintingLayer, rasterItem } from "../../canvas/layers.ts";
import { NO_TEXT_COLOR } from "../../colors/color-value.ts";
import { toColor } from "../../colors/gradient.ts";
import { highlightBoundsOf } from "../../items/highlights.ts";
import { hitOptions, isBoundsHandle } from "../../items/hit-test.ts";
import { isPointText } from "../../items/kinds.ts";
import { removeItem } from "../../items/remove-item.ts";
import { deselectEverything, selectedLeafItems } from "../../items/selection.ts";
import { markDirection } from "../../items/text-direction.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import { changeFont } from "../../store/fonts.ts";
import { BoundingBoxTool } from "../bounding-box/bounding-box-tool.ts";
import { NudgeTool } from "../bounding-box/nudge-tool.ts";
import { PointerTool } from "../pointer-tool.ts";
import { prepareTextColors } from "../prepare-colors.ts";
import { TextOverlay } from "./text-overlay.ts";

const TOLERANCE = 2;
/** A pause in writing as long as this ends an undo step. */
const TYPING_TIMEOUT_MILLIS = 1000;
/** Between a text and the dashed line around it, in canvas units. */
const TEXT_PADDING = 8;
const FONT_SIZE = 40;
const LEADING = 46.15;

const isEmpty = (text: paper.PointText): boolean => text.content.trim() === "";

/**
 * Writes texts. One is either being written, or selected and ready to be moved. In a bitmap costume it stays a text until
 * the next click beside it.
 */
export class TextTool extends PointerTool {
  readonly boundingBoxTool: BoundingBoxTool;
  private readonly overlay: TextOverlay;
  private textBox: paper.PointText | null = null;
  private state: "writing" | "selected" | null = null;
  /** The dashed line around the text. */
  private guide: paper.Item | null = null;
  /** When something was typed that no report has told of. */
  private lastInput: number | null = null;
  /** The costume has the text that is being written. */
  private isStored = false;

  constructor(
    private readonly isBitmap: boolean,
    private readonly session: PaintSession,
  ) {
    super();
    const mode = isBitmap ? "BIT_TEXT" : "TEXT";
    this.boundingBoxTool = new BoundingBoxTool(mode, session);
    this.overlay = new TextOverlay(session.textArea!, (event) => this.handleTextInput(event));
    const nudgeTool = new NudgeTool(mode, this.boundingBoxTool, session);
    this.onKeyDown = (event: paper.KeyEvent) => {
      if (this.state !== "writing") nudgeTool.onKeyDown(event);
      else if (event.key === "escape" && session.hearsKey(event.event)) this.endTextEdit();
    };
    this.onKeyUp = nudgeTool.onKeyUp;
  }

  private getHitOptions() {
    return hitOptions(TOLERANCE, (item) => isBoundsHandle(item) || item.selected);
  }
  private textAt(point: paper.Point): paper.PointText | null {
    const options = hitOptions(TOLERANCE, (item) => isPointText(item) && !item.data?.isHelperItem && !item.selected);
    return (paper.project.hitTestAll(point, options)[0]?.item as paper.PointText | undefined) ?? null;
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    const { textBox, state } = this;
    // Another costume may have come between the two presses.
    if (this.isDoubleClick && state === "selected" && textBox?.isInserted() && textBox.contains(event.point)) {
      this.endSelect();
      this.openText(textBox);
      return;
    }
    if (this.boundingBoxTool.onMouseDown(event, this.getHitOptions())) return;
    if (state === "writing") this.endTextEdit();
    else this.endSelect();
    const text = this.textAt(event.point);
    if (text) this.beginTextEdit(text);
    else if (state === "writing") this.beginSelect();
    else {
      this.commitText();
      this.beginTextEdit(this.makeText(event.point));
    }
  }

  private makeText(point: paper.Point): paper.PointText {
    // Nobody would see what is written without any.
    prepareTextColors(this.session, this.isBitmap);
    const { color, font, layout } = this.session.state;
    const text = new paper.PointText({ point, fontFamily: font, fontSize: FONT_SIZE, leading: LEADING, insert: false });
    text.justification = layout.rtl ? "right" : "left";
    const fill = toColor(color.fillColor.primary);
    text.fillColor = fill ?? new paper.Color(NO_TEXT_COLOR);
    if (!fill) {
      text.strokeColor = toColor(color.strokeColor.primary);
      text.strokeWidth = color.strokeWidth ?? 1;
    }
    paintingLayer().addChild(text);
    return text;
  }

  override handleMouseMove(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseMove(event, this.getHitOptions());
    const isOverText = this.textAt(event.point) !== null;
    paper.view.element.style.cursor = isOverText ? "text" : this.session.state.cursor;
  }
  /** Undo can select other things than texts, which are moved as well. */
  override handleMouseDrag(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseDrag(event);
  }
  override handleMouseUp(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseUp(event, this.getHitOptions());
  }

  /** Begins with everything marked, so that typing replaces it. */
  openText(text: paper.PointText): void {
    this.beginTextEdit(text);
    this.overlay.selectAll();
  }

  private beginTextEdit(text: paper.PointText): void {
    this.textBox = text;
    this.state = "writing";
    this.isStored = !isEmpty(text);
    this.session.setTextEditTarget(text.id);
    this.showFont(text);
    this.overlay.open(text);
    this.showGuide();
  }

  private showFont({ fontFamily }: paper.PointText): void {
    if (fontFamily !== this.session.state.font) this.session.dispatch(changeFont(fontFamily));
  }

  private showGuide(): void {
    this.guide?.remove();
    this.guide = highlightBoundsOf(this.textBox!, TEXT_PADDING);
    this.guide.dashArray = [4 / paper.view.zoom, 4 / paper.view.zoom];
  }

  private handleTextInput({ timeStamp }: Event): void {
    const text = this.textBox;
    if (this.state !== "writing" || !text) return;
    if (this.lastInput !== null && timeStamp - this.lastInput > TYPING_TIMEOUT_MILLIS) this.reportText(text);
    this.lastInput = timeStamp;
    text.content = markDirection(this.overlay.value);
    this.session.noteChange();
    this.followText();
  }

  /** The cursor and the dashed line keep to the text. */
  private followText(): void {
    if (this.state !== "writing" || !this.textBox) return;
    this.overlay.follow(this.textBox);
    this.showGuide();
  }

  /** A bitmap costume takes in what is selected, and undo selects the text again. */
  private reportText(text: paper.PointText): void {
    text.selected = true;
    this.session.onUpdateImage();
    text.selected = false;
    this.isStored = true;
    this.lastInput = null;
  }

  private endTextEdit(): void {
    const text = this.textBox;
    if (this.state !== "writing" || !text) return;
    this.state = null;
    this.guide?.remove();
    this.overlay.close();
    this.session.setTextEditTarget();
    if (isEmpty(text)) {
      removeItem(text);
      this.textBox = null;
      // What was written in the meantime may have been told, though no undo step knows of it.
      if (this.isStored || this.lastInput !== null) this.session.onUpdateImage(!this.isStored);
      this.lastInput = null;
    } else if (this.lastInput !== null) this.reportText(text);
  }

  private beginSelect(): void {
    if (!this.textBox) return;
    this.state = "selected";
    this.textBox.selected = true;
    this.session.setSelectedItems(this.isBitmap);
  }
  private endSelect(): void {
    deselectEverything(this.session.clearSelectedItems);
    this.state = null;
  }

  /** In a bitmap costume the text becomes pixels. It looks the same afterwards, which is no undo step. */
  private commitText(): void {
    const text = this.textBox;
    if (!this.isBitmap || !text?.isInserted()) return;
    commitTextToRaster(text, rasterItem());
    text.remove();
    this.textBox = null;
    this.session.onUpdateImage(true);
  }

  /** The user presses something outside of the canvas. */
  onTextEditCancelled(): void {
    if (this.state !== "writing") return;
    this.endTextEdit();
    this.beginSelect();
  }

  onViewBoundsChanged(): void {
    this.followText();
  }

  setFont(font: string): void {
    const texts = selectedLeafItems().filter(isPointText);
    for (const text of this.state === "writing" ? [...texts, this.textBox!] : texts) text.fontFamily = font;
    this.followText();
    if (texts.length > 0) this.session.setSelectedItems(this.isBitmap);
  }

  onSelectionChanged(items: readonly paper.Item[]): void {
    this.boundingBoxTool.onSelectionChanged(items);
    const [only] = items;
    if (this.textBox?.isInserted() || items.length !== 1 || !isPointText(only!)) return;
    // Undo has brought it back, or it was pasted.
    this.textBox = only;
    this.state = "selected";
    this.showFont(only);
  }

  override deactivateTool(): void {
    this.endTextEdit();
    // A drag that is under way has the text in hand.
    this.boundingBoxTool.deactivateTool();
    this.commitText();
    paper.view.element.style.cursor = this.session.state.cursor;
  }
}
