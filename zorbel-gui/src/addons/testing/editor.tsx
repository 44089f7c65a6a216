import { useEffect } from "react";
import { createRoot } from "react-dom/client";
import GUI, { AppStateHOC } from "../../index.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { loadFonts } from "../../lib/fonts/pq-zorbel-render-fonts.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { setCustomUI } from "../../reducers/pq.ts";
import { defaultProjectId, getIsShowingProject, setProjectId } from "../../reducers/project-state.ts";
import type { AddonModule } from "../api.ts";
import { addonCode, builtinAddonManifests } from "../catalogue.ts";
import type { AddonManifest } from "../manifest.ts";

export type Probes = Record<string, { manifest: AddonManifest; module: AddonModule }>;

/** Opens the whole editor without a host, with the default project, and with these add-ons in place of the real ones. */
export async function openEditor(probes: Probes): Promise<void> {
  for (const id of Object.keys(addonCode)) delete addonCode[id];
  for (const [id, { manifest, module }] of Object.entries(probes)) {
    builtinAddonManifests[id] = manifest;
    addonCode[id] = async () => module;
  }
  void loadFonts();
  const root = document.body.appendChild(Object.assign(document.createElement("div"), { id: "app" }));
  createRoot(root).render(<Editor backpackHost="_local_" backpackVisible canUseCloud />);
  const isOpen = () => {
    const state = AddonHooks.appStateStore?.getState().zorbelGui.projectState;
    return state && getIsShowingProject(state.loadingState) && AddonHooks.blocklyWorkspace;
  };
  while (!isOpen()) await new Promise((resolve) => requestAnimationFrame(resolve));
}

const Editor = AppStateHOC((props) => {
  const { dispatch } = useEditorStore();
  useEffect(() => {
    dispatch(setCustomUI(false));
    dispatch(setProjectId(defaultProjectId));
  }, [dispatch]);
  return <GUI {...props} />;
});
