import type { Target } from "#runtime/model/target.ts";
import { getSvgOrigin, getSvgSize } from "#runtime/svg/index.ts";

export interface SvgIssue {
  line: 1;
  message: string;
}

/** Without the bytes of photos, over which searching and parsing would take seconds. */
const withoutPhotos = (svg: string): string => svg.replace(/(data:image\/[\w.+-]+;base64,)[A-Za-z\d+/=\s]+/g, "$1");

const parse = (svg: string): Document => new DOMParser().parseFromString(withoutPhotos(svg), "image/svg+xml");

const refusals: readonly [test: (svg: string) => boolean, message: string][] = [
  [(svg) => svg === "", "SVG content is empty."],
  [(svg) => !/^<svg[\s>]/i.test(svg) && !svg.includes("<svg"), "Costume file must contain an <svg> root element."],
  [(svg) => /<(?:[\w.-]+:)?script[\s/>]/i.test(svg), "SVG <script> elements are not allowed."],
  [(svg) => /\son[a-z]+\s*=/i.test(svg), "SVG event handler attributes such as onclick are not allowed."],
  [
    (svg) => /href\s*=\s*["']https?:\/\//i.test(svg),
    "Remote image links are not allowed; use data: images inside SVG.",
  ],
];

/** Why a text cannot become a costume; nothing when it can. */
export function validateSvgMarkup(text: string): SvgIssue[] {
  const svg = withoutPhotos(text).trim();
  const messages = refusals.filter(([test]) => test(svg)).map(([, message]) => message);
  if (svg !== "") {
    const error = parse(svg).querySelector("parsererror");
    if (error) messages.push(error.textContent?.trim().slice(0, 300) || "Invalid SVG XML.");
  }
  return messages.map((message) => ({ line: 1, message }));
}

const SHARES = /(\s(?:width|height)\s*=\s*["']\s*[\d.]+)%/gi;

/** As the stage draws it; nothing for a drawing that does not tell. */
export function parseSvgSize(svg: string): { width: number; height: number } | null {
  // A share of something that the drawing does not name either counts by its number.
  for (const text of [svg, svg.replace(SHARES, "$1")]) {
    const [width, height] = getSvgSize(text, [0, 0]);
    if (width && height) return { width, height };
  }
  return null;
}

/** Takes away what models put around a drawing, and mends signs that XML does not know. */
export function normalizeSvgText(text: string): string {
  let svg = text.trim();
  const fenced = /^```(?:svg|xml)?\s*([\s\S]*?)\s*```$/i.exec(svg);
  if (fenced) svg = fenced[1]!;
  const start = svg.search(/<svg[\s>]/i);
  const end = svg.toLowerCase().lastIndexOf("</svg>");
  if (start > 0 && end > start) svg = svg.slice(start, end + "</svg>".length);
  return withNamespaces(
    svg.replace(/&nbsp;/gi, "&#160;").replace(/&(?!(?:amp|lt|gt|quot|apos|#\d+|#x[\da-f]+);)/gi, "&amp;"),
  );
}

/** Without these, or in capitals, a drawing shows nothing. Models write so, as pages may. */
export function withNamespaces(text: string): string {
  const svg = text.replace(/<(\/?)SVG(?=[\s/>])/gi, "<$1svg");
  return svg.replace(/<svg(?=[\s>])[^>]*/, (root) => {
    const head = "<svg";
    const own = /\sxmlns\s*=/i.test(root) ? "" : ' xmlns="http://www.w3.org/2000/svg"';
    const links = /\sxmlns:xlink\s*=/i.test(root) || !/\sxlink:/i.test(svg);
    return `${head}${own}${links ? "" : ' xmlns:xlink="http://www.w3.org/1999/xlink"'}${root.slice(head.length)}`;
  });
}

/** The point of a drawing that stands on the sprite's place. */
export function _inferSvgRotationCenter(
  target: Target | null,
  svg: string,
  fallback?: readonly [number, number],
): [x: number, y: number] {
  const size = parseSvgSize(svg);
  const [left, top] = getSvgOrigin(svg);
  if (size) return [left + size.width / 2, top + size.height / 2];
  if (target?.isStage) return [target.runtime.stageWidth / 2, target.runtime.stageHeight / 2];
  return fallback?.every(Number.isFinite) ? [...fallback] : [0, 0];
}

/** What a spot of one drawing is called in the next, whose coordinates may begin elsewhere. */
export function sameSpot([x, y]: readonly [number, number], former: string, next: string): [x: number, y: number] {
  const [[oldLeft, oldTop], [left, top]] = [getSvgOrigin(former), getSvgOrigin(next)];
  return [x - oldLeft + left, y - oldTop + top];
}
