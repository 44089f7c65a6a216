import type { MenuSource } from "./blocks/catalog.ts";
import type { Monitors } from "./engine/monitors.ts";
import type { BlockKit } from "./engine/runtime.ts";
import type { Thread } from "./engine/thread.ts";
import type { ExtensionRecord } from "./extensions/records.ts";
import type { FoundDevice } from "./io/device-link.ts";
import type { SpriteInfo } from "./machine/sprites.ts";
import type { BlockRecord } from "./model/records.ts";
import type { Target, TargetEntry } from "./model/target.ts";
import type { Variable } from "./model/variable.ts";
import type { CompilerOptions, RuntimeOptions } from "./options.ts";
import type { DamagedPart } from "./serialise/damage.ts";
import type { StoredProject } from "./serialise/stored.ts";

export interface NameChange {
  source: MenuSource;
  /** Whose variable it is, as menus name him. */
  holder?: string;
  oldName: string;
  newName: string;
}

/**
 * Where a change was made. What people do on the stage is work or play; what happens to the history leaves the project itself
 * as it is.
 */
export type ChangeOrigin = "code" | "stage" | "editor" | "history";

/**
 * The events of the runtime with their values; the virtual machine passes them all on. An add-on with events of its own
 * adds them to this interface in a `declare module "#runtime/events.ts"`, so that misspelt ones are found there as well.
 */
export interface RuntimeEvents {
  /** Every change, not only the first. */
  PROJECT_CHANGED: [origin: ChangeOrigin];
  /** Somebody has written into a variable or list by hand: on the stage, with a slider, from a file. */
  VALUE_WRITTEN: [variable: Variable, former: unknown];
  /** The project is about to be read: editors that store with a delay store now. */
  EDITS_WANTED: [];
  /** Another target will be edited, or none: whoever holds a part of this one lets go of it. */
  EDITING_ENDS: [];
  PROJECT_LOADING: [data: unknown];
  ASSET_PROGRESS: [finished: number, total: number];
  /** Before the project is there that was read from a damaged file, or the sprite. All else in the file is whole. */
  FILE_DAMAGED: [parts: readonly DamagedPart[], isProject: boolean];
  /** `stored` is what its file says, without a value that was set aside there. */
  PROJECT_LOADED: [stored?: StoredProject];
  /** Also after a load that failed. */
  PROJECT_LOAD_ENDED: [];
  /** The load waits until `goOn` is called. */
  PLATFORM_MISMATCH: [platform: { name?: unknown; url?: unknown }, goOn: () => void];

  // The frame loop.
  RUNTIME_STARTED: [];
  RUNTIME_STOPPED: [];
  /** The green flag. */
  PROJECT_START: [];
  /** Also before each start. */
  PROJECT_STOP_ALL: [];
  /** The first script runs. */
  PROJECT_RUN_START: [];
  /** None runs any more. */
  PROJECT_RUN_STOP: [];
  RUNTIME_PAUSED: [];
  RUNTIME_UNPAUSED: [];

  TURBO_MODE_ON: [];
  TURBO_MODE_OFF: [];
  FRAMERATE_CHANGED: [framerate: number];
  OPSPERFRAME_CHANGED: [count: number];
  INTERPOLATION_CHANGED: [isOn: boolean];
  RUNTIME_OPTIONS_CHANGED: [options: RuntimeOptions];
  COMPILER_OPTIONS_CHANGED: [options: CompilerOptions];
  STAGE_SIZE_CHANGED: [width: number, height: number];

  COMPILE_ERROR: [target: Target, error: unknown];
  SCRIPT_ERROR: [thread: Thread, error: unknown];
  MONITORS_UPDATE: [monitors: Monitors["state"]];
  // Of the editing target.
  SCRIPT_GLOW_ON: [script: { id: string }];
  SCRIPT_GLOW_OFF: [script: { id: string }];
  BLOCK_GLOW_ON: [block: { id: string }];
  BLOCK_GLOW_OFF: [block: { id: string }];
  VISUAL_REPORT: [report: { id: string; value?: unknown }];

  /** Null when the question is withdrawn. */
  QUESTION: [text: string | null];
  /** From the stage. */
  ANSWER: [text: string];
  /** The empty text takes the bubble away. */
  SAY: [target: Target, kind: "say" | "think", text: string];
  MIC_LISTENING: [isListening: boolean];
  HAS_CLOUD_DATA_UPDATE: [hasCloudData: boolean];

  /** Dragged blocks leave or enter the code area. */
  BLOCK_DRAG_UPDATE: [isOutside: boolean];
  BLOCK_DRAG_END: [blocks: BlockRecord[], topBlockId: string];
  /** From the code area. */
  ZORBEL_BLOCKS_READY: [kit: BlockKit];
  /** The code area shows the target's scripts. */
  WORKSPACE_SHOWN: [targetId: string];
  /** Scripts were copied to a target without a workspace event. */
  SCRIPT_SHARED: [target: Target, xml: string];

  EXTENSION_ADDED: [extension: ExtensionRecord];
  BLOCKSINFO_UPDATE: [extension: ExtensionRecord];
  TOOLBOX_EXTENSIONS_NEED_UPDATE: [];
  /** From tools that change extensions while they are loaded. */
  toolboxUpdate: [];
  /** Before an extension's script runs in the page; listeners may add members to its interface object. */
  CREATE_UNSANDBOXED_EXTENSION_API: [api: Record<string, unknown>];

  PERIPHERAL_LIST_UPDATE: [devices: Record<string, FoundDevice>];
  PERIPHERAL_SCAN_TIMEOUT: [device: { extensionId: string }];
  PERIPHERAL_CONNECTED: [device: { extensionId: string }];
  PERIPHERAL_DISCONNECTED: [device: { extensionId: string }];
  PERIPHERAL_REQUEST_ERROR: [device: { extensionId: string }];
  PERIPHERAL_CONNECTION_LOST_ERROR: [device: { extensionId: string }];

  // Clones too.
  targetWasCreated: [target: Target, original?: Target];
  targetWasRemoved: [target: Target];
  TARGET_VISUAL_CHANGE: [target: Target];
  /** Scripts of the target may name what has another name now. Their menus have followed. */
  NAME_CHANGED: [target: Target, change: NameChange];
  /** At the end of a frame in which a target asked for it. */
  TARGETS_UPDATE: [projectChanged: false];
  SPRITE_INFO_CHANGED: [target: Target, changed: Omit<SpriteInfo, "force">];
}

/** What only the virtual machine raises. */
export interface MachineEvents extends RuntimeEvents {
  targetsUpdate: [list: { targetList: TargetEntry[]; editingTarget: string | null }];
  /**
   * The workspace may skip XML that it shows already, unless it is to `rebuild`. With `isRenamed` only names in menus differ
   * from what was there.
   */
  workspaceUpdate: [update: { xml: string; rebuild?: boolean; isSelectedAgain?: boolean; isRenamed?: boolean }];
}
