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
  const { tab } = api.addon;
  const { _id: id, redux, traps } = tab;
  const [subscribe] = useState(() => follow(redux));
  const gui = () => redux.state.zorbelGui;
  const isDark = useSyncExternalStore(subscribe, () => gui().theme.theme.isDark());
  const direction = useSyncExternalStore(subscribe, () => tab.direction);
  const isInColumns = useSyncExternalStore(subscribe, () => !gui().pq.customUI);
  // Nothing may cover a game that somebody plays.
  const isPlaying = useSyncExternalStore(subscribe, () => gui().mode.isFullScreen || gui().mode.isPlayerOnly);
  const [workspace, setWorkspace] = useState(traps.getWorkspace);
  useEffect(() => codeHooks.workspaceChanged.on(id, setWorkspace), [id]);
  return (
    <KelvraAgent
      vm={traps.vm}
      workspace={workspace}
      direction={direction}
      editorThemeMode={isDark ? "dark" : "light"}
      isHidden={isPlaying}
      isInColumns={isInColumns}
    />
  );
}
