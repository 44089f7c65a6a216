/*
 * Updates the firmware of a micro:bit over USB. The user picks a device, the start of its serial
 * number tells the board's generation, and the downloaded Universal Hex is split into one file for
 * each generation. Both are settled before the connection opens, so an unknown board or unsuitable
 * file fails without a write. After that the client is disconnected whether or not the write
 * succeeds.
 */
import { addresses } from "#distribution/product.ts";
import { guiLog } from "../log.ts";
import { separateUniversalHex } from "./universal-hex.ts";

export type MicroBitVersion = "V1" | "V2";

/** By the board's id, which also begins its serial number. */
const boardVersions: Readonly<Record<string, MicroBitVersion>> = {
  "9900": "V1",
  "9901": "V1",
  "9903": "V2",
  "9904": "V2",
  "9905": "V2",
  "9906": "V2",
};

/** The board's interface as USB names it. */
const daplink = { vendorId: 0x0d28, productId: 0x0204 };

interface UsbDevice {
  serialNumber?: string;
}

/** Writes programs onto the board. */
export interface FlashingClient {
  readonly connected: boolean;
  on(event: string, listener: (progress: number) => void): unknown;
  connect(): Promise<void>;
  flash(file: Uint8Array): Promise<void>;
  disconnect(): Promise<void>;
}

/** The firmware for each generation of the board, as an Intel HEX file. */
async function loadMicroBitFirmwareHexes(): Promise<Map<MicroBitVersion, Uint8Array>> {
  const response = await fetch(addresses.microbitFirmware ?? "");
  // `fetch` also resolves for answers such as 404, whose text would otherwise be read as firmware.
  if (!response.ok) throw new Error(`HTTP error! status: ${response.status}`);
  const text = await response.text();
  // An address record followed by a Block Start with four data bytes marks the universal format. A
  // plain Intel HEX file is turned away here with a message of its own.
  if (!/^:02000004[^\n]*\n+:0400000A/i.test(text)) throw new Error("Hex file must be in universal format");
  const files = new Map<MicroBitVersion, Uint8Array>();
  for (const [id, file] of separateUniversalHex(text)) {
    // The table's keys are hexadecimal text, so 39168 is looked up as "9900".
    const version = boardVersions[id.toString(16)];
    // One unknown board id refuses the whole file, even when the wanted version is in it.
    if (!version) throw new Error("Could not identify hex version");
    // Ids arrive in ascending order, so where two share a version, the higher one's file stays.
    files.set(version, new TextEncoder().encode(file));
  }
  return files;
}

async function makeClient(device: UsbDevice): Promise<FlashingClient> {
  // The USB library is loaded when a client is first needed, not with the editor.
  const { DAPLink, WebUSB } = await import("dapjs");
  return new DAPLink(new WebUSB(device as ConstructorParameters<typeof WebUSB>[0])) as unknown as FlashingClient;
}

export async function flashMicroBitFirmware(
  device: UsbDevice,
  onProgress?: (progress: number) => void,
  clientFor = makeClient,
): Promise<void> {
  guiLog.info("Connecting to micro:bit");
  const client = await clientFor(device);
  if (onProgress) client.on("progress", onProgress);
  guiLog.info("Checking micro:bit version");
  // "9903ff" is cut to "9903" and gives V2.
  const version = boardVersions[device.serialNumber?.slice(0, 4) ?? ""];
  if (!version) throw new Error("Could not identify micro:bit board version");
  guiLog.info("Collecting hex file");
  const file = (await loadMicroBitFirmwareHexes()).get(version);
  if (!file) throw new Error(`Could not find hex file for micro:bit ${version}`);
  guiLog.info(`Connecting to micro:bit ${version}`);
  // Outside the `try`: when connecting fails, there is nothing to disconnect.
  await client.connect();
  try {
    guiLog.info("Sending hex file...");
    await client.flash(file);
  } finally {
    guiLog.info(client.connected ? "Disconnecting" : "Already disconnected");
    // Whether the firmware has been written is what counts; a board that was unplugged cannot take leave.
    if (client.connected) {
      // A rejection here would take the place of the error from `flash`, so it is logged instead.
      await client.disconnect().catch((error) => guiLog.error("The micro:bit could not be disconnected:", error));
    }
  }
}

/** Lets the user choose the board and updates it. */
export async function updateMicroBit(onProgress: (progress: number) => void): Promise<void> {
  guiLog.info("Selecting micro:bit");
  const { usb } = navigator as unknown as { usb: { requestDevice(options: object): Promise<UsbDevice> } };
  // When the user closes the chooser without a choice, the request rejects and no flashing starts.
  await flashMicroBitFirmware(await usb.requestDevice({ filters: [daplink] }), onProgress);
}
