import type { FakeDevice } from "./fake-bluetooth.ts";

declare const fakeDevice: FakeDevice;

/**
 * Has the fake device answer as a Go Direct Force & Acceleration sensor does. Gives a function with which it reports its
 * seven values, once it measures: force, acceleration, rotation. Stands for itself, so that a page can run it too.
 */
export function actAsForceSensor(): (...values: number[]) => void {
  const commands = "f4bf14a6-c7d5-4b6d-8aa8-df1a7c83adcb";
  const answers = "b41e6675-a329-40e0-aa01-44d2f444babe";
  const all = 0b1111_1110;
  const greeting = "26,165,74,6,73,7,72,8,71,9,70,10,69,11,68,12,67,13,66,14,65";
  const setInterval = [0x1b, 0xff, 0, 0x50, 0xc3, 0, 0, 0, 0, 0, 0];
  const measure = [0x18, 0xff, 1, all, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0];
  const known = [greeting, String(setInterval), String(measure)];
  let isMeasuring = false;
  /** More than 20 bytes come in pieces. */
  const tell = (bytes: number[]) => {
    bytes[1] = bytes.length;
    for (let at = 0; at < bytes.length; at += 20) fakeDevice.report(answers, bytes.slice(at, at + 20));
  };
  let received: number[] = [];
  fakeDevice.onWrite = (characteristic, bytes) => {
    if (characteristic !== commands) return;
    received.push(...bytes);
    if (received.length < received[1]!) return;
    const [header, , number, checksum, ...command] = received;
    const sum = received.reduce((total, byte) => total + byte, 0) - checksum!;
    received = [];
    // What it doesn't know it doesn't answer.
    if (header !== 0x58 || (sum & 0xff) !== checksum || !known.includes(String(command))) return;
    isMeasuring = String(command) === String(measure);
    setTimeout(() => tell([0x98, 0, 0, 0, command[0]!, number!, 0]));
  };
  return (...values) => {
    const floats = (list: number[]) => new Uint8Array(new Float32Array(list).buffer);
    if (isMeasuring) tell([0x20, 0, 0, 0, 6, all, 0, 1, 0, ...floats(values)]);
  };
}
