/*
 * Sets a workspace's grid to the chosen spacing and turns snapping on. The function it returns
 * takes back the listener, the spacing and the snapping.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { withWorkspace } from "../../shared/with-workspace.ts";

function userscript({ addon: { settings, tab } }: AddonPublicAPI): void {
  withWorkspace(tab, ({ grid_: grid }) => {
    // Read before apply overwrites it, or there would be nothing to go back to.
    const plainSpacing = grid.spacing_;
    const apply = () => grid.setSpacing(settings.get("grid"));
    settings.addEventListener("change", apply);
    apply();
    grid.setSnapToGrid(true);
    return () => {
      settings.removeEventListener("change", apply);
      grid.setSpacing(plainSpacing);
      grid.setSnapToGrid(false);
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
