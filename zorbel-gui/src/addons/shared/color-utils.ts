import type { Colour } from "../api.ts";

interface Channels {
  /** 0 to 255. */
  r: number;
  g: number;
  b: number;
  /** 0 to 1. */
  a: number;
}
type Factors = Partial<Channels>;

export function parseHex(colour: Colour): Channels {
  const channel = (start: number) => Number.parseInt(colour.slice(start, start + 2), 16);
  return { r: channel(1), g: channel(3), b: channel(5), a: colour.length >= 9 ? channel(7) / 255 : 1 };
}

/** Factors may lead out of what a channel can hold. */
const digits = (value: number) =>
  Math.round(Math.min(255, Math.max(0, value)))
    .toString(16)
    .padStart(2, "0");
const write = (...channels: number[]): Colour => `#${channels.map(digits).join("")}`;

/** How bright a colour looks, 0 to 255. */
const luma = ({ r, g, b }: Channels) => 0.299 * r + 0.587 * g + 0.114 * b;

/** The text colour for a background. The threshold is a brightness, or a colour that stands for its own. */
export function textColor(
  colour: Colour,
  black: string = "#575e75",
  white: string = "#ffffff",
  threshold: number | Colour = 170,
): string {
  const limit = typeof threshold === "number" ? threshold : luma(parseHex(threshold));
  return luma(parseHex(colour)) > limit ? black : white;
}

/** So much brighter or darker than its ground a text has to be. Plain blocks have white texts on yellow. */
const LEGIBLE = 55;

/** The colour of a text: what the user has chosen, unless nobody could read it there. */
export function legibleOn(ground: Colour, wanted: Colour): Colour {
  return Math.abs(luma(parseHex(wanted)) - luma(parseHex(ground))) < LEGIBLE ? textColor(ground) : wanted;
}

export function multiply(colour: Colour, { r = 1, g = 1, b = 1, a = 1 }: Factors): Colour {
  const from = parseHex(colour);
  return write(from.r * r, from.g * g, from.b * b, from.a * a * 255);
}

/** Towards white: a factor of 1 keeps a channel, 0 makes it full. */
export function brighten(colour: Colour, { r = 1, g = 1, b = 1, a = 1 }: Factors): Colour {
  const from = parseHex(colour);
  const towards = (channel: number, factor: number) => (1 - factor) * 255 + factor * channel;
  return write(towards(from.r, r), towards(from.g, g), towards(from.b, b), towards(from.a * 255, a));
}

/** The colour that shows when one lies over another. */
export function alphaBlend(opaque: Colour, transparent: Colour): Colour {
  const [below, above] = [parseHex(opaque), parseHex(transparent)];
  const mix = (channel: "r" | "g" | "b") => (1 - above.a) * below[channel] + above.a * above[channel];
  return write(mix("r"), mix("g"), mix("b"));
}

/** Whether a text that somebody has typed is a colour. The "#" may be missing. */
export const isHex = (text: string): boolean => /^#?[0-9a-f]{3,8}$/i.test(text);

/** A typed colour as it is stored: with "#", in small letters, three digits doubled. What is none becomes black. */
export function normalizeHex(text: string): Colour {
  if (!isHex(text)) return "#000000";
  const digits = text.replace("#", "").toLowerCase();
  return `#${digits.length === 3 ? digits.replace(/./g, "$&$&") : digits}`;
}

export const removeAlpha = (colour: Colour): Colour => colour.slice(0, 7);

interface Hsv {
  h: number;
  s: number;
  v: number;
}

function toHsv(colour: Colour): Hsv {
  const { r, g, b } = parseHex(colour);
  const most = Math.max(r, g, b);
  const range = most - Math.min(r, g, b);
  const v = most / 255;
  if (range === 0) return { h: 0, s: 0, v };
  const below = (channel: number) => (most - channel) / range;
  let sector: number;
  if (r === most) sector = below(b) - below(g);
  else if (g === most) sector = 2 + below(r) - below(b);
  else sector = 4 + below(g) - below(r);
  return { h: (sector * 60) % 360, s: range / most, v };
}

function fromHsv({ h, s, v }: Hsv): Colour {
  if (s === 0) return write(v * 255, v * 255, v * 255);
  const hue = (((h % 360) + 360) % 360) / 60;
  const sector = Math.floor(hue);
  const part = hue - sector;
  const [p, q, t] = [v * (1 - s), v * (1 - s * part), v * (1 - s * (1 - part))];
  const channels = [
    [v, t, p],
    [q, v, p],
    [p, v, t],
    [p, q, v],
    [t, p, v],
    [v, p, q],
  ][sector];
  return write(...channels.map((channel) => channel * 255));
}

/** Each part is a number (degrees, then 0 to 1), or a colour that lends its own. A grey hue makes grey. */
export function makeHsv(hue: number | Colour, saturation: number | Colour, value: number | Colour): Colour {
  const own = <Name extends keyof Hsv>(part: number | Colour, name: Name) =>
    typeof part === "number" ? part : toHsv(part)[name];
  const isGrey = typeof hue === "string" && toHsv(hue).s === 0;
  return fromHsv({ h: own(hue, "h"), s: isGrey ? 0 : own(saturation, "s"), v: own(value, "v") });
}

/** A CSS filter that paints everything in one colour and keeps what is transparent. */
export function recolorFilter(colour: Colour): string {
  const { r, g, b } = parseHex(colour);
  const rows = [r, g, b].map((channel) => `0 0 0 0 ${channel / 255}`);
  // The address stands in double quotes, so the picture has single ones.
  const matrix = `<feColorMatrix color-interpolation-filters='sRGB' values='${rows.join(" ")} 0 0 0 1 0'/>`;
  return `url("data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'><filter id='recolor'>${matrix}</filter></svg>#recolor")`;
}
