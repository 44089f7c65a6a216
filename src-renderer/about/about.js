import { text } from "./page.js";

const info = await window.pqHost.getInfo();
for (const name of ["version", "distribution", "platform", "browser"]) {
  if (!info[name]) continue;
  const [label, value] = [document.createElement("dt"), document.createElement("dd")];
  label.textContent = text(name);
  value.textContent = info[name];
  document.querySelector("dl").append(label, value);
}
