/*
 * Shows what `pqHost` tells about an update and answers a click by calling the host's method named
 * like the button; `unsafe` selects other texts and hides "ignore".
 */
import { text } from "./page.js";

const host = window.pqHost;
const find = (id) => document.getElementById(id);
const info = await host.getInfo();
const ending = info.unsafe ? "-unsafe" : "";

find("title").textContent = text(`title${ending}`);
find("message").textContent = text(`message${ending}`, info);
find("ignore").hidden = info.unsafe;
for (const action of ["ignore", "later", "download"]) {
  find(action).addEventListener("click", () => host[action]());
}
find("download").focus();
