export type { Box } from "./box.ts";
export { Drawable, type DrawableChanges, getTexturePoint } from "./drawable.ts";
export { applyShapeEffects, EFFECTS, type EffectName, SHAPE_EFFECTS_MASK } from "./effects.ts";
export { LAYERS, type LayerName } from "./layers.ts";
export { Renderer } from "./renderer.ts";
export type { BubbleOptions } from "./skins/bubble-skin.ts";
export { CoordinateGridSkin } from "./skins/coordinate-grid-skin.ts";
export type { PenStyle } from "./skins/pen-skin.ts";
export { type ImagePixels, Skin } from "./skins/skin.ts";
