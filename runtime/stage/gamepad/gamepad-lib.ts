import { createLogger } from "../../util/logger.ts";
import { clamp } from "../../util/numbers.ts";
import {
  type CursorDirection,
  emptyMapping,
  type GamepadHints,
  getDefaultAxisMappings,
  getDefaultButtonMappings,
  type Mapping,
} from "./mappings.ts";

const log = createLogger("gamepad");

/** A connected controller and what its buttons and axes do. */
export class GamepadData {
  hints!: GamepadHints;
  buttonMappings: Mapping[] = [];
  axesMappings: Mapping[] = [];

  constructor(
    readonly gamepad: Gamepad,
    readonly gamepadLib: GamepadLib,
  ) {
    this.resetMappings();
  }

  resetMappings(): void {
    this.hints = this.gamepadLib.getHints();
    this.buttonMappings = getDefaultButtonMappings(this.hints, this.gamepad.buttons.length);
    this.axesMappings = getDefaultAxisMappings(this.hints, this.gamepad.axes.length);
  }

  clearMappings(): void {
    this.buttonMappings = this.gamepad.buttons.map(emptyMapping);
    this.axesMappings = this.gamepad.axes.map(emptyMapping);
  }
}

const keyOf = ({ id, index }: Gamepad): string => `${id} (${index})`;

/** Milliseconds that the cursor moves at most in one frame, as after a pause. */
const LONGEST_FRAME = 1000;

/**
 * Turns what connected controllers do into events: "keydown" and "keyup" with a key, "mousedown" and "mouseup" with a
 * button, "mousemove" with a place on the stage; "gamepadconnected" and "gamepaddisconnected" with their record.
 */
export class GamepadLib extends EventTarget {
  readonly gamepads = new Map<string, GamepadData>();
  readonly virtualCursor = {
    x: 0,
    y: 0,
    minX: Number.NEGATIVE_INFINITY,
    maxX: Number.POSITIVE_INFINITY,
    minY: Number.NEGATIVE_INFINITY,
    maxY: Number.POSITIVE_INFINITY,
    modified: false,
  };
  private animationFrame: number | null = null;
  private currentTime: number | null = null;
  private deltaTime = 0;
  private keys = new Set<string>();
  private buttons = new Set<number>();

  constructor() {
    super();
    addEventListener("gamepadconnected", ({ gamepad }) => this.connect(gamepad));
    addEventListener("gamepaddisconnected", ({ gamepad }) => this.disconnect(gamepad));
  }

  /** Replaced by those who know the project. */
  getUserHints(): Partial<GamepadHints> {
    return {};
  }

  getHints(): GamepadHints {
    return { usedKeys: new Set(), importedSettings: null, ...this.getUserHints() };
  }

  resetControls(): void {
    for (const gamepad of this.gamepads.values()) gamepad.resetMappings();
  }

  clearControls(): void {
    for (const gamepad of this.gamepads.values()) gamepad.clearMappings();
  }

  private send(type: string, detail: unknown): void {
    this.dispatchEvent(new CustomEvent(type, { detail }));
  }

  private connect(gamepad: Gamepad): void {
    log.info("connected", gamepad.id);
    const data = new GamepadData(gamepad, this);
    this.gamepads.set(keyOf(gamepad), data);
    this.animationFrame ??= requestAnimationFrame(this.update);
    this.send("gamepadconnected", data);
  }

  private disconnect(gamepad: Gamepad): void {
    log.info("disconnected", gamepad.id);
    const data = this.gamepads.get(keyOf(gamepad));
    this.gamepads.delete(keyOf(gamepad));
    this.send("gamepaddisconnected", data);
    if (this.gamepads.size > 0) return;
    if (this.animationFrame !== null) cancelAnimationFrame(this.animationFrame);
    this.animationFrame = this.currentTime = null;
    // Nobody else would tell that they are not held any more.
    this.sendChanges(new Set(), new Set());
  }

  private readonly update = (time: number): void => {
    this.deltaTime = clamp(time - (this.currentTime ?? time), 0, LONGEST_FRAME);
    this.currentTime = time;
    this.animationFrame = requestAnimationFrame(this.update);
    const keys = new Set<string>();
    const buttons = new Set<number>();
    const evaluate = (value: number, mapping: Mapping | undefined) => {
      if (!mapping) return;
      if (mapping.type === "mousedown") {
        if (Math.abs(value) >= mapping.deadZone) buttons.add(mapping.button);
        return;
      }
      const { deadZone, high, low } = mapping;
      const chosen = value <= -deadZone ? low : value >= deadZone ? high : null;
      if (!chosen) return;
      if (mapping.type === "key") keys.add(chosen);
      else this.moveCursor(chosen as CursorDirection, Math.abs(value), mapping);
    };
    for (const gamepad of navigator.getGamepads()) {
      const data = gamepad && this.gamepads.get(keyOf(gamepad));
      if (!data) continue;
      for (const [i, { value }] of gamepad.buttons.entries()) evaluate(value, data.buttonMappings[i]);
      for (const [i, value] of gamepad.axes.entries()) evaluate(value, data.axesMappings[i]);
    }
    this.sendChanges(keys, buttons);
    const cursor = this.virtualCursor;
    if (!cursor.modified) return;
    cursor.modified = false;
    cursor.x = clamp(cursor.x, cursor.minX, cursor.maxX);
    cursor.y = clamp(cursor.y, cursor.minY, cursor.maxY);
    this.send("mousemove", { x: cursor.x, y: cursor.y });
  };

  /** The farther a stick is pushed, the faster the cursor runs. */
  private moveCursor(
    direction: CursorDirection,
    deflection: number,
    { deadZone, sensitivity }: { deadZone: number; sensitivity: number },
  ): void {
    const strength = deadZone < 1 ? (deflection - deadZone) / (1 - deadZone) : 1;
    const step = strength ** 2 * sensitivity * this.deltaTime;
    this.virtualCursor[direction[1] as "x" | "y"] += direction[0] === "-" ? -step : step;
    this.virtualCursor.modified = true;
  }

  private sendChanges(keys: Set<string>, buttons: Set<number>): void {
    const [oldKeys, oldButtons] = [this.keys, this.buttons];
    this.keys = keys;
    this.buttons = buttons;
    for (const key of keys) if (!oldKeys.has(key)) this.send("keydown", key);
    for (const key of oldKeys) if (!keys.has(key)) this.send("keyup", key);
    for (const button of buttons) if (!oldButtons.has(button)) this.send("mousedown", button);
    for (const button of oldButtons) if (!buttons.has(button)) this.send("mouseup", button);
  }
}
