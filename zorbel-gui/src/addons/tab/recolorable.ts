/*
 * Gives an image its own src property in front of the browser's: setting it decodes the SVG to
 * text and draws it, and each call of the registered callback draws again from that unchanged
 * text.
 */
import { AddonHooks } from "../../lib/addon-hooks.ts";

const MARK = ";base64,";

const write = (svg: string) => `data:image/svg+xml;,${encodeURIComponent(svg)}`;

/** An image that takes the address of an SVG in base64 and shows its purple in the theme's colour. */
export function recolorable(): HTMLImageElement {
  const image = document.createElement("img");
  const source = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, "src")!;
  let svg = "";
  const draw = () => {
    const colour = (globalThis as { Recolor?: { primary: string } }).Recolor?.primary ?? "#855cd6";
    if (svg) source.set!.call(image, write(svg.replace(/#855cd6/gi, colour)));
  };
  Object.defineProperty(image, "src", {
    get: () => svg && write(svg),
    set(address: string) {
      const start = address.indexOf(MARK);
      if (start < 0) throw new Error("The picture has to be an SVG in base64.");
      // atob yields one character for each byte, so the bytes are rebuilt and read as UTF-8;
      // otherwise letters outside ASCII would break.
      const bytes = Uint8Array.from(atob(address.slice(start + MARK.length)), (byte) => byte.charCodeAt(0));
      svg = new TextDecoder().decode(bytes);
      draw();
    },
  });
  AddonHooks.recolorCallbacks.push(draw);
  return image;
}
