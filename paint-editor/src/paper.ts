import scope from "paper/dist/paper-core.js";

const style = scope.Style.prototype as unknown as { _getCanvasFont(): string };
const { _getCanvasFont } = style;
/** Writes all names in quotes but single words, of which this one would be the browser's own font with serifs. */
style._getCanvasFont = function () {
  return _getCanvasFont.call(this).replace(/ Serif(?=,|$)/, ' "Serif"');
};

/** Drawings that are opened or undone have numbers of five digits. A colour has the same text before and after. */
const color = scope.Color.prototype;
const { toCSS } = color;
color.toCSS = function (hex) {
  return toCSS.call(this, hex).replace(/[\d.]+(?=\)$)/, (alpha) => String(Number(Number(alpha).toFixed(5))));
};

/** Of an image the library records and copies all but this, and undo and copies would show sharp pixels blurred. */
const raster = scope.Raster.prototype as unknown as {
  _serializeFields: Record<string, unknown>;
  copyContent(this: paper.Raster, source: paper.Raster): void;
};
raster._serializeFields.smoothing = "low";
const { copyContent } = raster;
raster.copyContent = function (source) {
  copyContent.call(this, source);
  this.smoothing = source.smoothing;
};

/** The vector library's one scope. Types such as `paper.Path` are global; import this for values only. */
export default scope;

// Scripts in the page find it under its own name.
(globalThis as { paper?: unknown }).paper = scope;
