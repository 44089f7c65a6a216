import { textsOf } from "../l10n/index.ts";
import { settings } from "../settings.ts";
import { AppWindow, type AppWindowOptions } from "./app-window.ts";

const WIDTH = 460;

/** A window with one of the small pages. Its height follows the page. */
export abstract class SmallWindow extends AppWindow {
  constructor(kind: string, options: Partial<AppWindowOptions> = {}) {
    super({ kind, address: `pq-${kind}://./`, size: { width: WIDTH, height: 240 }, ...options });
  }

  /** The page's texts, without its name before them. */
  override bridgeValues(): Record<string, unknown> {
    const locale = settings.get("locale");
    const start = `${this.options.kind}.`;
    const own = Object.entries(textsOf(locale)).filter(([id]) => id.startsWith(start));
    return { locale, strings: Object.fromEntries(own.map(([id, text]) => [id.slice(start.length), text])) };
  }

  protected operations(): Record<string, (...args: never[]) => unknown> {
    return {};
  }
}
