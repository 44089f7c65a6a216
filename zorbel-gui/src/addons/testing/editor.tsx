import { useEffect } from "react";
import { createRoot } from "react-dom/client";
import GUI, { AppStateHOC } from "../../index.ts";
import { loadFonts } from "../../lib/fonts/pq-zorbel-render-fonts.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { defaultProjectId, setProjectId } from "../../reducers/project-state.ts";
import { addonCode, builtinAddonManifests } from "../catalogue.ts";
import { probes, told } from "./probes.ts";

// The whole editor without a host, with probe add-ons in place of the real ones.
for (const id of Object.keys(addonCode)) delete addonCode[id];
for (const [id, { manifest, module }] of Object.entries(probes)) {
  builtinAddonManifests[id] = manifest;
  addonCode[id] = async () => module;
}

async function startAddons(): Promise<void> {
  const bridge = await import("../bridge.ts");
  await bridge.startAddons({ reload: () => told.push("reload") });
}
Object.assign(globalThis, { told, startAddons });

const Editor = AppStateHOC((props) => {
  const { dispatch } = useEditorStore();
  useEffect(() => void dispatch(setProjectId(defaultProjectId)), [dispatch]);
  return <GUI {...props} />;
});
void loadFonts();
createRoot(document.getElementById("app")!).render(<Editor backpackHost="_local_" backpackVisible canUseCloud />);
