/*
 * Gathers the pointer positions of a drag in one path, which stays in the guide layer until the
 * release smooths it, moves it to the painting layer and reports the change.
 */
import { guideLayer, paintingLayer } from "../canvas/layers.ts";
import paper from "../paper.ts";

/** Draws plain lines, until the brush is there. */
export class PenTool extends paper.Tool {
  size = 10;
  color: string | null = null;
  private path: paper.Path | null = null;

  constructor(private readonly onUpdateImage: () => void) {
    super();
    this.onMouseDown = this.handleMouseDown;
    this.onMouseDrag = this.handleMouseDrag;
    this.onMouseUp = this.handleMouseUp;
  }

  handleMouseDown(event: paper.ToolEvent): void {
    // Size and colour are read only here, so changing them during a stroke affects the next one.
    this.path = new paper.Path({ segments: [event.point], strokeWidth: this.size, strokeCap: "round", insert: false });
    this.path.strokeColor = this.color ? new paper.Color(this.color) : null;
    // The drawing itself needs no redrawing while the line grows beside it.
    guideLayer().addChild(this.path);
  }

  handleMouseDrag(event: paper.ToolEvent): void {
    this.path?.add(event.point);
  }

  handleMouseUp(event: paper.ToolEvent): void {
    if (!this.path) return;
    this.path.add(event.point);
    // Fits curves through the gathered points, so the last one has to be added before.
    this.path.simplify(1);
    paintingLayer().addChild(this.path);
    this.path = null;
    this.onUpdateImage();
  }

  deactivateTool(): void {
    this.path?.remove();
    this.path = null;
  }
}
