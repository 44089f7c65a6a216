import { deselectEverything, selectedLeafItems } from "../../items/selection.ts";
import type { PaintSession } from "../../session/session.ts";
import type { PointPress } from "./point-tool.ts";

/** Pulls the handles of points. Those of a smooth point turn together unless Alt is held. */
export class HandleTool {
  private moved: "handleIn" | "handleOut" = "handleIn";
  private hasMoved = false;

  constructor(private readonly session: PaintSession) {}

  onMouseDown({ hit, multiselect }: PointPress): void {
    if (!multiselect) deselectEverything(this.session.clearSelectedItems);
    // The point with both of its handles.
    hit.segment.selected = true;
    this.moved = hit.type === "handle-in" ? "handleIn" : "handleOut";
  }

  onMouseDrag(event: paper.ToolEvent): void {
    const { moved } = this;
    const other = moved === "handleIn" ? "handleOut" : "handleIn";
    for (const item of selectedLeafItems()) {
      for (const segment of (item as paper.Path).segments ?? []) {
        if (!segment[moved].selected) continue;
        const turnsOther = !event.modifiers.alt && segment.isSmooth();
        segment[moved] = segment[moved].add(event.delta);
        if (turnsOther) segment[other] = segment[moved].normalize(-segment[other].length);
      }
    }
    this.hasMoved = true;
  }

  onMouseUp(): void {
    // The press has told of an empty selection.
    this.session.setSelectedItems();
    if (!this.hasMoved) return;
    this.hasMoved = false;
    this.session.onUpdateImage();
  }
}
