import { useEffect, useState } from "react";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { loadOnce } from "#widgets/on-demand/load-once.ts";
import { useLoaded } from "#widgets/on-demand/use-loaded.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { type AddedContext, registerAddToChatMenuItem } from "../attachments/chat-menu-item.ts";
import { needsBridge } from "../bridge/bridge-config.ts";
import { Launcher } from "./launcher.tsx";
import { markOpen, wasLeftOpen } from "./open-mark.ts";
import { PanelBoundary } from "./panel-boundary.tsx";

export type ThemeMode = "light" | "dark";

export interface AgentProps {
  vm: VirtualMachine;
  /** The code area, while there is one. */
  workspace: CodeWorkspace | null;
  direction: "ltr" | "rtl";
  /** While somebody plays. The agent works on. */
  isHidden: boolean;
  /** Its texts are made anew when it changes. */
  language: string;
}

interface Props extends AgentProps {
  editorThemeMode: ThemeMode;
  /** Those of the editor, when its parts stand in columns and not in windows. */
  tabs: Element | null;
}

export interface PanelProps extends AgentProps {
  isOpen: boolean;
  /** It is open since the editor started, and stands where it stood. */
  wasLeftOpen: boolean;
  themeMode: ThemeMode;
  /** Blocks that were handed over, and that the panel has not taken yet. */
  added: readonly AddedContext[];
  onAddedTaken: () => void;
  /** Told whenever the agent begins or ends its work. */
  onBusyChange: (isBusy: boolean) => void;
  onClose: () => void;
  onThemeModeChange: (mode: ThemeMode) => void;
}

async function loadPanel() {
  const [{ AgentPanel }, { prepareSessions }] = await Promise.all([
    import("./agent-panel.tsx"),
    import("../stores/use-chat-sessions.ts"),
  ]);
  await prepareSessions();
  return AgentPanel;
}
const nothing: readonly AddedContext[] = [];

/** The agent's button, and behind it everything else, loaded when it is opened for the first time. */
export function KelvraAgent({ editorThemeMode, tabs, ...props }: Props) {
  const { direction, isHidden, vm, workspace } = props;
  const [isOpen, setOpen] = useState(false);
  const [isLeftOpen, setLeftOpen] = useState(false);
  // A program that waits for the agent's tools needs no window.
  const [isWanted, setWanted] = useState(needsBridge);
  const [themeMode, setThemeMode] = useState(editorThemeMode);
  const [added, setAdded] = useState(nothing);
  const [isBusy, setBusy] = useState(false);
  useEffect(() => setThemeMode(editorThemeMode), [editorThemeMode]);

  /** How often the window could not be shown. It is made anew then, with no conversation open. */
  const [failures, setFailures] = useState(0);
  const startAnew = async () => {
    const { sessionsStore } = await import("../stores/use-chat-sessions.ts");
    sessionsStore().open("");
    setOpen(false);
    setFailures((count) => count + 1);
  };

  const open = () => {
    setWanted(true);
    setOpen(true);
  };
  useEffect(() => {
    void wasLeftOpen().then((wasOpen) => {
      if (!wasOpen) return;
      setLeftOpen(true);
      setWanted(true);
      setOpen(true);
    });
  }, []);
  useEffect(() => (isOpen ? markOpen() : undefined), [isOpen]);

  useEffect(() => {
    const kit = AddonHooks.blockly;
    if (!workspace || !kit) return;
    const onAdd = (context: AddedContext) => {
      setAdded((others) => [...others, context]);
      setWanted(true);
      setOpen(true);
    };
    return registerAddToChatMenuItem({ kit, vm, onAdd });
  }, [vm, workspace]);

  return (
    <>
      {!isHidden && (
        <Launcher
          isBusy={isBusy}
          isRtl={direction === "rtl"}
          tabs={tabs}
          themeMode={themeMode}
          onOpen={open}
          onPress={() => void loadOnce(loadPanel)}
        />
      )}
      {isWanted && (
        <PanelBoundary key={failures} onError={() => void startAnew()}>
          <LoadedPanel
            {...props}
            isOpen={isOpen}
            wasLeftOpen={isLeftOpen}
            themeMode={themeMode}
            added={added}
            onAddedTaken={() => setAdded(nothing)}
            onBusyChange={setBusy}
            onClose={() => setOpen(false)}
            onThemeModeChange={setThemeMode}
          />
        </PanelBoundary>
      )}
    </>
  );
}

function LoadedPanel(props: PanelProps) {
  const { part: AgentPanel } = useLoaded(loadPanel);
  return AgentPanel && <AgentPanel {...props} />;
}
