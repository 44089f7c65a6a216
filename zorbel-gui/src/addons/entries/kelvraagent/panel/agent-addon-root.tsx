import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { queryActive } from "../../../../lib/active-root.ts";
import { codeHooks } from "../../../../lib/editor-hooks/code.ts";
import { isLoadingScreenShown } from "../../../../reducers/loading-screen.ts";
import type { AddonPublicAPI } from "../../../api.ts";
import type { AppStateBridge } from "../../../tab/state-bridge.ts";
import { speak } from "../texts.ts";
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
  const language = useLanguage(useSyncExternalStore(subscribe, () => redux.state.locales.locale));
  const findTabs = useTabs();
  // Only columns have them.
  const tabs = useSyncExternalStore(subscribe, () => (gui().pq.customUI ? null : findTabs()));
  // Nothing may cover a game that somebody plays, the loading screen, or the stage while a colour is picked from it.
  const isHidden = useSyncExternalStore(subscribe, () => {
    const { colorPicker, mode } = gui();
    return mode.isFullScreen || mode.isPlayerOnly || colorPicker.active || isLoadingScreenShown(redux.state);
  });
  const [workspace, setWorkspace] = useState(traps.getWorkspace);
  useEffect(() => codeHooks.workspaceChanged.on(id, setWorkspace), [id]);
  return (
    <KelvraAgent
      vm={traps.vm}
      workspace={workspace}
      direction={direction}
      editorThemeMode={isDark ? "dark" : "light"}
      isHidden={isHidden}
      language={language}
      tabs={tabs}
    />
  );
}

/** The editor makes its tabs anew with each change of language, and add-ons hear of a changed state when they are there. */
function useTabs(): () => Element | null {
  const latest = useRef<Element | null>(null);
  return () => {
    if (!latest.current?.isConnected) latest.current = queryActive('[class^="gui_tab-list_"]');
    return latest.current;
  };
}

/** The language of the agent's texts. It becomes the editor's as soon as these are there. */
function useLanguage(locale: string): string {
  const [language, setLanguage] = useState(locale);
  useEffect(() => {
    if (locale === language) return;
    let isLatest = true;
    void speak(locale).then(() => isLatest && setLanguage(locale));
    return () => {
      isLatest = false;
    };
  }, [language, locale]);
  return language;
}
