/*
 * Fills the settings form from the main process and sends each change back as soon as it is made.
 */
import "./page.js";

const host = window.pqHost;
const find = (id) => document.getElementById(id);
const settings = await host.getSettings();

find("updates").hidden = !settings.hasUpdates;
find("updateChecker").value = settings.updateChecker;
find("updateChecker").addEventListener("change", ({ target }) => host.setSetting("updateChecker", target.value));

find("graphicsAcceleration").checked = settings.graphicsAcceleration;
find("graphicsAcceleration").addEventListener("change", async ({ target }) => {
  await host.setSetting("graphicsAcceleration", target.checked);
  // Compared with the value from when the page loaded, so switching back hides the notice again.
  find("restart-notice").hidden = target.checked === settings.graphicsAcceleration;
});

find("restart").addEventListener("click", () => host.restart());
find("data-folder").addEventListener("click", () => host.openDataFolder());
