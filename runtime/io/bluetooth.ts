import { type DeviceAccess, type DeviceConnection, isNoChoice, noteBroken } from "./device-link.ts";

// The part of the web engine's Bluetooth interface that is used here.

interface Characteristic extends EventTarget {
  value?: DataView;
  startNotifications(): Promise<unknown>;
  writeValue(value: BufferSource): Promise<void>;
}

interface Device extends EventTarget {
  id: string;
  name?: string;
  gatt: {
    connect(): Promise<unknown>;
    disconnect(): void;
    getPrimaryService(id: string): Promise<{ getCharacteristic(id: string): Promise<Characteristic> }>;
  };
}

export interface DeviceRequest {
  filters: { namePrefix?: string; services?: string[] }[];
  optionalServices?: string[];
}

interface Bluetooth {
  /** False when the computer has no Bluetooth, or when it is switched off. */
  getAvailability(): Promise<boolean>;
  requestDevice(request: DeviceRequest): Promise<Device>;
}

export class BluetoothConnection implements DeviceConnection {
  readonly #device: Device;
  readonly #characteristics = new Map<string, Promise<Characteristic>>();
  /** A device does one thing at a time. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(device: Device) {
    this.#device = device;
  }

  #then<Result>(act: () => Promise<Result>): Promise<Result> {
    const result = this.#last.then(act);
    this.#last = result.catch(() => {});
    return result;
  }

  #find(service: string, id: string): Promise<Characteristic> {
    const known = this.#characteristics.get(id);
    if (known) return known;
    const found = this.#device.gatt.getPrimaryService(service).then((owner) => owner.getCharacteristic(id));
    this.#characteristics.set(id, found);
    return found;
  }

  /** Passes on each value that the device reports. Rejects when it has no such characteristic. */
  listen(service: string, id: string, handle: (value: DataView) => void): Promise<void> {
    return this.#then(async () => {
      const characteristic = await this.#find(service, id);
      characteristic.addEventListener("characteristicvaluechanged", () => {
        try {
          if (characteristic.value) handle(characteristic.value);
        } catch (error) {
          noteBroken(error);
        }
      });
      await characteristic.startNotifications();
    });
  }

  write(service: string, id: string, bytes: readonly number[]): Promise<void> {
    return this.#then(async () => (await this.#find(service, id)).writeValue(new Uint8Array(bytes)));
  }

  close(): void {
    this.#device.gatt.disconnect();
  }
}

/** Devices of one kind that the web engine reaches over Bluetooth. The user picks one in its own list. */
export class BluetoothAccess implements DeviceAccess<BluetoothConnection> {
  readonly #request: DeviceRequest;
  #device: Device | null = null;

  constructor(request: DeviceRequest) {
    this.#request = request;
  }

  async find() {
    const { bluetooth } = globalThis.navigator as { bluetooth?: Bluetooth };
    if (!(await bluetooth?.getAvailability())) throw new Error("There is no Bluetooth.");
    try {
      this.#device = await bluetooth!.requestDevice(this.#request);
    } catch (error) {
      if (isNoChoice(error)) return [];
      throw error;
    }
    const { id, name = id } = this.#device;
    return [{ peripheralId: id, name }];
  }

  async open(peripheralId: string, onLost: () => void): Promise<BluetoothConnection> {
    const device = this.#device;
    if (device?.id !== peripheralId) throw new Error(`There is no device ${peripheralId}.`);
    await device.gatt.connect();
    device.addEventListener("gattserverdisconnected", onLost, { once: true });
    return new BluetoothConnection(device);
  }
}
