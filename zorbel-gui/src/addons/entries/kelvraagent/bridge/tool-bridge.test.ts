/*
 * Drives ToolBridge with a stubbed WebSocket, localStorage and port probe, so that no real
 * connection is made. The tests follow the retry loop up to the first socket, the move of an old
 * token out of the settings, and a disconnect that comes while a start is still waiting. The stubs
 * must stand before a bridge is made, because its constructor already reads the settings and the
 * token.
 */
import { afterEach, expect, test, vi } from "vitest";
import { VirtualMachine } from "#runtime/vm.ts";
import { setPortProbe } from "../../../../lib/local-programs.ts";
import { needsBridge } from "./bridge-config.ts";
import { ToolBridge } from "./tool-bridge.ts";

afterEach(() => vi.unstubAllGlobals());

test("the address with the token is used only while somebody listens", async () => {
  const addresses: string[] = [];
  vi.stubGlobal(
    "WebSocket",
    class {
      constructor(address: string) {
        addresses.push(address);
      }
      close() {}
    },
  );
  const settings = JSON.stringify({ enabled: true, port: 5000, token: "" });
  vi.stubGlobal("localStorage", { getItem: () => settings, setItem() {} });
  // The probe reads this variable at its call, so flipping it later lets the listener appear
  // between two retries.
  let isThere = false;
  const probe = vi.fn(async () => isThere);
  setPortProbe(probe);
  vi.useFakeTimers();
  const bridge = new ToolBridge(new VirtualMachine());
  await bridge.start();
  // Probes run at 0, 1500 and 3000 ms, hence three calls by 3100. The next is due at 4500, within
  // the following advance of 1500.
  await vi.advanceTimersByTimeAsync(3100);
  expect([probe.mock.calls.length, addresses, bridge.status]).toEqual([3, [], "connecting"]);
  expect(bridge.lastError).toContain("127.0.0.1:5000");
  isThere = true;
  await vi.advanceTimersByTimeAsync(1500);
  expect(addresses).toEqual([expect.stringMatching(/^ws:\/\/127\.0\.0\.1:5000\/agent\?token=[0-9a-f]{32}$/)]);
  bridge.disconnect();
  vi.useRealTimers();
});

test("a token that stands beside the other settings is put away, though the bridge is off", async () => {
  let settings = JSON.stringify({ enabled: false, port: 5000, token: "old" });
  vi.stubGlobal("localStorage", {
    // Reads the variable anew, so needsBridge sees what the bridge has written.
    getItem: () => settings,
    setItem: (_key: string, text: string) => (settings = text),
  });
  expect(needsBridge()).toBe(true);
  await new ToolBridge(new VirtualMachine()).start();
  expect(JSON.parse(settings)).toEqual({ enabled: false, port: 5000, token: "" });
  expect(needsBridge()).toBe(false);
});

test("a full storage keeps nobody from the switch, and a bridge that is gone connects no more", async () => {
  const setItem = () => {
    throw new DOMException("full", "QuotaExceededError");
  };
  vi.stubGlobal("localStorage", { getItem: () => null, setItem });
  const probe = vi.fn(async () => false);
  setPortProbe(probe);
  const bridge = new ToolBridge(new VirtualMachine());
  await bridge.toggle();
  expect([bridge.config.enabled, probe.mock.calls.length]).toEqual([true, 1]);
  bridge.disconnect();
  const gone = new ToolBridge(new VirtualMachine());
  // Runs up to the wait for the token, so the disconnect below comes before the bridge applies
  // anything.
  const pressed = gone.toggle();
  gone.disconnect();
  await pressed;
  expect([gone.status, probe.mock.calls.length]).toEqual(["disabled", 1]);
});
