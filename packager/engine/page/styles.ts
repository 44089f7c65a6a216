/*
 * Writes the style sheet of the packaged page as one text. The checked colours are put into fixed
 * rules, and the cursor and a stretched loading picture are read through the adapter as addresses,
 * which is why the work is asynchronous. The author's own styles come last, so they win over the
 * rules above them at equal weight.
 */
import { getAdapter } from "../adapter.ts";
import { darkenColor } from "../colours.ts";
import type { PackagingOptions } from "../options.ts";
import { coloursOf } from "./settings.ts";

/** An address inside a style sheet. The type of a file may hold anything. */
const cssAddress = (url: string): string =>
  `url(${url.replace(/["'()\\<>\s]/g, (mark) => `%${mark.charCodeAt(0).toString(16).padStart(2, "0")}`)})`;

/** The value of `cursor` for the stage. */
export async function generateCursor({ cursor }: PackagingOptions): Promise<string> {
  // Types other than "custom" and "none" end as `auto`.
  if (cursor.type !== "custom") return cursor.type === "none" ? "none" : "auto";
  // A custom cursor without a picture counts as the usual one instead of failing.
  if (!cursor.custom) return "auto";
  const url = await getAdapter().readAsURL(cursor.custom, "custom cursor");
  // Anything that gives no number becomes 0, so a centre of "12" and "abc" turns into `12 0`. The
  // closing `auto` is required by CSS: without a keyword after the address the whole declaration
  // would be dropped.
  return `${cssAddress(url)} ${Number(cursor.center.x) || 0} ${Number(cursor.center.y) || 0}, auto`;
}

async function loadingBackground({ loadingScreen: { image, imageMode } }: PackagingOptions): Promise<string> {
  // Only the stretched mode is drawn by the sheet; otherwise the empty text leaves just a blank
  // line in it.
  if (!image || imageMode !== "stretch") return "";
  const url = await getAdapter().readAsURL(image, "stretched loading screen");
  // An address without quotes would end at a bracket or a space, so cssAddress writes such marks
  // as percent codes: `)` becomes `%29`, and a line feed `%0a` with its leading zero.
  return `#loading { background-image: ${cssAddress(url)}; background-repeat: no-repeat; background-size: contain; background-position: center; }`;
}

/** What the author adds may say anything but the end of the sheet. */
const authorStyles = ({ custom }: PackagingOptions): string => custom.css.replace(/<(?=\/style)/gi, "\\3c ");

/** Safari and the web view of macOS know `user-select` by its old name alone. */
export async function pageStyles(options: PackagingOptions): Promise<string> {
  const { accent, background, foreground, list, variable } = coloursOf(options);
  // The button rules append two hexadecimal digits to the accent as its opacity: `#rrggbb` becomes
  // `#rrggbb26`, about 15 per cent, or `#rrggbb59`, about 35. This works only with colours of six
  // digits. In the author's styles `</style` turns into `\3c /style`, which CSS reads as the same
  // mark but HTML does not take for a closing tag.
  return `
body { margin: 0; overflow: hidden; background: ${background}; color: ${foreground}; font-family: sans-serif; }
body.is-fullscreen, body::backdrop { background: ${background}; }
[hidden] { display: none !important; }
#app, #loading, #error, #launch { position: absolute; inset: 0; }
.screen { display: flex; flex-direction: column; align-items: center; justify-content: center; background-color: ${background}; cursor: default; text-align: center; -webkit-user-select: none; user-select: none; }
#launch { background-color: rgb(0 0 0 / 70%); cursor: pointer; outline: none; }
.green-flag { box-sizing: border-box; width: 80px; height: 80px; padding: 16px; border: 3px solid white; border-radius: 50%; background: rgb(255 255 255 / 75%); }
#launch.was-left:focus-visible .green-flag { box-shadow: 0 0 0 4px ${accent}; }
#loading noscript, .loading-text { flex-shrink: 0; margin: 0 0 16px; font-size: 36px; font-weight: normal; }
#loading { padding: 12px 0; }
.loading-text { box-sizing: border-box; max-width: 100%; padding: 0 12px; overflow-wrap: anywhere; }
.loading-image { display: flex; justify-content: center; min-height: 0; max-width: 100%; margin: 0 0 16px; }
.loading-image img { min-width: 0; max-width: 100%; max-height: 100%; object-fit: contain; }
.progress-bar-outer { flex-shrink: 0; box-sizing: border-box; width: 200px; max-width: 200px; height: 10px; border: 1px solid currentcolor; }
.progress-bar-inner { width: 0; height: 100%; background: currentcolor; }
${await loadingBackground(options)}
#error { justify-content: flex-start; overflow: auto; }
#error h1 { margin-top: auto; }
#error details { margin-bottom: auto; padding: 0 16px; }
#error-message, #error-stack { max-width: 600px; font-family: monospace; overflow-wrap: anywhere; white-space: pre-wrap; -webkit-user-select: text; user-select: text; }
#error-stack { max-height: 200px; overflow: auto; text-align: left; }
.control-button { box-sizing: border-box; width: 2rem; height: 2rem; margin: 0.5rem 0; padding: 0.375rem; border: none; border-radius: 4px; cursor: pointer; -webkit-user-select: none; user-select: none; }
.control-button-highlight:hover { background: ${accent}26; }
.control-button-highlight.active { background: ${accent}59; }
.fullscreen-button { background: white; }
.standalone-fullscreen-button { position: absolute; top: 0; right: 0; width: 16px; height: 16px; padding: 4px; border-radius: 0 0 0 4px; background: rgb(0 0 0 / 50%); cursor: pointer; }
.sc-canvas { cursor: ${await generateCursor(options)}; }
.sc-monitor-root[data-opcode^="data_"] .sc-monitor-value-color { background-color: ${variable}; }
.sc-monitor-row-value-outer { background-color: ${list}; }
.sc-monitor-row-value-editing { background-color: ${darkenColor(list)}; }
${authorStyles(options)}
`;
}
