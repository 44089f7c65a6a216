import type { AddonResources } from "../../api.ts";
import { readBridgeSwitch } from "./bridge/bridge-config.ts";

export const resources: AddonResources = {
  async "userscript.js"({ addon }) {
    // The agent is large, and most people open a project without it.
    if (!readBridgeSwitch()) return;
    const { ToolBridge } = await import("./bridge/tool-bridge.ts");
    await new ToolBridge(addon.tab.traps.vm).start();
  },
};
