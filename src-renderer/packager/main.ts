import { mount } from "svelte";
import type {} from "#packager/engine/assets/fetch-large-asset.ts";
import App from "./App.svelte";
import "./app.css";

// A page that was saved as one file carries what it would otherwise download.
const carried = document.querySelectorAll<HTMLElement>('script[type="q5-standalone-asset"]');
globalThis.__ASSETS__ = Object.fromEntries(
  [...carried].map((element) => [element.dataset.name!, element.textContent!]),
);
for (const element of carried) element.remove();

mount(App, { target: document.getElementById("app")! });
document.body.setAttribute("q5-loaded", "");
