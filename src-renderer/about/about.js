/*
 * Fills the about page with the name and a list of facts from the main process, leaving out each
 * fact that is empty.
 */
import { text } from "./page.js";
import { APP_NAME } from "./product.js";

document.querySelector("h1").textContent = APP_NAME;
const info = await window.pqHost.getInfo();
for (const name of ["version", "distribution", "platform", "browser"]) {
  if (!info[name]) continue;
  const [label, value] = [document.createElement("dt"), document.createElement("dd")];
  label.textContent = text(name);
  value.textContent = info[name];
  document.querySelector("dl").append(label, value);
}
