/** What tests see of the fake device. */
export interface FakeDevice {
  /** Values that were written, by characteristic. */
  written: Record<string, number[][]>;
  /** For devices that answer. */
  onWrite(characteristic: string, bytes: number[]): void;
  isConnected: boolean;
  /** The device reports a value. */
  report(characteristic: string, bytes: number[]): void;
  /** It goes out of reach. */
  lose(): void;
  /** Until this is called, connecting takes for ever. */
  answer(): void;
}

/**
 * Puts one device behind the web engine's Bluetooth, under the global name `fakeDevice`. The function stands for itself,
 * so that a page can run it too.
 */
export function installFakeBluetooth(name: string): void {
  const characteristics = new Map<string, EventTarget & { value?: DataView }>();
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const fake: FakeDevice = {
    written: {},
    onWrite() {},
    isConnected: false,
    report(id, bytes) {
      const characteristic = characteristics.get(id)!;
      characteristic.value = new DataView(new Uint8Array(bytes).buffer);
      characteristic.dispatchEvent(new Event("characteristicvaluechanged"));
    },
    lose() {
      fake.isConnected = false;
      device.dispatchEvent(new Event("gattserverdisconnected"));
    },
    answer,
  };
  const getCharacteristic = async (id: string) => {
    const characteristic = Object.assign(new EventTarget(), {
      startNotifications: async () => {},
      async writeValue(value: Uint8Array) {
        if (!fake.isConnected) throw new Error("The device has gone.");
        (fake.written[id] ??= []).push([...value]);
        fake.onWrite(id, [...value]);
      },
    });
    characteristics.set(id, characteristic);
    return characteristic;
  };
  const gatt = {
    async connect() {
      await answered;
      fake.isConnected = true;
    },
    disconnect() {
      if (fake.isConnected) fake.lose();
    },
    getPrimaryService: async () => ({ getCharacteristic }),
  };
  const device = Object.assign(new EventTarget(), { id: "fake", name, gatt });
  const bluetooth = { getAvailability: async () => true, requestDevice: async () => device };
  Object.defineProperty(globalThis.navigator, "bluetooth", { configurable: true, value: bluetooth });
  Object.assign(globalThis, { fakeDevice: fake });
}
