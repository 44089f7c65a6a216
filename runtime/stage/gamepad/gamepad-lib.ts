import { createLogger } from "../../util/logger.ts";
import { clamp } from "../../util/numbers.ts";
import {
  emptyMapping,
  type GamepadHints,
  getDefaultAxisMappings,
  getDefaultButtonMappings,
  isCursorDirection,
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

/** The name under which a controller is known. */
export const gamepadKey = ({ id, index }: Gamepad): string => `${id} (${index})`;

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
  /** Gets the browser's list of controllers in each frame, before what they do counts. */
  onFrame: ((gamepads: readonly (Gamepad | null)[]) => void) | null = null;
  private isActive = true;
  private animationFrame: number | null = null;
  private currentTime: number | null = null;
  private deltaTime = 0;
  private keys = new Set<string>();
  private buttons = new Set<number>();

  constructor() {
    super();
    addEventListener("gamepadconnected", ({ gamepad }) => this.connect(gamepad));
    addEventListener("gamepaddisconnected", ({ gamepad }) => this.disconnect(gamepad));
    document.addEventListener("visibilitychange", () => this.follow());
  }

  /** Whether the browser is known for controllers that are not found or do the wrong thing. */
  static browserHasBrokenGamepadAPI({ getGamepads, userAgent }: Partial<Navigator> = navigator): boolean {
    if (!getGamepads) return true;
    const has = (name: string) => userAgent!.includes(name);
    if (has("Firefox") && has("Linux")) return Number(/Firefox\/(\d+)/.exec(userAgent!)?.[1]) < 123;
    return has("Firefox") && has("Mac OS");
  }

  /** While it is off, nothing is heard but which controllers there are. */
  setActive(isActive: boolean): void {
    this.isActive = isActive;
    this.follow();
  }

  /** Fulfilled when there is a controller. */
  gamepadConnected(): Promise<void> {
    if (this.gamepads.size > 0) return Promise.resolve();
    return new Promise((resolve) => this.addEventListener("gamepadconnected", () => resolve(), { once: true }));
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
    this.gamepads.set(gamepadKey(gamepad), data);
    this.follow();
    this.send("gamepadconnected", data);
  }

  private disconnect(gamepad: Gamepad): void {
    log.info("disconnected", gamepad.id);
    const data = this.gamepads.get(gamepadKey(gamepad));
    this.gamepads.delete(gamepadKey(gamepad));
    this.send("gamepaddisconnected", data);
    this.follow();
  }

  /** Looks at the controllers in each frame, for as long as somebody wants to know and there are any. */
  private follow(): void {
    // A hidden page gets no frames, while its project may go on.
    if (this.isActive && this.gamepads.size > 0 && !document.hidden) {
      this.animationFrame ??= requestAnimationFrame(this.update);
      return;
    }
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
      // What rests does nothing, whatever dead zone a project brings along.
      if (!mapping || value === 0) return;
      if (mapping.type === "mousedown") {
        if (Math.abs(value) >= mapping.deadZone) buttons.add(mapping.button);
        return;
      }
      const { deadZone, high, low } = mapping;
      const [isHigh, isLow] = [value >= deadZone, value <= -deadZone];
      if (mapping.type === "virtual_cursor") this.moveCursor(isLow ? low : isHigh ? high : null, value, mapping);
      else {
        const key = isHigh ? high : isLow ? low : null;
        if (key) keys.add(key);
      }
    };
    const gamepads = navigator.getGamepads();
    for (const gamepad of gamepads) {
      const data = gamepad && this.gamepads.get(gamepadKey(gamepad));
      if (!data) continue;
      for (const [i, { value }] of gamepad.buttons.entries()) evaluate(value, data.buttonMappings[i]);
      for (const [i, value] of gamepad.axes.entries()) evaluate(value, data.axesMappings[i]);
    }
    this.onFrame?.(gamepads);
    this.sendChanges(keys, buttons);
    const cursor = this.virtualCursor;
    if (!cursor.modified) return;
    cursor.modified = false;
    cursor.x = clamp(cursor.x, cursor.minX, cursor.maxX);
    cursor.y = clamp(cursor.y, cursor.minY, cursor.maxY);
    this.send("mousemove", { x: cursor.x, y: cursor.y });
  };

  /** The farther a stick is pushed, the faster the cursor runs. */
  private moveCursor(direction: unknown, value: number, mapping: { deadZone: number; sensitivity: number }): void {
    const strength = (Math.abs(value) - mapping.deadZone) / (1 - mapping.deadZone);
    const step = strength ** 2 * mapping.sensitivity * this.deltaTime;
    // Mappings that come with a project may hold anything. With a dead zone of 1 nothing is left to push.
    if (!isCursorDirection(direction) || !(mapping.deadZone < 1) || !Number.isFinite(step)) return;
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
