import { useEffect, useState, useSyncExternalStore } from "react";
import { codeHooks } from "../../../../lib/editor-hooks/code.ts";
import type { AddonPublicAPI } from "../../../api.ts";
import type { AppStateBridge } from "../../../tab/state-bridge.ts";
import { KelvraAgent } from "./kelvra-agent.tsx";

const follow = (redux: AppStateBridge) => (listener: () => void) => {
  redux.addEventListener("statechanged", listener);
  return () => redux.removeEventListener("statechanged", listener);
};

/** Gathers from the editor what the agent works with. */
export function AgentAddonRoot({ api }: { api: AddonPublicAPI }) {
  const { _id: id, direction, redux, traps } = api.addon.tab;
  const [subscribe] = useState(() => follow(redux));
  const isDark = useSyncExternalStore(subscribe, () => redux.state.zorbelGui.theme.theme.isDark());
  const [workspace, setWorkspace] = useState(traps.getWorkspace);
  useEffect(() => codeHooks.workspaceChanged.on(id, setWorkspace), [id]);
  const props = { vm: traps.vm, workspace, direction, editorThemeMode: isDark ? "dark" : "light" } as const;
  return <KelvraAgent {...props} />;
}
