import { createRoot } from "react-dom/client";
import { detectTheme } from "../../lib/themes/detect.ts";
import { applyGuiColors } from "../../lib/themes/gui-helpers.ts";
import { addonCode, builtinAddonManifests } from "../catalogue.ts";

// The window without a host. It lists every add-on that has a record, whether or not its code is written.
for (const id of Object.keys(builtinAddonManifests)) addonCode[id] ??= async () => ({});

const { AddonSettingsApp } = await import("../settings/addon-settings-app.tsx");
const theme = detectTheme();
applyGuiColors(theme);
createRoot(document.getElementById("app")!).render(
  <AddonSettingsApp theme={theme} onExportSettings={async () => {}} />,
);
