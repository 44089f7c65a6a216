/*
 * Decides what each button and axis of a controller does, as a list with one mapping for each.
 * Mappings stored in the project replace the defaults outright; otherwise the keys that the
 * project uses choose between arrows, WASD and cursor movement. Either list is then fitted to the
 * controller's count, with gaps in an entry filled from `defaults` and unusable entries left
 * empty.
 */
import { createLogger } from "../../util/logger.ts";

const log = createLogger("gamepad");

/** Right, left, up and down in stage units. */
const cursorDirections = ["+x", "-x", "+y", "-y"] as const;
type CursorDirection = (typeof cursorDirections)[number];

export const isCursorDirection = (value: unknown): value is CursorDirection =>
  cursorDirections.includes(value as CursorDirection);

export interface KeyMapping {
  type: "key";
  /** Names of keys as pages report them. `low` is pressed below minus the dead zone. */
  high: string | null;
  low: string | null;
  /**
   * Reaching the dead zone exactly counts as pressed.
   */
  deadZone: number;
}

interface MouseMapping {
  type: "mousedown";
  button: number;
  deadZone: number;
}

interface CursorMapping {
  type: "virtual_cursor";
  high: CursorDirection | "" | null;
  low: CursorDirection | "" | null;
  /**
   * Stage units per millisecond at full push.
   */
  sensitivity: number;
  deadZone: number;
}

/** What a button or an axis does. */
export type Mapping = KeyMapping | MouseMapping | CursorMapping;

/** What is known about the project when the default mappings are made. */
export interface GamepadHints {
  usedKeys: ReadonlySet<string>;
  /** Mappings that the project brings along. */
  importedSettings: { axes: unknown[]; buttons: unknown[] } | null;
}

const defaults: { readonly [Type in Mapping["type"]]: Omit<Extract<Mapping, { type: Type }>, "type"> } = {
  key: { high: "", low: "", deadZone: 0.5 },
  mousedown: { button: 0, deadZone: 0.5 },
  virtual_cursor: { high: "", low: "", sensitivity: 10, deadZone: 0.5 },
};

export const emptyMapping = (): Mapping => ({ type: "key", high: null, low: null, deadZone: 0.5 });

/** A usable mapping out of what a project stores or a caller leaves out. */
export function prepareMapping(mapping: unknown): Mapping {
  if (typeof mapping !== "object" || mapping === null) {
    log.warn("invalid mapping", mapping);
    return emptyMapping();
  }
  const { type } = mapping as { type?: string };
  // `hasOwn` keeps out inherited names such as "toString", which a plain lookup would find.
  if (type === undefined || !Object.hasOwn(defaults, type)) {
    log.warn("unknown mapping type", type);
    return emptyMapping();
  }
  // The order matters: the entry's own fields come last and override the defaults. The result is a
  // new object, so changing a controller's mapping leaves the shared presets as they were.
  return { type, ...defaults[type as Mapping["type"]], ...mapping } as Mapping;
}

/** As many mappings as the controller has buttons or axes. */
const padMappings = (mappings: readonly unknown[], count: number): Mapping[] =>
  Array.from({ length: count }, (_, i) => (i < mappings.length ? prepareMapping(mappings[i]) : emptyMapping()));

/** What the two axes of a stick do. */
export type AxisPair = readonly [horizontal: Mapping, vertical: Mapping];

const keyAxes = (right: string, left: string, down: string, up: string): AxisPair => [
  { type: "key", high: right, low: left, deadZone: 0.5 },
  { type: "key", high: down, low: up, deadZone: 0.5 },
];
export const arrowsAxisPreset = keyAxes("ArrowRight", "ArrowLeft", "ArrowDown", "ArrowUp");
export const wasdAxisPreset = keyAxes("d", "a", "s", "w");
/**
 * The vertical signs are swapped because a stick pushed down reports positive values, while y
 * grows upwards on the stage. A push of 0.6 has strength (0.6 - 0.2) / 0.8 = 0.5, so a frame of 16
 * ms moves the cursor 0.25 * 0.6 * 16 = 2.4 units.
 */
export const cursorAxisPreset: AxisPair = [
  { type: "virtual_cursor", high: "+x", low: "-x", sensitivity: 0.6, deadZone: 0.2 },
  { type: "virtual_cursor", high: "-y", low: "+y", sensitivity: 0.6, deadZone: 0.2 },
];

const arrows = ["ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"];

/** How the project is steered. */
function steeringOf(keys: ReadonlySet<string>) {
  // One complete pair is enough; w and a without their opposites don't count as steering.
  const usesWASD = (keys.has("w") && keys.has("s")) || (keys.has("a") && keys.has("d"));
  return { usesArrows: arrows.some((key) => keys.has(key)), usesWASD };
}

export function getDefaultButtonMappings({ importedSettings, usedKeys }: GamepadHints, count: number): Mapping[] {
  if (importedSettings) return padMappings(importedSettings.buttons, count);
  const { usesArrows, usesWASD } = steeringOf(usedKeys);
  const taken = new Set(usesWASD ? ["w", "a", "s", "d"] : []);
  // Gives out the first candidate that the project uses and marks it as taken, so that later calls
  // can't assign it again.
  const take = (candidates: readonly string[]): string | null => {
    const key = candidates.find((each) => usedKeys.has(each) && !taken.has(each)) ?? null;
    if (key !== null) taken.add(key);
    return key;
  };
  const menuKeys = ["p", "q", "r"];
  // The menu keys are left out here, or an action button could use them up before start and back
  // get their turn.
  const letters = [...usedKeys].filter((key) => key.length === 1 && !menuKeys.includes(key));
  const actionKeys = [" ", "Enter", "e", "f", "z", "x", "c", ...letters];

  // The up key often means jumping, so it also goes on the first face button. It is not marked as
  // taken, because the directions use it too.
  const steeringUp = usesArrows && usedKeys.has("ArrowUp") ? "ArrowUp" : usesWASD && usedKeys.has("w") ? "w" : null;
  const primary = steeringUp ?? take(actionKeys);
  let [first, second, third] = [take(actionKeys), take(actionKeys), take(actionKeys)];
  // With no action key, all four buttons repeat the primary one. With a single action key the two
  // alternate: Space and e give Space, e, Space, e.
  if (primary !== null && first === null) first = second = third = primary;
  else if (primary !== null && second === null) [second, third] = [primary, first];
  // Start chooses first, so a lone menu key lands there and back stays empty.
  const start = take(menuKeys);
  const back = take(menuKeys);

  const key = (high: string | null) => ({ type: "key", high });
  const click = { type: "mousedown" };
  const directions = usesArrows || !usesWASD ? arrows : ["w", "s", "a", "d"];
  // The order follows the browser's standard gamepad layout: four face buttons, four shoulder
  // buttons, back, start, two stick presses, then up, down, left, right.
  const buttons = [
    ...[primary, first, second, third].map(key),
    ...[click, click, click, click],
    key(back),
    key(start),
    ...[emptyMapping(), emptyMapping()],
    ...directions.map(key),
  ];
  return padMappings(buttons, count);
}

export function getDefaultAxisMappings({ importedSettings, usedKeys }: GamepadHints, count: number): Mapping[] {
  if (importedSettings) return padMappings(importedSettings.axes, count);
  // Only four axes are read as two sticks; with any other count, no axis does anything by default.
  if (count !== 4) return padMappings([], count);
  const { usesArrows, usesWASD } = steeringOf(usedKeys);
  // WASD goes first here but arrows go first for the directional buttons, so a project that uses
  // both can be steered either way.
  const left = usesWASD ? wasdAxisPreset : usesArrows ? arrowsAxisPreset : cursorAxisPreset;
  return padMappings([...left, ...cursorAxisPreset], count);
}
