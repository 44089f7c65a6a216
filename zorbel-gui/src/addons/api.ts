import type { AddonTab } from "./tab/tab.ts";

/** Made of "#" and six or eight hexadecimal digits. */
export type Colour = string;

/** What a script of an add-on is called with. */
export interface AddonPublicAPI {
  global: typeof globalThis;
  console: Console;
  addon: { tab: AddonTab; settings: AddonSettings; self: AddonSelf };
  /** A text of the add-on in the user's language; "/" before the key looks among the texts of all add-ons. */
  msg: Translate;
  /** The same for use in markup. Values go in as they are. */
  safeMsg: Translate;
}

export type Translate = (key: string, values?: Record<string, string | number>) => string;

/** Sends "change" after a change of the add-on's settings or of its being on. */
export interface AddonSettings extends EventTarget {
  /** The user's value, or the default. Throws for a setting that the record does not name. */
  get(id: string): any;
}

/** Sends "disabled" when the add-on is switched off while it runs, and "reenabled" when it is on again. */
export interface AddonSelf extends EventTarget {
  readonly id: string;
  readonly disabled: boolean;
  /** A text that the add-on exports besides scripts and styles; the path begins with a slash. */
  getResource(path: string): string;
}

/** Called when the add-on starts. Nobody waits for its end. */
export type Userscript = (api: AddonPublicAPI) => unknown;

/** A style sheet with an id of its own is in the page once, however many add-ons have it. */
export type SharedStyle = readonly [id: string | number, css: string];

export type Userstyle = string | readonly SharedStyle[];

/** By the names that the add-on's record uses. */
export type AddonResources = Record<string, Userscript | Userstyle>;

/** What `index.ts` of an add-on exports. */
export interface AddonModule {
  resources: AddonResources;
}
