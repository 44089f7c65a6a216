// The paint editor without the program around it, for developers and for page tests.
// Address: ?format=bitmap&theme=dark&rtl&locale=ar&size=632x708
// In the costume tab the editor has 632 by 708 pixels of a window of 1280 by 800.

import messages from "virtual:english-messages";
import hebrew from "@fontsource/open-sans/files/open-sans-hebrew-400-normal.woff2?inline";
import sansSerif from "@fontsource/open-sans/files/open-sans-latin-400-normal.woff2?inline";
import { useSyncExternalStore } from "react";
import { createRoot } from "react-dom/client";
import { IntlProvider } from "react-intl";
import { Provider } from "react-redux";
import { combineReducers, createStore } from "redux";
import * as floating from "../src/bitmap/floating-selection.ts";
import * as floodFill from "../src/bitmap/flood-fill.ts";
import * as pixels from "../src/bitmap/pixels.ts";
import { importing } from "../src/canvas/importing.ts";
import * as layers from "../src/canvas/layers.ts";
import { drawingContext } from "../src/canvas/raster-context.ts";
import { paintHooks } from "../src/hooks.ts";
import PaintEditor, { ZorbelPaintReducer } from "../src/index.ts";
import * as highlights from "../src/items/highlights.ts";
import * as selection from "../src/items/selection.ts";
import paper from "../src/paper.ts";
import type { PaintHost } from "../src/session/host.ts";
import { mounted, type PaintSession } from "../src/session/session.ts";

const helpers = { paintHooks, ...floating, ...floodFill, ...pixels, ...layers, ...highlights, ...selection };

const options = new URLSearchParams(location.search);
const isDark = options.get("theme") === "dark";
const container = document.getElementById("app")!;
const [width, height] = options.get("size")?.split("x") ?? [];
if (width) Object.assign(container.style, { width: `${width}px`, height: `${height}px` });
document.documentElement.classList.toggle("dark", isDark);

/** All letters have this font: those of a machine differ in size, and may lack some scripts. */
const fontRules = `@font-face{font-family:"Sans Serif";src:url("${sansSerif}")}
  @font-face{font-family:"Sans Serif";src:url("${hebrew}");unicode-range:U+590-5FF}`;
document.head.append(Object.assign(document.createElement("style"), { textContent: fontRules }));
await document.fonts.load('1px "Sans Serif"', "aא");

export type Report = Parameters<PaintHost["onUpdateImage"]>;

const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="90" viewBox="0 0 120 90">
  <rect x="10" y="10" width="60" height="50" fill="#4c97ff" stroke="#3373cc" stroke-width="4"/>
  <circle cx="80" cy="55" r="28" fill="#ffab19"/></svg>`;

function bitmap(): string {
  const canvas = document.createElement("canvas");
  [canvas.width, canvas.height] = [200, 120];
  const context = canvas.getContext("2d")!;
  context.fillStyle = "#59c059";
  context.fillRect(0, 0, 200, 120);
  context.clearRect(40, 40, 60, 40);
  return canvas.toDataURL();
}

const store = createStore(combineReducers({ zorbelPaint: ZorbelPaintReducer }));
let costume: Partial<PaintHost> =
  options.get("format") === "bitmap"
    ? { image: bitmap(), imageFormat: "png", rotationCenterX: 100, rotationCenterY: 60 }
    : { image: drawing, imageFormat: "svg", rotationCenterX: 60, rotationCenterY: 45 };
costume = { imageId: "first", zoomLevelId: "sprite", name: "costume1", ...costume };
let mounts = 0;
const listeners = new Set<() => void>();

/** What a page test works with. */
const page = {
  paper,
  store,
  /** Functions of the editor that tests call by themselves. */
  helpers,
  /** Every version that the editor has handed over. */
  reports: [] as Report[],
  get paint() {
    return store.getState().zorbelPaint;
  },
  /** The editor that is shown. */
  get session(): PaintSession {
    return mounted.session!;
  },
  /** Resolves once the costume that was handed in last is there, and the view shows it. */
  async whenOpen(): Promise<void> {
    // Not by frames, which a busy machine shows few of.
    const turn = () => new Promise((done) => setTimeout(done));
    do await turn();
    while (importing.current);
    await turn();
  },
  /** Draws into the bitmap costume as a tool would. */
  drawInto: (draw: (context: CanvasRenderingContext2D) => void) => draw(drawingContext(layers.rasterItem())),
  /** An SVG as the stage shows it, which gives texts without a font the usual one. */
  inlineFonts: (svg: string) =>
    svg.replace(/<svg([^>]*)>/, (_, rest) => {
      const font = rest.includes("font-family") ? "" : ' font-family="Sans Serif"';
      return `<svg${font}${rest}><style>${fontRules}</style>`;
    }),
  /** Closes the editor and opens it again, as a change of tabs does. */
  remount() {
    mounts++;
    for (const listener of listeners) listener();
  },
  /** Hands in another costume, or other settings. */
  show(changes: Partial<PaintHost>) {
    costume = { ...costume, ...changes };
    for (const listener of listeners) listener();
  },
};
export type PaintPage = typeof page;
declare global {
  var paintPage: PaintPage;
}
globalThis.paintPage = page;

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function Page() {
  const shown = useSyncExternalStore(subscribe, () => costume);
  const key = useSyncExternalStore(subscribe, () => mounts);
  return (
    <PaintEditor
      key={key}
      theme={isDark ? "dark" : "light"}
      rtl={options.has("rtl")}
      locale={locale}
      fontInlineFn={async (svg) => page.inlineFonts(svg)}
      {...shown}
      onUpdateImage={(...report) => page.reports.push(report)}
      onUpdateName={(name) => page.show({ name })}
    />
  );
}

const translations = import.meta.glob<Record<string, string>>("../../zorbel-gui/src/lib/locales/messages/*.json", {
  import: "default",
});
const locale = options.get("locale") ?? "en";
const translated = await translations[`../../zorbel-gui/src/lib/locales/messages/${locale}.json`]?.();

createRoot(container).render(
  // Of many languages the browser cannot write the numbers, and then the formatter has English.
  <IntlProvider locale="en" messages={{ ...messages, ...translated }}>
    <Provider store={store}>
      <Page />
    </Provider>
  </IntlProvider>,
);
