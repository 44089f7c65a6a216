/*
 * Runs the device blocks of a whole virtual machine against a faked Bluetooth device or serial
 * port, and checks what blocks return, which bytes are written and which connection events come.
 * Before each test the globals are set anew, a machine is built and its peripheral events begin to
 * flow into one shared list. Tests then mostly connect through one helper, feed in raw reports as
 * a device would send them, and call block functions directly or through a loaded project. The
 * order of events matters: several tests take them out of the list while checking, so that the
 * next check sees just what is new.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { DeviceLink } from "../../io/device-link.ts";
import { buildProject, type Stack } from "../../testing/build.ts";
import { type FakeDevice, installFakeBluetooth } from "../../testing/fake-bluetooth.ts";
import { actAsForceSensor } from "../../testing/fake-force-sensor.ts";
import { VirtualMachine } from "../../vm.ts";

/**
 * Declared for the type checker only; the value must be a global by the time a test uses it, after
 * the setup below.
 */
declare const fakeDevice: FakeDevice;

const events: string[] = [];
let vm: VirtualMachine;

beforeEach(() => {
  // Emptied in place, as the listeners hold on to this very array.
  events.length = 0;
  // Stubs of an earlier test go first. The other way round, this would take away the new navigator
  // too.
  vi.unstubAllGlobals();
  vi.stubGlobal("navigator", {});
  installFakeBluetooth("fake");
  vm = new VirtualMachine();
  for (const event of ["LIST_UPDATE", "SCAN_TIMEOUT", "CONNECTED", "DISCONNECTED", "REQUEST_ERROR"] as const) {
    vm.runtime.on(`PERIPHERAL_${event}`, () => events.push(event));
  }
  vm.runtime.on("PERIPHERAL_CONNECTION_LOST_ERROR", () => events.push("LOST"));
});

/**
 * Needs an empty event list, since it waits for exactly one LIST_UPDATE. Afterwards the list holds
 * LIST_UPDATE and CONNECTED.
 */
async function connect(id: string) {
  vm.extensionManager.loadExtensionIdSync(id);
  vm.scanForPeripheral(id);
  await vi.waitFor(() => expect(events).toEqual(["LIST_UPDATE"]));
  vm.connectPeripheral(id, "fake");
  // The fake device holds its first connection back until this call; later connections in a test
  // come without another one.
  fakeDevice.answer();
  await vi.waitFor(() => expect(vm.getPeripheralIsConnected(id)).toBe(true));
}
/**
 * Calls a block's function without a thread. The second argument is an empty object, so this suits
 * only blocks that need nothing from it. What comes back may be a promise.
 */
const run = (opcode: string, args = {}) => vm.runtime._primitives[opcode]!(args, {} as never);
const microbit = (part: string) => `e95d${part}-251d-470a-a062-fa1922dfa9a8`;

it("reads the sensors of a micro:bit and lights its lights", async () => {
  await connect("microbit");
  fakeDevice.report(microbit("da91"), [1]);
  // Pairs of pin and value: pin 2 reads 1 and pin 0 reads 0.
  fakeDevice.report(microbit("8d00"), [2, 1, 0, 0]);
  // On its right edge.
  fakeDevice.report(microbit("ca4b"), [0xe8, 0x03, 0, 0, 0, 0]);
  expect(["A", "B", "AB"].map((BUTTONS) => run("microbit_whenButtonPressed", { BUTTONS }))).toEqual([
    false,
    true,
    false,
  ]);
  expect(["0", "2"].map((PINS) => run("microbit_whenPinPressed", { PINS }))).toEqual([false, true]);
  // The first two bytes are 0x03e8, low byte first, so 1000 along x and nothing along y: 90 and 0
  // degrees.
  expect(["x", "y"].map((TILT_AXES) => run("microbit_getTilt", { TILT_AXES }))).toEqual([90, 0]);
  expect(run("microbit_whenGesture", { GESTURE_OPTIONS: "tilt right" })).toBe(true);
  await run("microbit_displaySymbol", { MATRIX: "heart" });
  // One number for each row of the lights, from the top, with a bit for each of the five columns.
  expect(fakeDevice.written[microbit("7b77")]!.at(-1)).toEqual([0b01010, 0b11111, 0b11111, 0b01110, 0b00100]);
});

it("tells when the device has gone by itself, and when the user ends the connection", async () => {
  await connect("microbit");
  fakeDevice.lose();
  // A loss tells DISCONNECTED first and LOST after it. Taking the events out leaves the list empty
  // for the next check.
  expect(events.splice(0)).toEqual(["LIST_UPDATE", "CONNECTED", "DISCONNECTED", "LOST"]);
  // No new scan is needed: the device found before can still be connected by its id.
  vm.connectPeripheral("microbit", "fake");
  await vi.waitFor(() => expect(events.splice(0)).toEqual(["CONNECTED"]));
  vm.disconnectPeripheral("microbit");
  // The user's own end brings DISCONNECTED without LOST.
  expect([events, fakeDevice.isConnected]).toEqual([["DISCONNECTED"], false]);
});

it("drops a connection that comes when nobody waits for it any more", async () => {
  vm.extensionManager.loadExtensionIdSync("boost");
  vm.scanForPeripheral("boost");
  await vi.waitFor(() => expect(events.splice(0)).toEqual(["LIST_UPDATE"]));
  vm.connectPeripheral("boost", "fake");
  // Comes while the connection is still pending, so the answer below reaches a link that has given
  // it up.
  vm.disconnectPeripheral("boost");
  fakeDevice.answer();
  // Nothing is expected to happen, so there is no event to wait for, just a short time to let
  // pass.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect([events, fakeDevice.isConnected]).toEqual([[], false]);
});

it.each([
  ["fails", async () => Promise.reject(new Error("It has no motors."))],
  ["keeps silent", () => new Promise<never>(() => {})],
])("says once that a device %s, even if the end of its connection is told later", async (_what, begin) => {
  // With a faked clock the silent device costs no real seconds.
  vi.useFakeTimers();
  // Closing reports the loss in a later timer, after the failure has been told. A second event
  // from it would break the expectation.
  const open = async (_id: string, onLost: () => void) => ({ close: () => void setTimeout(onLost) });
  // A link of its own, without an extension. Its events still reach the list because it gets the
  // same runtime.
  const link = new DeviceLink(vm.runtime, "pump", { find: async () => [], open }, begin);
  void link.connect("pump");
  await vi.advanceTimersByTimeAsync(11_000);
  // Before the expectation, so that a failure there leaves no faked clock to later tests.
  vi.useRealTimers();
  expect(events).toEqual(["REQUEST_ERROR"]);
});

it("says that there is no Bluetooth, and that the user has chosen nothing", async () => {
  vm.extensionManager.loadExtensionIdSync("microbit");
  const { bluetooth } = navigator as unknown as { bluetooth: { requestDevice: unknown } };
  bluetooth.requestDevice = async () => {
    // Browsers reject with this name when the user closes the chooser without picking a device.
    throw Object.assign(new Error(), { name: "NotFoundError" });
  };
  vm.scanForPeripheral("microbit");
  await vi.waitFor(() => expect(events.splice(0)).toEqual(["SCAN_TIMEOUT"]));
  // The extension is loaded already, so this also shows that Bluetooth is looked up at the scan
  // and not at loading.
  vi.stubGlobal("navigator", {});
  vm.scanForPeripheral("microbit");
  await vi.waitFor(() => expect(events).toEqual(["REQUEST_ERROR"]));
});

it("turns the motors of a BOOST hub until the project stops", async () => {
  await connect("boost");
  const messages = "00001624-1212-efde-1623-785feabcd123";
  // The first byte is the length of the message. This one makes port 0x3a known, from which the
  // next one brings the tilt.
  fakeDevice.report(messages, [15, 0, 0x04, 0x3a, 1, 0x28, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  fakeDevice.report(messages, [6, 0, 0x45, 0x3a, 0xec, 30]);
  // 0xec is -20 as a signed byte, and "left" is its opposite, 20. The second value, 30, is "front"
  // as it stands.
  expect(["left", "front"].map((BOOST_TILT_MENU) => run("boost_getTilt", { BOOST_TILT_MENU }))).toEqual([20, 30]);
  run("boost_setMotorPower", { BOOST_MOTOR_MENU: "B", POWER: 50 });
  run("boost_setMotorDirection", { BOOST_MOTOR_MENU: "B", BOOST_DIRECTION_MENU: "reverse" });
  // Both motors start with one block: A at 100, which holds where no power was set, and B at 50 in
  // reverse.
  run("boost_motorOn", { BOOST_MOTOR_MENU: "AB" });
  vm.stopAll();
  await vi.waitFor(() => expect(fakeDevice.written[messages]).toHaveLength(5));
  // The message left out was written before the motors' commands. The fourth byte is the motor's
  // port, 0 for A and 1 for B, and 206 is -50 as a byte (256 - 50).
  expect(fakeDevice.written[messages]!.slice(1)).toEqual([
    [9, 0, 0x81, 0, 0x10, 0x07, 100, 100, 0],
    [9, 0, 0x81, 1, 0x10, 0x07, 206, 100, 0],
    [8, 0, 0x81, 0, 0x10, 0x51, 0, 0],
    [8, 0, 0x81, 1, 0x10, 0x51, 0, 0],
  ]);
});

it("asks an EV3 brick for its sensors and moves its motors", async () => {
  const commands: number[][] = [];
  // Replaced as soon as the stream below is constructed, because its start function runs at once.
  let answer = (_bytes: Uint8Array) => {};
  const floats = (value: number) => [...new Uint8Array(new Float32Array([value]).buffer)];
  const port = {
    readable: new ReadableStream({
      start(controller) {
        answer = (bytes) => controller.enqueue(bytes);
      },
    }),
    writable: new WritableStream<Uint8Array>({
      // Skips the two bytes of length, then takes the question's number, its type and the low byte
      // of the result size; the high byte is skipped too.
      write([, , low, high, type, size, , ...code]) {
        // Commands without reply are recorded and get no answer. Questions for the sensors go on
        // all the time but never enter this list.
        if (type === 0x80) return void commands.push(code);
        // An ultrasonic sensor on the second port.
        const results = { 8: [0, 0, 30, 0, 0, 0, 0, 0], 4: floats(12.4), 16: [90, ...new Array(15).fill(0)] }[size!]!;
        // The length counts number, status and results but not its own two bytes: 8 results give
        // 11. The number is sent back so that the answer finds its question.
        const bytes = [results.length + 3, 0, low!, high!, 0x02, ...results];
        // It comes in pieces.
        answer(new Uint8Array(bytes.slice(0, 3)));
        // The first piece ends in the middle of the number, so the reader has to gather bytes
        // until the whole length is there.
        answer(new Uint8Array(bytes.slice(3)));
      },
    }),
    isOpen: false,
    async open() {
      port.isOpen = true;
    },
    async close() {
      port.isOpen = false;
    },
  };
  // Replaces the navigator with the fake Bluetooth by one that has just a serial port.
  vi.stubGlobal("navigator", { serial: { requestPort: async () => port } });
  vm.extensionManager.loadExtensionIdSync("ev3");
  vm.scanForPeripheral("ev3");
  await vi.waitFor(() => expect(events).toEqual(["LIST_UPDATE"]));
  vm.connectPeripheral("ev3", "EV3");
  await vi.waitFor(() => expect(vm.getPeripheralIsConnected("ev3")).toBe(true));
  // No waiting is needed, as the link counts as connected only after the first round of questions.
  // The distance of 12.4 is rounded to 12.
  expect([run("ev3_getDistance"), run("ev3_getMotorPosition", { MOTOR_MENU: "A" })]).toEqual([12, 90]);
  expect(run("ev3_whenDistance", { OP: "<", DISTANCE: "20" })).toBe(true);
  run("ev3_motorOn", { MOTOR_MENU: "C" });
  // Just C runs, so "all" leads to a single stop, for bit 4.
  run("ev3_motorStop", { MOTOR_MENU: "all" });
  await vi.waitFor(() => expect(commands).toHaveLength(2));
  expect(commands).toEqual([
    [0xa5, 0, 4, 0x81, 100, 0xa6, 0, 4],
    [0xa3, 0, 4, 1],
  ]);
  run("ev3_motorOn", { MOTOR_MENU: "A" });
  vm.disconnectPeripheral("ev3");
  // The motor is told to stop, and the port is free again.
  await vi.waitFor(() => expect([port.isOpen, commands.slice(2)]).toMatchObject([false, [{}, [0xa3, 0, 1, 1]]]));
});

const wedo = (part: string) => `0000${part}-1212-efde-1523-785feabcd123`;

it("turns the motors of a WeDo hub, and tells each its newest speed", async () => {
  await connect("wedo2");
  fakeDevice.report(wedo("1527"), [1, 1, 0, 1]);
  fakeDevice.report(wedo("1527"), [2, 1, 0, 1]);
  // Empties the record, runs the blocks in one go and lets one timer pass. The result is undefined
  // if nothing was written for the motors.
  const send = async (...blocks: [name: string, args: object][]) => {
    fakeDevice.written = {};
    for (const [name, args] of blocks) run(`wedo2_${name}`, args);
    await new Promise((resolve) => setTimeout(resolve));
    return fakeDevice.written[wedo("1565")];
  };
  // A motor at rest gets no command; the power is kept for its next start.
  expect(await send(["setMotorPower", { MOTOR_ID: "B", POWER: 40 }])).toBeUndefined();
  expect(await send(["motor", { MOTOR_ID: "all" }])).toEqual([
    [1, 1, 1, 100],
    [2, 1, 1, 40],
  ]);
  // The running motor is told at once: 216 is -40 as a byte.
  expect(await send(["setMotorDirection", { MOTOR_ID: "B", MOTOR_DIRECTION: "that way" }])).toEqual([[2, 1, 1, 216]]);
  const powers = [10, 20, 30, 40].map((POWER): [string, object] => ["setMotorPower", { MOTOR_ID: "A", POWER }]);
  // 10 goes out at once. While it is being written, 20 and 30 are overtaken by 40, so they are
  // never sent.
  expect(await send(...powers)).toEqual([
    [1, 1, 1, 10],
    [1, 1, 1, 40],
  ]);
  expect([run("wedo2_getMotorPower", { MOTOR_ID: "A" }), run("wedo2_getMotorDirection", { MOTOR_ID: "B" })]).toEqual([
    40,
    "that way",
  ]);
  vm.stopAll();
  // The stops are still queued when the record is emptied, so they appear here: 127 for both
  // motors.
  expect(await send()).toEqual([
    [1, 1, 1, 127],
    [2, 1, 1, 127],
  ]);
});

it("lets a motor go on that was started again while it ran for a time", async () => {
  await connect("wedo2");
  fakeDevice.report(wedo("1527"), [1, 1, 0, 1]);
  const first = run("wedo2_motorOnFor", { MOTOR_ID: "A", DURATION: 0.01 });
  // Starting anew takes the motor away from the timed block, whose end must then leave it running.
  run("wedo2_motor", { MOTOR_ID: "A" });
  await first;
  await run("wedo2_motorOnFor", { MOTOR_ID: "A", DURATION: 0.01 });
  await vi.waitFor(() => expect(fakeDevice.written[wedo("1565")]!.at(-1)).toEqual([1, 1, 1, 127]));
  // A stop from the first block would make this two.
  expect(fakeDevice.written[wedo("1565")]!.filter(([, , , speed]) => speed === 127)).toHaveLength(1);
});

it("stops the motors before the user's end of a connection, and connects anew only afterwards", async () => {
  await connect("wedo2");
  fakeDevice.report(wedo("1527"), [1, 1, 0, 1]);
  fakeDevice.report(wedo("1527"), [2, 1, 0, 1]);
  // The hub hasn't even heard the first command when the next ones follow.
  run("wedo2_motor", { MOTOR_ID: "A" });
  run("wedo2_setMotorPower", { MOTOR_ID: "A", POWER: 30 });
  events.length = 0;
  // Stopping and connecting follow without a pause. The waiting power of 30 gives way to the stop,
  // and the new connection waits until the old one has ended.
  vm.disconnectPeripheral("wedo2");
  vm.connectPeripheral("wedo2", "fake");
  await vi.waitFor(() => expect(events).toEqual(["DISCONNECTED", "CONNECTED"]));
  expect([fakeDevice.isConnected, fakeDevice.written[wedo("1565")]]).toEqual([
    true,
    [
      [1, 1, 1, 100],
      [1, 1, 1, 127],
    ],
  ]);
});

it("stops the motors when the window is closed", async () => {
  const page = new EventTarget();
  // Must stand before the extension is loaded, so that its listener lands on this page. Bound,
  // because it is called as a plain function.
  vi.stubGlobal("addEventListener", page.addEventListener.bind(page));
  await connect("wedo2");
  fakeDevice.report(wedo("1527"), [1, 1, 0, 1]);
  run("wedo2_motor", { MOTOR_ID: "A" });
  page.dispatchEvent(new Event("pagehide"));
  await vi.waitFor(() => expect(fakeDevice.isConnected).toBe(false));
  expect(fakeDevice.written[wedo("1565")]!.at(-1)).toEqual([1, 1, 1, 127]);
});

it.each([false, true])("starts the scripts of a WeDo hub once for each event, compiled: %s", async (enabled) => {
  vm.setCompilerOptions({ enabled });
  const count = (name: string): Stack[number] => ["data_changevariableby", { VARIABLE: name, VALUE: 1 }];
  const scripts: Stack[] = [
    [["wedo2_whenTilt", { TILT_DIRECTION_ANY: "left" }], count("tilts")],
    [["wedo2_whenDistance", { OP: "<", DISTANCE: 50 }], count("near")],
    [["event_whenflagclicked"], ["wedo2_motorOnFor", { MOTOR_ID: "A", DURATION: 0.1 }], count("ends")],
  ];
  await vm.loadProject(buildProject({ Pip: { scripts } }));
  await connect("wedo2");
  const stage = vm.runtime.getTargetForStage()!;
  // Steps the runtime after every report, as hats would miss a change that is gone again before
  // the next step. Without reports it just reads the counters.
  const after = async (...reports: [part: string, bytes: number[]][]) => {
    for (const [part, bytes] of reports) {
      fakeDevice.report(wedo(part), bytes);
      vm.runtime._step();
      vm.runtime._step();
    }
    return Object.fromEntries(Object.values(stage.variables).map(({ name, value }) => [name, Number(value)]));
  };
  expect(await after(["1527", [1, 1, 0, 34]], ["1527", [2, 1, 0, 35]])).toEqual({ tilts: 0, near: 0, ends: 0 });
  // Both sensors are set up on being attached: the third byte is the port, the fourth the kind of
  // sensor.
  await vi.waitFor(() =>
    expect(fakeDevice.written[wedo("1563")]).toEqual([
      [1, 2, 1, 34, 0, 1, 0, 0, 0, 2, 1],
      [1, 2, 2, 35, 0, 1, 0, 0, 0, 1, 1],
    ]),
  );
  // It trembles on its way to the left, and a hand comes near.
  const tilts = [-14, -15, -14, -16, -13, -30].map((x): [string, number[]] => ["1560", [0, 1, x & 0xff, 3]]);
  // Small returns from -15 to -14 or from -16 to -13 don't end the tilt, so it counts once. The
  // distance falls below 50 at 49 and stays there at 20, which is one start as well.
  expect(await after(...tilts, ["1560", [0, 2, 80]], ["1560", [0, 2, 49]], ["1560", [0, 2, 20]])).toMatchObject({
    tilts: 1,
    near: 1,
  });
  expect([run("wedo2_getTilt", { TILT_DIRECTION_ANY: "any" }), run("wedo2_getDistance")]).toEqual([30, 20]);
  // Level first, so that a new tilt can count; 200 is -56 as a signed byte.
  expect(await after(["1560", [0, 1, 0, 0]], ["1560", [0, 1, 200, 0]])).toMatchObject({ tilts: 2 });

  // The device goes while a motor runs for a time: the script ends as it would have, and nothing runs afterwards.
  fakeDevice.report(wedo("1527"), [1, 1, 0, 1]);
  vm.greenFlag();
  vm.runtime._step();
  await vi.waitFor(() => expect(fakeDevice.written[wedo("1565")]).toEqual([[1, 1, 1, 100]]));
  fakeDevice.lose();
  expect(events.splice(0)).toEqual(["LIST_UPDATE", "CONNECTED", "DISCONNECTED", "LOST"]);
  vm.connectPeripheral("wedo2", "fake");
  await vi.waitFor(() => expect(vm.getPeripheralIsConnected("wedo2")).toBe(true));
  fakeDevice.report(wedo("1527"), [1, 1, 0, 1]);
  // Would write a command if the motor still counted as running after the new connection.
  run("wedo2_setMotorPower", { MOTOR_ID: "A", POWER: 50 });
  await vi.waitFor(() => {
    vm.runtime._step();
    expect(vm.runtime.threads).toEqual([]);
  });
  expect([await after(), fakeDevice.written[wedo("1565")]]).toMatchObject([{ ends: 1 }, [[1, 1, 1, 100]]]);
});

it("reads a Go Direct sensor through its maker's protocol", async () => {
  const measure = actAsForceSensor();
  await connect("gdxfor");
  // The turning of 30, 40 and 0 gives a spin of 50, and equal pulls of 6.93 on two axes give 45
  // degrees.
  measure(-7.26, 0, 6.93, 6.93, 30, 40, 0);
  expect(["getForce", "getRotation", "isTilted", "isFreeFall"].map((name) => run(`gdxfor_${name}`))).toEqual([
    -7.3,
    50,
    true,
    false,
  ]);
  expect(["front", "back", "left"].map((TILT) => run("gdxfor_getTilt", { TILT }))).toEqual([-45, 45, 0]);
  expect(run("gdxfor_whenForcePushedOrPulled", { PUSH_PULL_OPTIONS: "pushed" })).toBe(true);
  // When it began to measure, what can't be a number, and what was cut short.
  const answers = "b41e6675-a329-40e0-aa01-44d2f444babe";
  fakeDevice.report(answers, [0x20, 16, 0, 0, 12, 0, 1, 0, 9, 9, 9, 9, 9, 9, 9, 9]);
  // The last four bytes are a 32-bit float, low byte first: 0x7fc00000, which is NaN.
  fakeDevice.report(answers, [0x20, 12, 0, 0, 8, 0, 1, 1, 0, 0, 0xc0, 0x7f]);
  fakeDevice.report(answers, [0x20, 0]);
  expect(run("gdxfor_getForce")).toBe(-7.3);
  // Of one message the second piece is lost, of another the first.
  fakeDevice.report(answers, [0x20, 37, ...new Array(18).fill(6)]);
  measure(3, 0, 0, 9.8, 0, 0, 0);
  expect(run("gdxfor_getForce")).toBe(3);
  // Looks like the last 17 bytes of a message of 37. Taken for a beginning, its second byte would
  // announce 200 bytes and swallow the next measurement.
  fakeDevice.report(answers, [6, 200, ...new Array(15).fill(6)]);
  measure(4, 0, 0, 9.8, 0, 0, 0);
  expect(run("gdxfor_getForce")).toBe(4);
  fakeDevice.lose();
  // Without a device the blocks fall back to 0 and false, not to the last reading.
  expect([run("gdxfor_getForce"), run("gdxfor_isTilted")]).toEqual([0, false]);
});
