import { useEffect, useReducer, useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { DEFAULT_PORT, needsBridge } from "./bridge-config.ts";
import type { ToolBridge } from "./tool-bridge.ts";

/** The one bridge of an editor window, with what is shown of it. It is loaded when somebody wants it. */
export function useAgentBridge(vm: VirtualMachine) {
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  const [isWanted, setWanted] = useState(needsBridge);
  const current = useRef<ToolBridge | null>(null);
  /** Whether the switch was pressed while the bridge was not there yet. */
  const isPressed = useRef(false);

  useEffect(() => {
    if (!isWanted) return;
    let isGone = false;
    void import("./tool-bridge.ts").then(({ ToolBridge }) => {
      if (isGone) return;
      const bridge = new ToolBridge(vm, refresh);
      current.current = bridge;
      void (isPressed.current ? bridge.toggle() : bridge.start());
      isPressed.current = false;
    });
    return () => {
      isGone = true;
      current.current?.disconnect();
      current.current = null;
    };
  }, [isWanted, vm]);

  const toggleBridge = (): void => {
    if (current.current) return void current.current.toggle();
    isPressed.current = !isPressed.current;
    setWanted(true);
  };

  const { config, lastError, status } = current.current ?? {};
  return {
    bridgeEnabled: config?.enabled ?? isWanted,
    bridgePort: config?.port ?? DEFAULT_PORT,
    bridgeStatus: status ?? "disabled",
    bridgeLastError: lastError ?? "",
    toggleBridge,
  };
}
