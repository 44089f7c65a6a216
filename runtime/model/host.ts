import type { ChangeOrigin, RuntimeEvents } from "../events.ts";
import type { RuntimeOptions } from "../options.ts";
import type { Emitter } from "../util/emitter.ts";
import type { Blocks } from "./blocks.ts";
import type { AssetLike } from "./records.ts";
import type { ScriptKeeper } from "./script-keeper.ts";
import type { Target } from "./target.ts";
import type { Variable } from "./variable.ts";

/** What the runtime asks of an attached renderer. Ids are numbers, places are stage units. */
export interface RendererLike {
  createDrawable(layer: string): number;
  removeDrawable(id: number): void;
  updateDrawable(
    id: number,
    changes: {
      skinId?: number | null;
      position?: [number, number];
      direction?: number;
      scale?: [number, number];
      visible?: boolean;
      effects?: Record<string, number>;
    },
  ): void;
  setLayerPlace(id: number, place: number): void;
  createSVGSkin(text: string, center?: [number, number]): number;
  updateSVGSkin(id: number, text: string, center?: [number, number]): void;
  createBitmapSkin(image: unknown, resolution?: number, center?: [number, number]): number;
  updateBitmapSkin(id: number, image: unknown, resolution: number, center?: [number, number]): void;
  createBubbleSkin(options: BubbleOptions): number;
  updateBubbleSkin(id: number, options: BubbleOptions): void;
  createPenSkin(): number;
  createCoordinateSkin(): number;
  updateCoordinateSkinFontSize(id: number, pixels: number): void;
  getSkinSize(id: number): [number, number];
  whenSkinReady(id: number): Promise<unknown>;
  removeSkin(id: number): void;
  getBounds(id: number): Bounds;
  touchesPoint(id: number, x: number, y: number): boolean;
  touchesDrawables(id: number, ids: number[]): boolean;
  touchesColor(id: number, color: [number, number, number], ownColor?: [number, number, number]): boolean;
  keepOnStage(id: number, x: number, y: number): [number, number];
  pick(x: number, y: number): number;
  /** Told of the number of costumes in the first picture as soon as it is known. */
  expectPicture(costumes: number): void;
  draw(progress?: number): void;
  /** False while the stage shows everything as it is now. */
  readonly needsDraw: boolean;
  /** Called when the stage no longer shows everything as it is. */
  onAltered?: (() => void) | null;
  /** Something moves without the project's steps. */
  readonly isAnimating?: boolean;
  rememberPositions(): void;
  setStageBounds(left: number, right: number, bottom: number, top: number): void;
  setUseHighQualityRender(flag: boolean): void;
  readonly useHighQualityRender: boolean;
  setOffscreenTouching(flag: boolean): void;
  setOffscreenDrawableCulling(flag: boolean): void;
  setCustomFonts(fonts: readonly unknown[]): void;
  /** The size at which the canvas is shown. */
  resize(width: number, height: number): void;
  requestSnapshot(callback: (address: string) => void): void;
}

export interface BubbleOptions {
  kind: "say" | "think";
  text: string;
  tail: "left" | "right";
}

export interface Bounds {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** What the runtime asks of an attached audio engine. */
export interface AudioEngineLike {
  readonly audioContext: { currentTime: number; suspend(): Promise<void>; resume(): Promise<void> } | null;
  /** Of the whole project: 1 is its usual loudness, 0 is silence. */
  volume: number;
  /** The context was suspended for the project, and no press of the user may start it. */
  isPaused?: boolean;
  /** False while the project rests, and plays nothing new. */
  isNeeded?: boolean;
  decodeSoundPlayer(sound: { md5: string; name: string; format: string; data: Uint8Array }): Promise<SoundPlayerLike>;
  createPlayer(samples?: AudioBufferLike | (() => Promise<AudioBufferLike | undefined>)): SoundPlayerLike;
  createSoundBank(): SoundBankLike;
  createChannel(): SoundChannelLike;
  getMicrophoneLevel(): number | null;
  closeMicrophone(): void;
  /** Seconds have passed for the project. */
  passTime(seconds: number): void;
}

export interface AudioBufferLike {
  readonly numberOfChannels: number;
  readonly sampleRate: number;
  readonly length: number;
  getChannelData(channel: number): Float32Array;
}

export interface SoundPlayerLike {
  readonly buffer: AudioBufferLike;
  /** Without it the sound is decoded whenever it is played; `keepBuffer` keeps it from then on. */
  readonly hasBuffer: boolean;
  keepBuffer(): Promise<void>;
  setBuffer(buffer: AudioBufferLike): void;
}

export interface SoundBankLike {
  soundPlayers: Record<string, SoundPlayerLike>;
  play(soundId: string, channel: SoundChannelLike): Promise<unknown>;
  stop(soundId: string, channel: SoundChannelLike): void;
  stopAll(channel?: SoundChannelLike): void;
  /** Moves all that is playing on by seconds, also while the sound stands still. */
  advance(seconds: number): void;
}

export interface SoundChannelLike {
  volume: number;
  pitch: number;
  pan: number;
  /** The way out for one sound that is made elsewhere; it follows volume and side. */
  createOutlet(): { readonly input: AudioNode; close(): void };
  dispose(): void;
}

export interface AssetTypeLike {
  name: string;
  contentType: string;
  runtimeFormat: string;
}

/** What the runtime asks of an attached storage. */
export interface StorageLike {
  readonly AssetType: Record<"Project" | "ImageVector" | "ImageBitmap" | "Sound" | "Font", AssetTypeLike>;
  readonly DataFormat: Record<string, string>;
  createAsset(
    assetType: AssetTypeLike,
    dataFormat: string,
    data: Uint8Array | ArrayBuffer | number[] | string,
    id?: string | null,
    generateId?: boolean,
  ): AssetLike;
  load(assetType: AssetTypeLike, id: string, dataFormat?: string): Promise<AssetLike | null>;
  getDefaultAsset(assetType: AssetTypeLike): AssetLike | null;
}

export interface BitmapAdapterLike {
  convertCostume(
    data: Uint8Array,
    options: { resolution: number; textLayer?: Uint8Array },
  ): Promise<{ data: Uint8Array; width: number; height: number }>;
  setStageSize?(width: number, height: number): void;
}

/** What shows variables, or shares them with others, hears here what becomes of them. */
export interface VariableUsesLike {
  deleted(variable: Variable): void;
  /** The deletion of `former` was undone; its variable is the target's now. */
  restored(former: Variable, target: Target): void;
  renamed(variable: Variable, oldName: string): void;
  /** It is the target's now, and a cloud variable or none. */
  moved(variable: Variable, target: Target, isCloud: boolean): void;
}

/** What targets, sprites and blocks ask of the runtime that holds them. */
export interface RuntimeHost extends Emitter<RuntimeEvents> {
  targets: Target[];
  renderer: RendererLike | null;
  audioEngine: AudioEngineLike | null;
  storage: StorageLike | null;
  runtimeOptions: RuntimeOptions;
  stageWidth: number;
  stageHeight: number;
  /** Sprites and clones from back to front. */
  drawOrder: Target[];
  scriptKeeper: ScriptKeeper | null;
  getTargetForStage(): Target | undefined;
  getSpriteTargetByName(name: string): Target | undefined;
  getEditingTarget(): Target | null;
  clonesAvailable(original?: Target): boolean;
  changeCloneCounter(by: number): void;
  /** Something visible changed: the frame may end, and the stage is drawn. */
  requestRedraw(): void;
  /** The target list is to be sent at the end of the frame. */
  requestTargetsUpdate(target: Target): void;
  emitProjectChanged(origin?: ChangeOrigin): void;
  fireTargetWasCreated(target: Target, original?: Target): void;
  duplicateTarget(target: Target): Promise<Target>;
  makeCloudVariable(variable: Variable): void;
  readonly variableUses: VariableUsesLike;
  getAddonBlock(procedureCode: string): AddonBlock | undefined;
  /** A click on a script starts it, or stops it when it runs. */
  clickScript(blockId: string, blocks: Blocks): void;
  /** Ends the scripts that began with a deleted block: no click could stop them any more. */
  stopDeletedScripts(blocks: Blocks, deleted: readonly string[]): void;
}

/** A custom block that the editor gives, run by `callback` with the values by argument name. */
export interface AddonBlock {
  procedureCode: string;
  arguments: readonly string[];
  callback(args: Record<string, unknown>, util: unknown): unknown;
  displayName?: string;
  [more: string]: unknown;
}
