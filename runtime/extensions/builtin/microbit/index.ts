/*
 * Turns blocks into questions and commands for a Board, which DeviceLink provides once a
 * connection is made. Reporters and conditions don't wait for the device: they read what the Board
 * has stored from its last messages. Commands write to it and return a promise, by which a caller
 * can tell when the write is done. Without a device, conditions give false, numbers give 0 and
 * nothing is sent, so each method has to allow for a missing device.
 */
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { BluetoothAccess } from "../../../io/bluetooth.ts";
import { DeviceLink } from "../../../io/device-link.ts";
import { describe } from "../describe.ts";
import { tiltOf } from "../tilt.ts";
import { Board, boardRequest } from "./board.ts";
import { gestures } from "./gestures.ts";
import { symbols } from "./symbols.ts";

const ALL_ON = "1".repeat(25);
const ALL_OFF = "0".repeat(25);

/** Reads the sensors of a micro:bit and lights its lights. */
export class MicroBit {
  /** Without a connection the sensors are at rest. */
  readonly #link;

  constructor(runtime: Runtime) {
    // Board.begin fails only if every service fails. A board that lacks some of them still
    // connects, and their values stay as Board sets them at first.
    this.#link = new DeviceLink(runtime, "microbit", new BluetoothAccess(boardRequest), (connection) =>
      new Board(connection).begin(),
    );
  }

  getInfo() {
    return describe("microbit", {
      name: "micro:bit",
      icon: "M3 6h18v12H3zM8 10h.01M12 10h.01M16 10h.01M8 14h.01M12 14h.01M16 14h.01",
      showStatusButton: true,
      texts: {
        whenButtonPressed: { id: "microbit.whenButtonPressed", defaultMessage: "when [BUTTONS] button pressed" },
        whenGesture: { id: "microbit.whenGesture", defaultMessage: "when [GESTURE_OPTIONS]" },
        whenPinPressed: { id: "microbit.whenPinPressed", defaultMessage: "when pin [PINS] connected" },
        displaySymbol: { id: "microbit.displaySymbol", defaultMessage: "display [MATRIX]" },
        displayText: { id: "microbit.displayText", defaultMessage: "display text [TEXT]" },
        displayClear: { id: "microbit.displayClear", defaultMessage: "clear display" },
        raiseAlert: { id: "microbit.raiseAlert", defaultMessage: "raise alert" },
        runMagneto: { id: "microbit.runMagneto", defaultMessage: "calibrate compass" },
        setMatrix: { id: "microbit.setMatrix", defaultMessage: "set display to [LIGHTS]" },
        getMagneticForce: { id: "microbit.getMagneticForce", defaultMessage: "magnetic force" },
        getTilt: { id: "microbit.getTilt", defaultMessage: "tilt angle [TILT_AXES]" },
        getCompass: { id: "microbit.getCompass", defaultMessage: "compass direction" },
      },
      menuTexts: {
        buttons: { AB: "A+B" },
        gestureOptions: {
          shake: { id: "microbit.shake", defaultMessage: "shaken" },
          "tilt up": { id: "microbit.tiltUp", defaultMessage: "tilted up" },
          "tilt down": { id: "microbit.tiltDown", defaultMessage: "tilted down" },
          "tilt left": { id: "microbit.tiltLeft", defaultMessage: "tilted left" },
          "tilt right": { id: "microbit.tiltRight", defaultMessage: "tilted right" },
          "face up": { id: "microbit.faceUp", defaultMessage: "face up" },
          "face down": { id: "microbit.faceDown", defaultMessage: "face down" },
          freely: { id: "microbit.freely", defaultMessage: "falling freely" },
        },
        MATRIX: {
          heart: { id: "microbit.heart", defaultMessage: "heart" },
          happy: { id: "microbit.happy", defaultMessage: "happy" },
          sad: { id: "microbit.sad", defaultMessage: "sad" },
          confused: { id: "microbit.confused", defaultMessage: "confused" },
          angry: { id: "microbit.angry", defaultMessage: "angry" },
          asleep: { id: "microbit.asleep", defaultMessage: "asleep" },
          surprised: { id: "microbit.surprised", defaultMessage: "surprised" },
          meh: { id: "microbit.meh", defaultMessage: "meh" },
          yes: { id: "microbit.yes", defaultMessage: "yes" },
          no: { id: "microbit.no", defaultMessage: "no" },
          arrow_north: { id: "microbit.arrowNorth", defaultMessage: "arrow north" },
          arrow_e: { id: "microbit.arrowEast", defaultMessage: "arrow east" },
          arrow_s: { id: "microbit.arrowSouth", defaultMessage: "arrow south" },
          arrow_w: { id: "microbit.arrowWest", defaultMessage: "arrow west" },
        },
      },
    });
  }

  whenButtonPressed({ BUTTONS }: BlockArguments): boolean {
    const { A = false, B = false } = this.#link.device?.buttons ?? {};
    // With only A down, "A" gives true, "B" and "AB" give false. False is not nullish, so it
    // stands; only a choice outside the three, such as "any", falls through to either button.
    return { A, B, AB: A && B }[String(BUTTONS)] ?? (A || B);
  }

  whenGesture({ GESTURE_OPTIONS }: BlockArguments): boolean {
    const board = this.#link.device;
    const name = String(GESTURE_OPTIONS);
    // The check for an own property keeps inherited names such as "toString" from being called as
    // gestures.
    return board !== null && Object.hasOwn(gestures, name) && gestures[name]!(board.acceleration);
  }

  whenPinPressed({ PINS }: BlockArguments): boolean {
    // A choice that is no number becomes NaN, which finds no pin and gives false.
    return this.#link.device?.pins[Number(PINS)] ?? false;
  }

  displaySymbol({ MATRIX }: BlockArguments): Promise<void> | undefined {
    const name = String(MATRIX);
    // A name without a symbol leaves the display as it is.
    return Object.hasOwn(symbols, name) ? this.#show(symbols[name]!) : undefined;
  }

  /** Ends when the text has run past. */
  async displayText({ TEXT }: BlockArguments): Promise<void> {
    // Board sends at most 20 bytes. Cutting here too keeps the wait below from growing with text
    // that is never shown.
    const text = String(TEXT).slice(0, 20);
    if (!this.#link.device || text === "") return;
    await this.#link.device.showText(text);
    // The write ends long before the text has run past, so the time is reckoned at 0.7 seconds a
    // character: "Hello" takes 3.5 seconds, and 20 characters take 14.
    await new Promise((resolve) => setTimeout(resolve, text.length * 700));
  }

  displayClear(): Promise<void> | undefined {
    return this.#show(ALL_OFF);
  }

  async raiseAlert(): Promise<void> {
    // Two flashes, with a quarter of a second after each change. It ends with the lights off, so
    // what was displayed before is gone.
    for (const lights of [ALL_ON, ALL_OFF, ALL_ON, ALL_OFF]) {
      await this.#show(lights);
      await new Promise((resolve) => setTimeout(resolve, 250));
    }
  }

  runMagneto(): Promise<void> | undefined {
    return this.#link.device?.calibrateCompass();
  }

  setMatrix({ LIGHTS }: BlockArguments): Promise<void> | undefined {
    return this.#show(String(LIGHTS));
  }

  #show(lights: string): Promise<void> | undefined {
    // Board cuts the string into rows by position, so separators must go first: "11111 00000"
    // becomes "1111100000", the first row lit and the others dark. Missing digits count as off.
    return this.#link.device?.show(lights.replace(/[^01]/g, ""));
  }

  getMagneticForce(): number {
    // The length of the vector, whatever its direction: (30, -40, 0) gives 50. The single 0 stands
    // in for the field without a device.
    return Math.round(Math.hypot(...(this.#link.device?.magneticField ?? [0])));
  }

  getTilt({ TILT_AXES }: BlockArguments): number {
    // Numbers the axes as the gestures do: 0 for x, 1 for y, 2 for z.
    const axis = ["x", "y", "z"].indexOf(String(TILT_AXES));
    return this.#link.device ? Math.round(tiltOf(this.#link.device.acceleration, axis)) : 0;
  }

  getCompass(): number {
    // Board keeps the bearing as reported, so it needs no rounding.
    return this.#link.device?.bearing ?? 0;
  }

  dispose(): void {
    this.#link.dispose();
  }
}
