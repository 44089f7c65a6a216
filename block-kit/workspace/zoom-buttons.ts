/*
 * Draws three stacked image buttons beside a Blockly workspace and turns a press into a zoom about
 * the middle of the visible area. addZoomButtons stores the object on the workspace and gives its
 * group a separate svg layer; init registers it as positionable, and position places the group
 * from the metrics it is given. getBoundingRectangle reports the place last set there, so before
 * the first call it starts at 0, 0.
 */
import * as Blockly from "blockly/core";
import { svg } from "../fields/popup.ts";

const SIZE = 36;
const GAP = 8;
const MARGIN = 24;
const PICTURES = ["zoom-in", "zoom-out", "zoom-reset"];

/** Buttons at the lower edge of the code area: closer, farther, back to the start zoom. */
export class ZoomButtons implements Blockly.IPositionable {
  readonly id = "zoomControls";
  readonly svgGroup_: SVGElement;
  private top = 0;
  private left = 0;

  constructor(private readonly workspace: Blockly.WorkspaceSvg) {
    // The index ties each action to its picture in PICTURES and to its row; the rows start at y 0,
    // 44 and 88.
    const acts = [() => this.zoom(1), () => this.zoom(-1), () => this.reset()];
    const images = acts.map((act, index) => {
      const image = svg("image", { width: SIZE, height: SIZE, y: index * (SIZE + GAP) });
      image.addEventListener("pointerdown", (event) => {
        event.stopPropagation();
        event.preventDefault();
        act();
      });
      return image;
    });
    this.svgGroup_ = svg("g", { class: "blocklyZoom" }, ...images);
    this.showPictures();
  }

  showPictures(): void {
    for (const [index, image] of [...this.svgGroup_.children].entries()) {
      image.setAttribute("href", `${this.workspace.options.pathToMedia}${PICTURES[index]}.svg`);
    }
  }

  init(): void {
    this.workspace.getComponentManager().addComponent({
      component: this,
      weight: Blockly.ComponentManager.ComponentWeight.ZOOM_CONTROLS_WEIGHT,
      capabilities: [Blockly.ComponentManager.Capability.POSITIONABLE],
    });
  }

  private zoom(steps: number): void {
    const { viewWidth, viewHeight, absoluteLeft, absoluteTop } = this.workspace.getMetrics();
    this.workspace.zoom(absoluteLeft + viewWidth / 2, absoluteTop + viewHeight / 2, steps);
  }

  private reset(): void {
    const { startScale, scaleSpeed } = this.workspace.options.zoomOptions;
    // Blockly multiplies the scale by scaleSpeed to the power of the steps, so the logarithm gives
    // the way back: start 1, speed 1.2 and scale 1.44 make -2 steps.
    this.zoom(Math.log(startScale / this.workspace.scale) / Math.log(scaleSpeed));
  }

  position({ viewMetrics, absoluteMetrics }: Blockly.MetricsManager.UiMetrics): void {
    // Three buttons and two gaps make 124, so in a view 600 high with top 0 the group starts at
    // 600 - 124 - 24 = 452.
    const height = 3 * SIZE + 2 * GAP;
    this.top = absoluteMetrics.top + viewMetrics.height - height - MARGIN;
    this.left = this.workspace.RTL ? MARGIN : absoluteMetrics.left + viewMetrics.width - SIZE - MARGIN;
    this.svgGroup_.setAttribute("transform", `translate(${this.left}, ${this.top})`);
  }

  getBoundingRectangle(): Blockly.utils.Rect {
    return new Blockly.utils.Rect(this.top, this.top + 3 * (SIZE + GAP), this.left, this.left + SIZE);
  }

  dispose(): void {
    // The parent is the layer from addZoomButtons, so the whole layer goes, not just the group.
    this.svgGroup_.parentElement?.remove();
  }
}

export function addZoomButtons(this: Blockly.WorkspaceSvg): void {
  const buttons = new ZoomButtons(this);
  this.zoomControls_ = buttons as unknown as Blockly.ZoomControls;
  // A drawing of their own: that of the blocks moves as a whole while it scrolls.
  const layer = svg("svg", { class: "blocklyZoomLayer" }, buttons.svgGroup_);
  this.getParentSvg().after(layer);
}
