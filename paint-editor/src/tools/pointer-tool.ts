import { pointsWithinTolerance } from "../geometry/constrain.ts";
import paper from "../paper.ts";

const DOUBLE_CLICK_MILLIS = 250;
/** How far apart the presses of a double click can be, in pixels of the screen. */
const DOUBLE_CLICK_DISTANCE = 6;

const isMainButton = ({ event }: paper.ToolEvent): boolean => !event.button;

/**
 * A tool that follows the main button or a finger. Its handlers are not called for other buttons, and a drag or a release
 * never comes without a press.
 */
export abstract class PointerTool extends paper.Tool {
  /** Something is being dragged, or at least pressed. */
  active = false;
  /** The press that is handled followed closely upon another one. */
  protected isDoubleClick = false;
  private lastPress: { time: number; point: paper.Point } | null = null;
  /** Where the pointer was when a handler was last called. */
  private handledPoint: paper.Point | null = null;

  constructor() {
    super();
    this.onMouseDown = (event: paper.ToolEvent) => {
      if (!isMainButton(event)) return;
      const press = { time: event.timeStamp, point: event.point };
      const { lastPress } = this;
      this.isDoubleClick =
        !!lastPress &&
        press.time - lastPress.time < DOUBLE_CLICK_MILLIS &&
        pointsWithinTolerance(press.point, lastPress.point, DOUBLE_CLICK_DISTANCE);
      this.lastPress = press;
      this.handledPoint = event.point;
      this.active = true;
      this.handleMouseDown(event);
    };
    this.onMouseMove = (event: paper.ToolEvent) => {
      // The library tells of moves beside the canvas as well.
      if (paper.view.bounds.contains(event.point)) this.handleMouseMove(event);
    };
    this.onMouseDrag = (event: paper.ToolEvent) => {
      // The browser also tells of moves by less than a pixel, which would make an edit of a click.
      if (!this.active || event.point.equals(this.handledPoint!)) return;
      this.handledPoint = event.point;
      this.handleMouseDrag(event);
    };
    this.onMouseUp = (event: paper.ToolEvent) => {
      if (!this.active || !isMainButton(event)) return;
      // A quick hand lets go before the browser has told of any way.
      if (!event.point.equals(this.handledPoint!)) this.handleMouseDrag(event);
      this.active = false;
      this.handleMouseUp(event);
    };
  }

  abstract handleMouseDown(event: paper.ToolEvent): void;
  abstract handleMouseDrag(event: paper.ToolEvent): void;
  abstract handleMouseUp(event: paper.ToolEvent): void;
  /** The pointer moves without a press. */
  handleMouseMove(_event: paper.ToolEvent): void {}
  /** The pointer has left the canvas without a press: takes away what is shown under it. */
  handleMouseLeave(): void {}
  /** Takes away what the tool shows on the canvas. */
  abstract deactivateTool(): void;
}
