/*
 * Flashes made-up firmware through a fake client and a stubbed `fetch`, then compares the bytes
 * handed to `flash` line by line. The sample file interleaves blocks of two boards, so it tests
 * the splitting as well as the choice by serial number. The last tests feed broken or unsuitable
 * files and expect an error.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { separateUniversalHex } from "./universal-hex.ts";
import { type FlashingClient, flashMicroBitFirmware } from "./update.ts";

const address = ":020000040000FA";
const next = ":020000040001F9";
const end = ":00000001FF";
const start = (id: string) => `:0400000A${id}C0DEBB`;
const data = ":0400000001020304F2";
/**
 * It carries the same data as `data`, so once rewritten as a data record it is equal to that.
 */
const custom = ":0400000D01020304E5";
const blockEnd = ":0400000BFFFFFFFFF5";

const universal = [
  ...[address, start("9900"), data, blockEnd],
  ...[address, start("9903"), custom, next, data, blockEnd],
  // Goes on where it was.
  ...[next, start("9903"), data, blockEnd],
  ...[address, start("9900"), next, data, blockEnd],
  end,
].join("\r\n");

const flash = vi.fn(async () => {});
/**
 * It stays connected, so the update also tries to disconnect after a failed write.
 */
const client: FlashingClient = {
  connected: true,
  on() {},
  connect: async () => {},
  flash,
  disconnect: vi.fn(async () => {}),
};
const update = (serialNumber?: string) => flashMicroBitFirmware({ serialNumber }, undefined, async () => client);
const serve = (text: string) => vi.stubGlobal("fetch", async () => new Response(text));
const written = () => new TextDecoder().decode((flash.mock.calls.at(-1) as unknown[])[0] as Uint8Array);

beforeEach(() => {
  // Forgets earlier calls, on which both `written` and the check that nothing was flashed depend.
  flash.mockClear();
  serve(universal);
});

it("writes the part of the firmware that belongs to the board", async () => {
  await update("9903ff");
  // The custom record has become `data`, and the second block's repeated `next` is gone. The empty
  // string comes from the line break at the end.
  expect(written().split("\n")).toEqual([address, data, next, data, data, end, ""]);
  // The file has no block for 9901, but that board is a V1 like 9900 and gets the same firmware.
  await update("9901ff");
  expect(written().split("\n")).toEqual([address, data, next, data, end, ""]);
});

it("disconnects the board when writing has failed, and tells that failure, not the next one", async () => {
  flash.mockRejectedValueOnce(new Error("lost"));
  vi.mocked(client.disconnect).mockRejectedValueOnce(new Error("gone"));
  await expect(update("9903ff")).rejects.toThrow("lost");
  expect(client.disconnect).toHaveBeenCalled();
});

it.each([
  ["9902ff", universal, "Could not identify micro:bit board version"],
  [undefined, universal, "Could not identify micro:bit board version"],
  ["9903ff", [address, data, end].join("\n"), "Hex file must be in universal format"],
  ["9903ff", [address, start("9900"), data, end].join("\n"), "Could not find hex file for micro:bit V2"],
  ["9903ff", [address, start("9902"), data, end].join("\n"), "Could not identify hex version"],
])("a board %s with this file: %#", async (serialNumber, file, message) => {
  serve(file);
  await expect(update(serialNumber)).rejects.toThrow(message);
  // Version and file are settled before the client connects, so these failures leave the board as
  // it was.
  expect(flash).not.toHaveBeenCalled();
});

it.each([
  ["", "Empty Universal Hex."],
  [[address, start("9900"), data].join("\n"), "Universal Hex format invalid."],
  [[address, start("9900"), ":0000007788", end].join("\n"), "Record type '77' from record ':0000007788' is not valid."],
  [[address, start("9900"), ":0400000D0102", end].join("\n"), 'Could not parse Intel Hex record ":0400000D0102": '],
  [[address, ":0200000A9900C0", data, end].join("\n"), "Block Start record invalid: :0200000A9900C0"],
])("refuses broken files: %#", (text, message) => {
  // A string given to `toThrow` need only be part of the message, so the fourth case leaves out
  // the reason.
  expect(() => separateUniversalHex(text)).toThrow(message);
});
