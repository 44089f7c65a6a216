import { svg } from "../fields/popup.ts";

const DARK = "#33293f";
const LIGHT = "#ffffff";
const IRIS = "#12a594";

const dot = (x: number, y: number, radius: number): string =>
  `M${x - radius},${y}a${radius},${radius} 0 1,1 ${2 * radius},0a${radius},${radius} 0 1,1 ${-2 * radius},0z`;
const both = (y: number, radius: number, shift = 0): string => dot(30 + shift, y, radius) + dot(62 + shift, y, radius);

/** Whether light lines can be seen better on it. */
function isDark(colour: string): boolean {
  const [red, green, blue] = [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16));
  return 0.299 * red + 0.587 * green + 0.114 * blue < 90;
}

/**
 * The face of a striped cat on the hat with ears, whose right ear has a folded tip. Each part has its colour as an
 * attribute of its own, so that pictures of scripts find it there.
 */
export class Face {
  /** Insides of the ears, and stripes. */
  private readonly marks = svg("path", {
    d:
      "M13.6,-18l1.3,-7.6c0.2,-1.2 1.4,-1.6 2.3,-0.8l6.9,6.1z" +
      "M71.6,-28.6c3.2,-2.9 7.8,-2.2 8.6,2.2l0.9,6.2c-4.6,1 -8.6,-2.3 -9.5,-8.4z" +
      "M44.7,-22.3h2.6l-0.6,5.4c-0.1,0.9 -1.3,0.9 -1.4,0zM38.4,-21.9l2.5,-0.2l0.5,3.9c0.1,0.9 -1,1.1 -1.4,0.3z" +
      "M53.6,-21.9l-2.5,-0.2l-0.5,3.9c-0.1,0.9 1,1.1 1.4,0.3z",
  });
  private readonly eyes = svg("path", { d: both(-9, 5), fill: LIGHT });
  private readonly nose = svg("path", {
    class: "blocklyFaceNose",
    d: "M43.9,-7h4.2c1.3,0 1.7,1.2 0.9,2l-2.1,1.9c-0.5,0.5 -1.3,0.5 -1.8,0l-2.1,-1.9c-0.8,-0.8 -0.4,-2 0.9,-2z",
  });
  private readonly lines = svg("path", {
    class: "blocklyFaceLines",
    d: "M41.4,-1.6c0.8,2.3 4,2.3 4.6,0c0.6,2.3 3.8,2.3 4.6,0M22.5,-2.6l-7,-1M22.7,0l-6.8,1.1M69.5,-2.6l7,-1M69.3,0l6.8,1.1",
    fill: "none",
    "stroke-linecap": "round",
  });
  readonly group = svg(
    "g",
    { class: "blocklyFace", "pointer-events": "none" },
    this.marks,
    this.eyes,
    svg(
      "g",
      { class: "blocklyFacePupils" },
      svg("path", { d: both(-9, 3.4), fill: IRIS }),
      svg("path", { d: both(-9, 2), fill: DARK }),
      svg("path", { d: both(-10, 0.9, 1), fill: LIGHT }),
    ),
    this.nose,
    this.lines,
  );

  /** In the colours of its block. */
  paint(colour: string, border: string): void {
    const line = isDark(colour) ? LIGHT : DARK;
    this.marks.setAttribute("fill", border);
    this.eyes.setAttribute("stroke", border);
    this.nose.setAttribute("fill", line);
    this.lines.setAttribute("stroke", line);
  }
}
