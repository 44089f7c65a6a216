export { BitmapAdapter, readPicture } from "./bitmap-adapter.ts";
export { hasCostumeDensity, markCostumeDensity } from "./density.ts";
export { fixForVanilla, loadSvgString, SvgElement, serializeSvgToString } from "./document.ts";
export { setDom } from "./dom.ts";
export { asUtf8 } from "./encoding.ts";
export {
  type CustomFont,
  convertFonts,
  familiesIn,
  fontFamilies,
  getStageFonts,
  inlineSvgFonts,
  loadDrawingLetters,
  needsFonts,
  setStageFonts,
} from "./fonts.ts";
export { type LetterFile, letterRule, lettersIn, loadLetters, setLetterFiles } from "./letters.ts";
export { cutLongLines } from "./long-lines.ts";
export { convertTexts } from "./old-texts.ts";
export { holdsPhotos } from "./photos.ts";
export { countRepeats } from "./repeats.ts";
export { completeRoot, getSvgOrigin, getSvgSize } from "./root-tag.ts";
export { DOMPurify, sanitizeSvg } from "./sanitize.ts";
export { completeDrawing, loadSvgImage } from "./svg-image.ts";
export { SVGRenderer } from "./svg-renderer.ts";
export { SvgSheet } from "./svg-sheet.ts";
