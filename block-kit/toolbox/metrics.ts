import * as Blockly from "blockly/core";
import type { VerticalFlyout } from "./palette.ts";

type Region = Blockly.MetricsManager.ContainerRegion;

/** Tells the scroll bar how long the palette is, from its layout: measuring the drawing would cost a reflow each time. */
export class PaletteMetrics extends Blockly.MetricsManager {
  constructor(
    workspace: Blockly.WorkspaceSvg,
    private readonly palette: VerticalFlyout,
  ) {
    super(workspace);
  }

  override getContentMetrics(inWorkspaceUnits = false): Region {
    const scale = inWorkspaceUnits ? 1 : this.workspace_.scale;
    return { top: 0, left: 0, width: this.getViewMetrics().width, height: this.palette.contentHeight * scale };
  }

  override getScrollMetrics(inWorkspaceUnits = false): Region {
    const { scale } = this.workspace_;
    const view = this.getViewMetrics();
    const height = Math.max(this.palette.contentHeight * scale, this.palette.lastSectionTop * scale + view.height);
    const unit = inWorkspaceUnits ? scale : 1;
    return { top: 0, left: 0, width: view.width / unit, height: height / unit };
  }
}
