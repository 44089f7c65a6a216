import { useEffect, useReducer, useRef } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { ToolBridge } from "./tool-bridge.ts";

/** The bridge of the agent's window, with what that shows of it. */
export function useAgentBridge(vm: VirtualMachine | null | undefined) {
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  const bridge = useRef<ToolBridge | null>(null);
  if (vm) bridge.current ??= new ToolBridge(vm, refresh);
  useEffect(() => {
    if (!vm) return;
    void bridge.current?.start();
    return () => bridge.current?.disconnect();
  }, [vm]);
  const { config, lastError, resetToken, status, toggle } = bridge.current ?? {};
  return {
    bridgeConfig: config,
    bridgeStatus: status ?? "error",
    bridgeLastError: lastError ?? "Zorbel VM is not ready",
    toggleBridge: toggle,
    resetToken,
  };
}
