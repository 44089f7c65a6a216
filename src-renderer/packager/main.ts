import { mount } from "svelte";
import { get } from "svelte/store";
import type {} from "#packager/engine/assets/fetch-large-asset.ts";
import { loadTexts } from "#packager/locales/index.ts";
import App from "./App.svelte";
import { forgetOldSettings } from "./state/kept-settings.ts";
import { localeStore } from "./state/stores.ts";
import "./app.css";

// A page that was saved as one file carries what it would otherwise download.
const carried = document.querySelectorAll<HTMLElement>('script[type="q5-standalone-asset"]');
globalThis.__ASSETS__ = Object.fromEntries(
  [...carried].map((element) => [element.dataset.name!, element.textContent!]),
);
for (const element of carried) element.remove();

// Nobody sees the page change its language.
await loadTexts(get(localeStore));
mount(App, { target: document.getElementById("app")! });
document.body.setAttribute("q5-loaded", "");
try {
  forgetOldSettings();
} catch {
  // The browser keeps nothing.
}
