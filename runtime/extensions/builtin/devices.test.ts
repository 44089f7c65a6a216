import { beforeEach, expect, it, vi } from "vitest";
import { DeviceLink } from "../../io/device-link.ts";
import { type FakeDevice, installFakeBluetooth } from "../../testing/fake-bluetooth.ts";
import { VirtualMachine } from "../../vm.ts";

declare const fakeDevice: FakeDevice;

const events: string[] = [];
let vm: VirtualMachine;

beforeEach(() => {
  events.length = 0;
  vi.stubGlobal("navigator", {});
  installFakeBluetooth("fake");
  vm = new VirtualMachine();
  for (const event of ["LIST_UPDATE", "SCAN_TIMEOUT", "CONNECTED", "DISCONNECTED", "REQUEST_ERROR"] as const) {
    vm.runtime.on(`PERIPHERAL_${event}`, () => events.push(event));
  }
  vm.runtime.on("PERIPHERAL_CONNECTION_LOST_ERROR", () => events.push("LOST"));
});

async function connect(id: string) {
  vm.extensionManager.loadExtensionIdSync(id);
  vm.scanForPeripheral(id);
  await vi.waitFor(() => expect(events).toEqual(["LIST_UPDATE"]));
  vm.connectPeripheral(id, "fake");
  fakeDevice.answer();
  await vi.waitFor(() => expect(vm.getPeripheralIsConnected(id)).toBe(true));
}
const run = (opcode: string, args = {}) => vm.runtime._primitives[opcode]!(args, {} as never);
const microbit = (part: string) => `e95d${part}-251d-470a-a062-fa1922dfa9a8`;

it("reads the sensors of a micro:bit and lights its lights", async () => {
  await connect("microbit");
  fakeDevice.report(microbit("da91"), [1]);
  fakeDevice.report(microbit("8d00"), [2, 1, 0, 0]);
  // On its right edge.
  fakeDevice.report(microbit("ca4b"), [0xe8, 0x03, 0, 0, 0, 0]);
  expect(["A", "B", "AB"].map((BUTTONS) => run("microbit_whenButtonPressed", { BUTTONS }))).toEqual([
    false,
    true,
    false,
  ]);
  expect(["0", "2"].map((PINS) => run("microbit_whenPinPressed", { PINS }))).toEqual([false, true]);
  expect(["x", "y"].map((TILT_AXES) => run("microbit_getTilt", { TILT_AXES }))).toEqual([90, 0]);
  expect(run("microbit_whenGesture", { GESTURE_OPTIONS: "tilt right" })).toBe(true);
  await run("microbit_displaySymbol", { MATRIX: "heart" });
  expect(fakeDevice.written[microbit("7b77")]!.at(-1)).toEqual([0b01010, 0b11111, 0b11111, 0b01110, 0b00100]);
});

it("tells when the device has gone by itself, and when the user ends the connection", async () => {
  await connect("microbit");
  fakeDevice.lose();
  expect(events.splice(0)).toEqual(["LIST_UPDATE", "CONNECTED", "DISCONNECTED", "LOST"]);
  vm.connectPeripheral("microbit", "fake");
  await vi.waitFor(() => expect(events.splice(0)).toEqual(["CONNECTED"]));
  vm.disconnectPeripheral("microbit");
  expect([events, fakeDevice.isConnected]).toEqual([["DISCONNECTED"], false]);
});

it("drops a connection that comes when nobody waits for it any more", async () => {
  vm.extensionManager.loadExtensionIdSync("boost");
  vm.scanForPeripheral("boost");
  await vi.waitFor(() => expect(events.splice(0)).toEqual(["LIST_UPDATE"]));
  vm.connectPeripheral("boost", "fake");
  vm.disconnectPeripheral("boost");
  fakeDevice.answer();
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect([events, fakeDevice.isConnected]).toEqual([[], false]);
});

it("says once that a device cannot be used, even if the end of its connection is told later", async () => {
  const open = async (_id: string, onLost: () => void) => ({ close: () => void setTimeout(onLost) });
  const link = new DeviceLink(vm.runtime, "pump", { find: async () => [], open }, async () => {
    throw new Error("It does not answer.");
  });
  await link.connect("pump");
  await new Promise((resolve) => setTimeout(resolve));
  expect(events).toEqual(["REQUEST_ERROR"]);
});

it("says that there is no Bluetooth, and that the user has chosen nothing", async () => {
  vm.extensionManager.loadExtensionIdSync("microbit");
  const { bluetooth } = navigator as unknown as { bluetooth: { requestDevice: unknown } };
  bluetooth.requestDevice = async () => {
    throw Object.assign(new Error(), { name: "NotFoundError" });
  };
  vm.scanForPeripheral("microbit");
  await vi.waitFor(() => expect(events.splice(0)).toEqual(["SCAN_TIMEOUT"]));
  vi.stubGlobal("navigator", {});
  vm.scanForPeripheral("microbit");
  await vi.waitFor(() => expect(events).toEqual(["REQUEST_ERROR"]));
});

it("turns the motors of a BOOST hub until the project stops", async () => {
  await connect("boost");
  const messages = "00001624-1212-efde-1623-785feabcd123";
  fakeDevice.report(messages, [15, 0, 0x04, 0x3a, 1, 0x28, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  fakeDevice.report(messages, [6, 0, 0x45, 0x3a, 0xec, 30]);
  expect(["left", "front"].map((BOOST_TILT_MENU) => run("boost_getTilt", { BOOST_TILT_MENU }))).toEqual([20, 30]);
  run("boost_setMotorPower", { BOOST_MOTOR_MENU: "B", POWER: 50 });
  run("boost_setMotorDirection", { BOOST_MOTOR_MENU: "B", BOOST_DIRECTION_MENU: "reverse" });
  run("boost_motorOn", { BOOST_MOTOR_MENU: "AB" });
  vm.stopAll();
  await vi.waitFor(() => expect(fakeDevice.written[messages]).toHaveLength(5));
  expect(fakeDevice.written[messages]!.slice(1)).toEqual([
    [9, 0, 0x81, 0, 0x10, 0x07, 100, 100, 0],
    [9, 0, 0x81, 1, 0x10, 0x07, 206, 100, 0],
    [8, 0, 0x81, 0, 0x10, 0x51, 0, 0],
    [8, 0, 0x81, 1, 0x10, 0x51, 0, 0],
  ]);
});

it("asks an EV3 brick for its sensors and moves its motors", async () => {
  const commands: number[][] = [];
  let answer = (_bytes: Uint8Array) => {};
  const floats = (value: number) => [...new Uint8Array(new Float32Array([value]).buffer)];
  const port = {
    readable: new ReadableStream({
      start(controller) {
        answer = (bytes) => controller.enqueue(bytes);
      },
    }),
    writable: new WritableStream<Uint8Array>({
      write([, , low, high, type, size, , ...code]) {
        if (type === 0x80) return void commands.push(code);
        // An ultrasonic sensor on the second port.
        const results = { 8: [0, 0, 30, 0, 0, 0, 0, 0], 4: floats(12.4), 16: [90, ...new Array(15).fill(0)] }[size!]!;
        const bytes = [results.length + 3, 0, low!, high!, 0x02, ...results];
        // It comes in pieces.
        answer(new Uint8Array(bytes.slice(0, 3)));
        answer(new Uint8Array(bytes.slice(3)));
      },
    }),
    open: async () => {},
    close: async () => {},
  };
  vi.stubGlobal("navigator", { serial: { requestPort: async () => port } });
  vm.extensionManager.loadExtensionIdSync("ev3");
  vm.scanForPeripheral("ev3");
  await vi.waitFor(() => expect(events).toEqual(["LIST_UPDATE"]));
  vm.connectPeripheral("ev3", "EV3");
  await vi.waitFor(() => expect(vm.getPeripheralIsConnected("ev3")).toBe(true));
  expect([run("ev3_getDistance"), run("ev3_getMotorPosition", { MOTOR_MENU: "A" })]).toEqual([12, 90]);
  expect(run("ev3_whenDistance", { OP: "<", DISTANCE: "20" })).toBe(true);
  run("ev3_motorOn", { MOTOR_MENU: "C" });
  run("ev3_motorStop", { MOTOR_MENU: "all" });
  await vi.waitFor(() => expect(commands).toHaveLength(2));
  expect(commands).toEqual([
    [0xa5, 0, 4, 0x81, 100, 0xa6, 0, 4],
    [0xa3, 0, 4, 1],
  ]);
  vm.disconnectPeripheral("ev3");
});
