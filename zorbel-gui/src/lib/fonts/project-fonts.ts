import { useEffect, useState } from "react";
import type { FontManager } from "#runtime/fonts/font-manager.ts";
import { setPictureFonts } from "../costume-url.ts";
import { guiLog } from "../log.ts";

/** Lets the page draw with the fonts that the open project brings along: in the paint editor and on tiles. */
export function showProjectFonts(fontManager: FontManager): void {
  let faces: FontFace[] = [];
  const update = () => {
    for (const face of faces) document.fonts.delete(face);
    const fonts = fontManager.getFonts();
    faces = fonts.flatMap(({ data, name }) => (data ? [new FontFace(name, data as Uint8Array<ArrayBuffer>)] : []));
    setPictureFonts(fonts);
    for (const face of faces) {
      document.fonts.add(face);
      face.load().catch((error) => guiLog.warn("A font of the project cannot be read:", face.family, error));
    }
  };
  fontManager.on("change", update);
}

/** The fonts of the project, as they are now. */
export function useProjectFonts(fontManager: FontManager) {
  const [fonts, setFonts] = useState(() => fontManager.getFonts());
  useEffect(() => {
    const update = () => setFonts(fontManager.getFonts());
    fontManager.on("change", update);
    return () => {
      fontManager.off("change", update);
    };
  }, [fontManager]);
  return fonts;
}
