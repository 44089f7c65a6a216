/*
 * Names the unreadable file and words its help for the distribution, if known.
 */
import { text } from "./page.js";

const { path, distribution } = await window.pqHost.getInfo();
document.getElementById("path").textContent = path;
document.getElementById("help").textContent = distribution ? text("help-distribution", { distribution }) : text("help");
