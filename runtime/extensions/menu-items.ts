import type { Runtime } from "../engine/runtime.ts";
import { createLogger } from "../util/logger.ts";
import { settledWithin } from "../util/settled-within.ts";
import type { ExtensionInfo, MenuItem } from "./api.ts";
import type { ExtensionHost } from "./host.ts";

const log = createLogger("vm");

/** How long an extension may take to fill its menus before its blocks appear, in milliseconds. */
const longestQuestion = 1000;

/** More would hold up the editor when the menu opens. */
const MOST_ITEMS = 20_000;

/** The entries of menus that extensions make up at each opening. */
export class MenuItems {
  readonly #runtime: Runtime;
  /** What was said last, by function: one in a sandbox answers only after the menu is open. */
  readonly #last = new WeakMap<ExtensionHost, Map<string, readonly MenuItem[]>>();

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
  }

  #lastOf(host: ExtensionHost): Map<string, readonly MenuItem[]> {
    const last = this.#last.get(host) ?? new Map<string, readonly MenuItem[]>();
    this.#last.set(host, last);
    return last;
  }

  /** Settles when the answer is there. */
  #ask(host: ExtensionHost, name: string): Promise<void> | undefined {
    const last = this.#lastOf(host);
    const keep = (items: unknown) => {
      if (Array.isArray(items)) last.set(name, items.slice(0, MOST_ITEMS));
    };
    const fail = (error: unknown) => log.warn(`the menu ${name} of an extension has no entries`, error);
    try {
      const items = host.call(name, [this.#runtime.getEditingTarget()?.id]);
      if (!Array.isArray(items)) return Promise.resolve(items).then(keep, fail);
      keep(items);
    } catch (error) {
      fail(error);
    }
    return undefined;
  }

  read(host: ExtensionHost, name: string): readonly MenuItem[] {
    void this.#ask(host, name);
    return this.#lastOf(host).get(name) ?? [];
  }

  /** Blocks begin with the first entries of their menus, so those have to be there before them. */
  async prepare(host: ExtensionHost, info: ExtensionInfo | null): Promise<void> {
    const names = Object.values(info?.menus ?? {}).flatMap((menu) => {
      const items = typeof menu === "object" && menu !== null && "items" in menu ? menu.items : menu;
      return typeof items === "string" ? [items] : [];
    });
    if (names.length === 0) return;
    await settledWithin(longestQuestion, Promise.all(names.map((name) => this.#ask(host, name))));
  }
}
