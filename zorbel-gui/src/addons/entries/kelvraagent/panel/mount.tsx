import { createRoot } from "react-dom/client";
import type { AddonPublicAPI } from "../../../api.ts";
import { AgentAddonRoot } from "./agent-addon-root.tsx";

let removeEarlier: (() => void) | null = null;

/** Puts the agent over the editor. Called again when the interface was made anew, it takes the earlier one's place. */
export function mountAgentAddon(api: AddonPublicAPI): void {
  const { self, tab } = api.addon;
  if (!tab.traps.vm) {
    console.warn("[KelvraAgent] VM is not ready, skipping mount");
    return;
  }
  removeEarlier?.();
  const container = document.createElement("div");
  container.id = "brisko-plugins-wrapper";
  container.dataset.zaId = "addon-kelvraagent";
  document.body.append(container);
  const root = createRoot(container);
  root.render(<AgentAddonRoot api={api} />);
  removeEarlier = () => {
    root.unmount();
    container.remove();
    removeEarlier = null;
  };
  self.addEventListener("disabled", () => removeEarlier?.(), { once: true });
}
