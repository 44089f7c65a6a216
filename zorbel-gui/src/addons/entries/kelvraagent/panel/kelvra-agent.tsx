import { useEffect, useState } from "react";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { useLoaded } from "#widgets/on-demand/use-loaded.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { type AddedContext, registerAddToChatMenuItem } from "../attachments/chat-menu-item.ts";
import { readBridgeSwitch } from "../bridge/bridge-config.ts";
import { Launcher } from "./launcher.tsx";

export type ThemeMode = "light" | "dark";

export interface AgentProps {
  vm: VirtualMachine;
  /** The code area, while there is one. */
  workspace: CodeWorkspace | null;
  direction: "ltr" | "rtl";
}

const loadPanel = async () => (await import("./agent-panel.tsx")).AgentPanel;

/** The agent's button, and behind it everything else, loaded when it is opened for the first time. */
export function KelvraAgent({ editorThemeMode, ...props }: AgentProps & { editorThemeMode: ThemeMode }) {
  const { vm, workspace } = props;
  const [isOpen, setOpen] = useState(false);
  // A program that waits for the agent's tools needs no window.
  const [isWanted, setWanted] = useState(readBridgeSwitch);
  const [themeMode, setThemeMode] = useState(editorThemeMode);
  useEffect(() => setThemeMode(editorThemeMode), [editorThemeMode]);
  const open = () => {
    setWanted(true);
    setOpen(true);
  };
  const [addedContext, setAddedContext] = useState<AddedContext | null>(null);
  useEffect(() => {
    const kit = AddonHooks.blockly;
    if (!kit || !workspace) return;
    return registerAddToChatMenuItem({
      kit,
      vm,
      onAdd(context) {
        setAddedContext(context);
        setWanted(true);
        setOpen(true);
      },
    });
  }, [vm, workspace]);
  return (
    <>
      <Launcher themeMode={themeMode} onOpen={open} />
      {isWanted && (
        <LoadedPanel
          {...props}
          addedContext={addedContext}
          isOpen={isOpen}
          themeMode={themeMode}
          onOpen={open}
          onClose={() => setOpen(false)}
          onThemeModeChange={setThemeMode}
        />
      )}
    </>
  );
}

export interface PanelProps extends AgentProps {
  /** Blocks that the user has just handed over. */
  addedContext: AddedContext | null;
  isOpen: boolean;
  themeMode: ThemeMode;
  onOpen: () => void;
  onClose: () => void;
  onThemeModeChange: (mode: ThemeMode) => void;
}

function LoadedPanel(props: PanelProps) {
  const { part: AgentPanel } = useLoaded(loadPanel);
  return AgentPanel && <AgentPanel {...props} />;
}
