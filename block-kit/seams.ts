/**
 * Everything that the kit takes from inside the library. Each entry has a test, so that an update of the
 * library shows at once what has moved.
 */
import * as Blockly from "blockly/core";
import { openSound } from "./sound.ts";

type Event = Blockly.Events.Abstract;

let queue: Event[] | undefined;

/**
 * The library's list of events that wait for the next frame. It is private, so a probe event is sent through
 * it once and the array that takes it is remembered.
 */
export function eventQueue(): Event[] {
  queue ??= findQueue();
  return queue;
}

function findQueue(): Event[] {
  const found: Event[][] = [];
  const probe = new Blockly.Events.UiBase();
  const original = Array.prototype.push;
  try {
    Array.prototype.push = function (this: unknown[], ...items: unknown[]) {
      if (items[0] === probe) found[0] = this as Event[];
      return original.apply(this, items);
    };
    Blockly.Events.fire(probe);
  } finally {
    Array.prototype.push = original;
  }
  const [list] = found;
  if (!list) throw new Error("The event queue of the block library was not found");
  list.splice(list.indexOf(probe), 1);
  return list;
}

let waiting: Set<Blockly.Block> | undefined;

/**
 * The library's list of scripts that wait to be drawn. It passes over those that are gone and never lets them go, nor their
 * workspace with its palette. It is private, and found as the one above.
 */
function scriptsToDraw(): Set<Blockly.Block> {
  waiting ??= findScriptsToDraw();
  return waiting;
}

function findScriptsToDraw(): Set<Blockly.Block> {
  const found: Set<Blockly.Block>[] = [];
  const probe = { getParent: () => null } as unknown as Blockly.BlockSvg;
  const original = Set.prototype.add;
  try {
    Set.prototype.add = function (this: Set<unknown>, item: unknown) {
      if (item === probe) found[0] = this as Set<Blockly.Block>;
      return original.call(this, item);
    };
    void Blockly.renderManagement.queueRender(probe);
  } finally {
    Set.prototype.add = original;
  }
  const [list] = found;
  if (!list) throw new Error("The list of scripts to draw was not found");
  list.delete(probe);
  return list;
}

/** For blocks that are gone. */
export const forgetToDraw = (block: Blockly.Block): unknown => scriptsToDraw().delete(block);

/** Members of a connection that only its own class may touch. */
interface InnerConnection {
  check: string[] | null;
}

export const connectionCheck = (connection: Blockly.Connection): string[] | null =>
  (connection as unknown as InnerConnection).check;

/** Whether a connection stands in the library's list by which others find it. */
export const isTracked = (connection: Blockly.RenderedConnection): boolean =>
  (connection as unknown as { trackedState: number }).trackedState === Blockly.RenderedConnection.TrackedState.TRACKED;

interface ConnectionList {
  connections: Blockly.RenderedConnection[];
}
/** Lists in which some connections do not stand where they belong. */
const unsorted = new WeakSet<object>();

/** Gives a connection another place. Its list is put in order once somebody looks into it, not for each that moves. */
export function moveUnsorted(connection: Blockly.RenderedConnection, x: number, y: number): void {
  Object.assign(connection, { x, y });
  unsorted.add((connection as unknown as { db: ConnectionList }).db);
}

/** All that the library does with such a list goes by the order. */
export function installSorting(): void {
  type Method = (this: ConnectionList, ...args: unknown[]) => unknown;
  const prototype = Blockly.ConnectionDB.prototype as unknown as Record<string, Method>;
  for (const name of ["addConnection", "removeConnection", "getNeighbours", "searchForClosest"]) {
    const method = prototype[name]!;
    prototype[name] = function (...args) {
      if (unsorted.delete(this)) this.connections.sort((one, other) => one.y - other.y);
      return method.apply(this, args);
    };
  }
}

/** In which a workspace finds its blocks. */
interface BlockLists {
  topBlocks: unknown[];
  topBoundedElements: unknown[];
  blockDB: Map<string, unknown>;
  typedBlocksDB: Map<string, unknown>;
  connectionDBList: { connections: unknown[] }[];
}

export function emptyBlockLists(workspace: Blockly.WorkspaceSvg): void {
  const lists = workspace as unknown as BlockLists;
  lists.topBoundedElements = lists.topBoundedElements.filter((element) => !(element instanceof Blockly.BlockSvg));
  lists.topBlocks = [];
  lists.blockDB.clear();
  lists.typedBlocksDB.clear();
  // It has none for the type 0.
  for (const list of Object.values(lists.connectionDBList)) list.connections = [];
}

/** Others who still know the block learn that it is gone. */
export function markGone(block: Blockly.BlockSvg): void {
  Object.assign(block, { disposing: true, disposed: true });
  forgetToDraw(block);
}

/** Takes a block into or out of its parent's list without drawing, events or looking for its place on screen. */
export function setParentQuietly(block: Blockly.BlockSvg, parent: Blockly.BlockSvg | null): void {
  Blockly.Block.prototype.setParent.call(block, parent);
}

/** A property that reads and writes a private member under the name that callers know. */
const alias = (name: string): PropertyDescriptor => ({
  configurable: true,
  get(this: Record<string, unknown>) {
    return this[name];
  },
  set(this: Record<string, unknown>, value: unknown) {
    this[name] = value;
  },
});

/** Table of the loaded sounds by name; taking one out of it silences it. */
const soundTable = (sounds: Map<string, unknown>): Record<string, unknown> =>
  new Proxy<Record<string, unknown>>(
    {},
    {
      get: (_, name) => sounds.get(String(name)),
      has: (_, name) => sounds.has(String(name)),
      ownKeys: () => [...sounds.keys()],
      getOwnPropertyDescriptor: (_, name) =>
        sounds.has(String(name))
          ? { configurable: true, enumerable: true, value: sounds.get(String(name)) }
          : undefined,
      deleteProperty: (_, name) => sounds.delete(String(name)) || true,
    },
  );

/** Makes workspaces that do not open the system's sound: each would do so at once, and hold it until it goes. */
export function withoutSound<Made>(make: () => Made): Made {
  const { AudioContext } = window;
  Object.assign(window, { AudioContext: undefined });
  try {
    return make();
  } finally {
    Object.assign(window, { AudioContext });
  }
}

/** All workspaces play through one context. */
function shareSound(): void {
  const prototype = Blockly.WorkspaceAudio.prototype as unknown as { sounds: Map<string, AudioBuffer> };
  const close = (opened: AudioContext) => void opened.close();
  Object.defineProperty(prototype, "context", { configurable: true, get: openSound, set: close });
  Object.assign(prototype, {
    async load(this: typeof prototype, [address]: string[], name: string) {
      const bytes = await (await fetch(address!)).arrayBuffer();
      this.sounds.set(name, await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(bytes));
    },
    dispose(this: typeof prototype) {
      this.sounds.clear();
    },
  });
}

/** In a hidden element there is no view to fit the scroll area to; fitting it would lose the place. */
export function keepPlaceWhileHidden(): void {
  const { prototype } = Blockly.ScrollbarPair;
  const { resize } = prototype;
  prototype.resize = function (this: Blockly.ScrollbarPair) {
    const { workspace } = this as unknown as { workspace: Blockly.WorkspaceSvg };
    if (workspace.isFlyout || workspace.getCachedParentSvgSize().width) resize.call(this);
  };
}

/** The library keeps dropdowns inside the code area, part of which may lie outside of a small window. */
export function keepDropdownsInWindow(): void {
  const { TEST_ONLY: internals } = Blockly.DropDownDiv;
  const { getBoundsInfo, getPositionMetrics } = internals;
  internals.getBoundsInfo = () => {
    const area = getBoundsInfo();
    const { clientHeight, clientWidth } = document.documentElement;
    const [left, top] = [Math.max(area.left, scrollX), Math.max(area.top, scrollY)];
    const [right, bottom] = [
      Math.min(area.right, scrollX + clientWidth),
      Math.min(area.bottom, scrollY + clientHeight),
    ];
    return { left, top, right, bottom, width: right - left, height: bottom - top };
  };
  internals.getPositionMetrics = (...points) => {
    const place = getPositionMetrics(...points);
    if (place.arrowVisible && place.finalY >= scrollY) return place;
    // With too little room above and below its field it covers that, from the top of what is to be seen of the page.
    return { ...place, initialY: scrollY, finalY: scrollY, arrowVisible: false };
  };
}

/** Members of the library that callers outside know by other names. */
export function installKnownNames(): void {
  shareSound();
  const { Grid, Scrollbar, WorkspaceAudio, WorkspaceSvg } = Blockly;
  Object.defineProperties(Grid.prototype, { spacing_: alias("spacing"), snapToGrid_: alias("snapToGrid") });
  Object.defineProperties(Scrollbar.prototype, { outerSvg_: alias("outerSvg"), ratio_: alias("ratio") });
  Object.defineProperty(WorkspaceAudio.prototype, "SOUNDS_", {
    configurable: true,
    get(this: { sounds: Map<string, unknown> }) {
      return soundTable(this.sounds);
    },
  });
  Object.defineProperties(WorkspaceSvg.prototype, {
    grid_: alias("grid"),
    blockDB_: {
      configurable: true,
      get(this: { blockDB: Map<string, Blockly.Block> }) {
        return Object.fromEntries(this.blockDB);
      },
    },
  });
}
