import * as Blockly from "blockly/core";

/** Width of each view when it was last measured. */
const widths = new WeakMap<Blockly.WorkspaceSvg, number>();

/** Scripts that begin at the right keep their distance from there when the view becomes wider or narrower. */
export function installRightToLeft(): void {
  const { prototype } = Blockly.WorkspaceSvg;
  const { resize } = prototype;
  prototype.resize = function () {
    if (this.RTL && !this.isFlyout && this.rendered) {
      const width = this.getMetricsManager().getViewMetrics().width;
      const before = widths.get(this);
      // A hidden view has no width; it comes back with the one it had.
      if (width > 0) {
        widths.set(this, width);
        if (before) this.scrollX += width - before;
      }
    }
    resize.call(this);
  };
}
