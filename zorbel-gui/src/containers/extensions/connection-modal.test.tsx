// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { setConnectionModalExtensionId } from "../../reducers/connection-modal.ts";
import { openConnectionModal } from "../../reducers/modals.ts";
import { click, render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { ConnectionModalContainer } from "./connection-modal.tsx";

/**
 * Set by `open` and unmounted after each test, so that no dialog or listener of one test answers
 * in the next.
 */
let page: ReturnType<typeof render>;
afterEach(() => page.unmount());

/**
 * Renders the dialog for one extension. The id has to be in the store before rendering, since the
 * first phase is worked out from it.
 */
function open(extensionId: string, isConnected = false) {
  const vm = Object.assign(createFakeVm(), {
    connectPeripheral: vi.fn(),
    disconnectPeripheral: vi.fn(),
    // Fixed for the whole test: a CONNECTED event changes the phase on show, but not this answer.
    getPeripheralIsConnected: () => isConnected,
    scanForPeripheral: vi.fn(),
  });
  const store = createTestStore({ vm });
  store.dispatch(setConnectionModalExtensionId(extensionId));
  store.dispatch(openConnectionModal());
  page = render(<ConnectionModalContainer />, store);
  const tell = (event: "SCAN_TIMEOUT" | "CONNECTED" | "REQUEST_ERROR" | "CONNECTION_LOST_ERROR") =>
    act(() => void vm.emit(`PERIPHERAL_${event}`, { extensionId }));
  const find = (...ids: string[]) => {
    // The signal grows by one with each device: `find("a", "b")` gives -60 and -59, which the
    // first test expects to light one bar and two.
    const devices = ids.map((id, i) => [id, { peripheralId: id, name: `Device ${id}`, rssi: -60 + i }]);
    act(() => void vm.emit("PERIPHERAL_LIST_UPDATE", Object.fromEntries(devices)));
  };
  return { find, isOpen: () => store.getState().zorbelGui.modals.connectionModal, tell, vm };
}
const text = () => document.querySelector('[role="dialog"]')!.textContent;
const button = (label: string) => [...document.querySelectorAll("button")].find((one) => one.textContent === label)!;
/**
 * The dialog takes a step back in the browser's history as a wish to close it.
 */
const close = () => act(() => window.dispatchEvent(new PopStateEvent("popstate")));

it("lists devices with their signal, connects the chosen one, and gives it up when it is closed", () => {
  const { find, isOpen, tell, vm } = open("microbit");
  find("a", "b");
  const lit = [...document.querySelectorAll('[class*="signal-strength-meter"]')].map(
    (meter) => meter.querySelectorAll('[class*="green-bar"]').length,
  );
  expect(lit).toEqual([1, 2]);
  tell("SCAN_TIMEOUT");
  expect(text()).toContain("No devices found");
  click(button("Refresh"));
  find("a");
  click(button("Connect"));
  // Two searches: one began with the dialog, the other with Refresh.
  expect([vm.scanForPeripheral.mock.calls.length, vm.connectPeripheral.mock.calls]).toEqual([2, [["microbit", "a"]]]);
  close();
  // The device was still connecting, so closing gives it up, although no CONNECTED event ever
  // came.
  expect([vm.disconnectPeripheral.mock.calls, isOpen()]).toEqual([[["microbit"]], false]);
});

it("tells a failed connection from devices that cannot be reached at all", () => {
  const { find, tell, vm } = open("microbit");
  // The same event is sent twice in this test. During the search it means that no device can be
  // reached; after Connect it means that this one attempt failed.
  tell("REQUEST_ERROR");
  expect(text()).toContain("Check that Bluetooth is enabled");
  click(button("Try again"));
  expect(vm.scanForPeripheral).toHaveBeenCalledTimes(2);
  find("a");
  click(button("Connect"));
  tell("REQUEST_ERROR");
  expect(text()).toContain("something went wrong");
});

it("takes the first device where the extension says so", () => {
  // No search begins by itself for this extension, and none of the devices found has to be
  // clicked.
  const { find, tell, vm } = open("boost");
  expect(vm.scanForPeripheral).not.toHaveBeenCalled();
  click(button("Start Searching"));
  // An empty list keeps the search going, with the hint about the device's button still on show.
  find();
  expect(text()).toContain("Press the button on your device.");
  tell("SCAN_TIMEOUT");
  click(button("Try again"));
  click(button("Start Searching"));
  find("a", "b");
  expect(vm.connectPeripheral.mock.calls).toEqual([["boost", "a"]]);
  tell("CONNECTED");
  expect(text()).toContain("Go to Editor");
  tell("CONNECTION_LOST_ERROR");
  expect(text()).toContain("something went wrong");
});

it("leaves a device connected unless it is told otherwise", () => {
  const { isOpen, vm } = open("microbit", true);
  click(button("Go to Editor"));
  expect([vm.disconnectPeripheral.mock.calls, isOpen()]).toEqual([[], false]);
  // The container is rendered here whatever the store says about the dialog, so its buttons still
  // work after it was closed.
  click(button("Disconnect"));
  expect(vm.disconnectPeripheral.mock.calls).toEqual([["microbit"]]);
});
