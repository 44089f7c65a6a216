import { useEffect, useReducer, useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { DEFAULT_PORT, needsBridge, switchBridgeOn } from "./bridge-config.ts";
import type { ToolBridge } from "./tool-bridge.ts";

/** The one bridge of an editor window, with what is shown of it. It is loaded when somebody wants it. */
export function useAgentBridge(vm: VirtualMachine) {
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  const [isWanted, setWanted] = useState(needsBridge);
  const current = useRef<ToolBridge | null>(null);

  useEffect(() => {
    if (!isWanted) return;
    let isGone = false;
    void import("./tool-bridge.ts").then(({ ToolBridge }) => {
      if (isGone) return;
      current.current = new ToolBridge(vm, refresh);
      void current.current.start();
    });
    return () => {
      isGone = true;
      current.current?.disconnect();
      current.current = null;
    };
  }, [isWanted, vm]);

  const toggleBridge = (): void => {
    if (current.current) return void current.current.toggle();
    switchBridgeOn();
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
