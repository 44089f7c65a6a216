import * as audio from "../audio/index.ts";
import type { AudioBufferLike } from "../model/host.ts";
import type { Costume, Sound } from "../model/records.ts";
import type { Target } from "../model/target.ts";
import { fileNameOf, formatOf, loadCostume, loadSound, openSound, showCostume, takeAsset } from "../serialise/index.ts";
import { toBase64 } from "../util/base64.ts";
import { newId } from "../util/ids.ts";
import { encodePng, type Picture, readPicture } from "../util/png.ts";
import { MachineSprites, nothingToRestore, type Restore } from "./sprites.ts";

/** Costumes and sounds. They act on the edited target, or on the one that a last argument names. */
export class MachineAssets extends MachineSprites {
  private targetFor(targetId?: string | null): Target | undefined {
    return (targetId ? this.runtime.getTargetById(targetId) : this.editingTarget) ?? undefined;
  }

  // ---- costumes ----

  /** The record is filled in place and joins the list; its place may change later. */
  async addCostume(md5ext: string, record: Partial<Costume>, targetId?: string | null): Promise<void> {
    await this.addCostumes([md5ext ? Object.assign(record, { md5ext }) : record], targetId);
  }

  /** The same for costumes that belong together: all join the list at once, and the last one is worn. */
  async addCostumes(records: readonly Partial<Costume>[], targetId?: string | null): Promise<void> {
    const target = this.targetFor(targetId);
    if (!target || records.length === 0) return;
    const costumes = records as readonly Costume[];
    for (const costume of costumes) {
      costume.name ??= "";
      const { asset, assetId, md5, md5ext } = costume;
      // As pictures of an unknown kind in a backpack: saved, it would name a file that cannot be.
      if (!(asset || assetId || md5 || md5ext)) throw new Error(`The costume ${costume.name} has no file.`);
      await loadCostume(fileNameOf(costume), costume, this.runtime);
    }
    for (const costume of costumes) target.addCostume(costume);
    target.setCostume(target.getCostumes().indexOf(costumes.at(-1)!));
    this.emitTargetsUpdate();
  }

  addCostumeFromLibrary(md5ext: string, record: Partial<Costume>, targetId?: string | null): Promise<void> {
    return this.addCostume(md5ext, record, targetId);
  }

  addBackdrop(md5ext: string, record: Partial<Costume>): Promise<void> {
    return this.addCostume(md5ext, record, this.runtime.getTargetForStage()?.id);
  }

  /** The only costume stays. The result puts the costume back at the same index. */
  deleteCostume(index: number, targetId?: string | null): Restore {
    const target = this.targetFor(targetId);
    const wasWorn = target?.currentCostume === index;
    const costume = target?.deleteCostume(index);
    if (!target || !costume) return nothingToRestore;
    if (typeof costume.skinId === "number") this.runtime.renderer?.removeSkin(costume.skinId);
    this.emitTargetsUpdate();
    return async () => {
      if (isBack(costume, target.getCostumes())) return;
      if (costume.asset) await showCostume(costume, this.runtime);
      target.addCostume(costume, index);
      if (wasWorn) target.setCostume(target.getCostumes().indexOf(costume));
      this.emitTargetsUpdate();
    };
  }

  async duplicateCostume(index: number, targetId?: string | null): Promise<void> {
    const target = this.targetFor(targetId);
    const original = target?.getCostumes()[index];
    if (!target || !original) return;
    await this.settleEdits();
    const copy: Costume = { ...original, skinId: null };
    if (copy.asset) await showCostume(copy, this.runtime);
    target.addCostume(copy, target.getCostumes().indexOf(original) + 1);
    target.setCostume(target.getCostumes().indexOf(copy));
    this.emitTargetsUpdate();
  }

  renameCostume(index: number, name: string, targetId?: string | null): void {
    const renamed = this.targetFor(targetId)?.renameCostume(index, name);
    this.emitTargetsUpdate();
    this.showRenamed(renamed);
  }

  reorderCostume(targetId: string, from: number, to: number): boolean {
    const changed = this.runtime.getTargetById(targetId)?.reorderCostume(from, to) ?? false;
    if (changed) this.emitTargetsUpdate();
    return changed;
  }

  /** SVG text, or a data URL of a bitmap. */
  getCostume(index: number): string | null {
    const asset = this.editingTarget?.getCostumes()[index]?.asset;
    if (!asset) return null;
    return formatOf(asset) === "svg" ? asset.decodeText() : asset.encodeDataURI();
  }

  getExportedCostume({ asset }: Costume): Uint8Array {
    return asset?.data ?? new Uint8Array();
  }

  getExportedCostumeBase64(costume: Costume): string {
    return toBase64(this.getExportedCostume(costume));
  }

  /** A new asset under the same skin. The centre counts in SVG units. */
  updateSvg(index: number, svg: string, centreX: number, centreY: number, targetId?: string | null): void {
    const target = this.targetFor(targetId);
    const costume = target?.getCostumes()[index];
    const { storage, renderer } = this.runtime;
    if (!target || !costume || !storage) return;
    // One that is still being encoded would take its place.
    this.lastPictures.delete(costume);
    costume.rotationCenterX = centreX;
    costume.rotationCenterY = centreY;
    costume.bitmapResolution = 1;
    takeAsset(costume, storage.createAsset(storage.AssetType.ImageVector, "svg", svg, null, true));
    if (renderer && typeof costume.skinId === "number") {
      renderer.updateSVGSkin(costume.skinId, svg, [centreX, centreY]);
      costume.size = renderer.getSkinSize(costume.skinId);
    }
    this.pictureChanged(target);
  }

  /** The centre counts in pixels of the image. The stage shows it at once; settles when it is stored. */
  updateBitmap(
    index: number,
    image: Picture | HTMLCanvasElement | string,
    centreX: number,
    centreY: number,
    bitmapResolution = 2,
    targetId?: string | null,
  ): Promise<void> {
    const target = this.targetFor(targetId);
    const costume = target?.getCostumes()[index];
    if (!target || !costume) return Promise.resolve();
    const place = { rotationCenterX: centreX, rotationCenterY: centreY, bitmapResolution };
    const edit = this.storeBitmap(target, costume, image, place).finally(() => this.pendingEdits.delete(edit));
    this.pendingEdits.add(edit);
    return edit;
  }

  private readonly lastPictures = new WeakMap<Costume, Picture>();

  private async storeBitmap(
    target: Target,
    costume: Costume,
    image: Picture | HTMLCanvasElement | string,
    place: Pick<Costume, "rotationCenterX" | "rotationCenterY" | "bitmapResolution">,
  ): Promise<void> {
    const { storage, renderer } = this.runtime;
    const picture =
      typeof image === "string" ? await readPicture(await (await fetch(image)).blob()) : readPixels(image);
    this.lastPictures.set(costume, picture);
    const resolution = place.bitmapResolution;
    if (renderer && typeof costume.skinId === "number") {
      const centre: [number, number] = [place.rotationCenterX / resolution, place.rotationCenterY / resolution];
      renderer.updateBitmapSkin(costume.skinId, picture, resolution, centre);
    }
    const data = await encodePng(picture);
    // A later edit may have come in meanwhile.
    if (!storage || this.lastPictures.get(costume) !== picture) return;
    Object.assign(costume, place, { size: [picture.width, picture.height] });
    takeAsset(costume, storage.createAsset(storage.AssetType.ImageBitmap, "png", data, null, true));
    this.pictureChanged(target);
  }

  /** Gives a costume a file that it has had before, with all that belongs to that. */
  async putCostume(index: number, file: CostumeFile, targetId?: string | null): Promise<void> {
    const target = this.targetFor(targetId);
    const costume = target?.getCostumes()[index];
    const { renderer } = this.runtime;
    const { asset, bitmapResolution, rotationCenterX: x, rotationCenterY: y, size } = file;
    if (!target || !costume || !asset) return;
    // A stand-in leaves the costume the names of its own file.
    const { assetId, dataFormat, md5, md5ext } = file;
    const names = { asset, assetId, dataFormat, md5, md5ext };
    if (asset.dataFormat === "svg") {
      this.updateSvg(index, asset.decodeText(), x, y, targetId);
      Object.assign(costume, names);
      return;
    }
    this.lastPictures.delete(costume);
    Object.assign(costume, names, { bitmapResolution, rotationCenterX: x, rotationCenterY: y, size });
    const picture = await readPicture(new Blob([asset.data as Uint8Array<ArrayBuffer>]));
    // An edit that came in meanwhile is shown already, though it may still have to be encoded.
    if (costume.asset !== asset || this.lastPictures.has(costume)) return;
    if (renderer && typeof costume.skinId === "number") {
      renderer.updateBitmapSkin(costume.skinId, picture, bitmapResolution, [
        x / bitmapResolution,
        y / bitmapResolution,
      ]);
    }
    this.pictureChanged(target);
  }

  private pictureChanged(target: Target): void {
    for (const clone of target.sprite.clones) clone.updateAllDrawableProperties();
    this.emitTargetsUpdate();
  }

  /** Copies a costume of the edited target. */
  async shareCostumeToTarget(index: number, targetId: string): Promise<void> {
    const costume = this.editingTarget?.getCostumes()[index];
    const target = this.runtime.getTargetById(targetId);
    if (!costume || !target) throw new Error("There is no such costume or sprite.");
    await this.settleEdits();
    await this.addCostume(costume.md5ext, { ...costume, skinId: null }, targetId);
  }

  // ---- sounds ----

  /** The record is filled in place; settles with it when it is in the list. */
  async addSound(record: Partial<Sound>, targetId?: string | null): Promise<Sound | undefined> {
    const target = this.targetFor(targetId);
    if (!target) return undefined;
    const sound = record as Sound;
    sound.name ??= "";
    await loadSound(sound, this.runtime, target.sprite.soundBank);
    if (sound.rate === undefined || sound.sampleCount === undefined) {
      const player = target.sprite.soundBank?.soundPlayers[sound.soundId];
      await player?.keepBuffer();
      sound.rate ??= player?.buffer.sampleRate ?? 0;
      sound.sampleCount ??= player?.buffer.length ?? 0;
    }
    target.addSound(sound);
    this.emitTargetsUpdate();
    return sound;
  }

  deleteSound(index: number, targetId?: string | null): Restore {
    const target = this.targetFor(targetId);
    const sound = target?.deleteSound(index);
    if (!target || !sound) return nothingToRestore;
    this.emitTargetsUpdate();
    return async () => {
      if (isBack(sound, target.getSounds())) return;
      target.addSound(sound, index);
      this.emitTargetsUpdate();
    };
  }

  async duplicateSound(index: number, targetId?: string | null): Promise<Sound | undefined> {
    const target = this.targetFor(targetId);
    const original = target?.getSounds()[index];
    if (!target || !original) return undefined;
    await this.settleEdits();
    const copy: Sound = { ...original, soundId: newId() };
    await openSound(copy, this.runtime, target.sprite.soundBank);
    target.addSound(copy, target.getSounds().indexOf(original) + 1);
    this.emitTargetsUpdate();
    return copy;
  }

  renameSound(index: number, name: string, targetId?: string | null): void {
    const renamed = this.targetFor(targetId)?.renameSound(index, name);
    this.emitTargetsUpdate();
    this.showRenamed(renamed);
  }

  reorderSound(targetId: string, from: number, to: number): boolean {
    const changed = this.runtime.getTargetById(targetId)?.reorderSound(from, to) ?? false;
    if (changed) this.emitTargetsUpdate();
    return changed;
  }

  /**
   * The same object while the sound is unchanged; nothing without an audio engine. A long sound may have to be decoded
   * first: then there is nothing yet, and an update of the targets follows.
   */
  getSoundBuffer(index: number): AudioBufferLike | undefined {
    const target = this.editingTarget;
    const sound = target?.getSounds()[index];
    const player = sound && target?.sprite.soundBank?.soundPlayers[sound.soundId];
    if (!player || player.hasBuffer) return player?.buffer;
    void player.keepBuffer().then(() => this.emitTargetsUpdate(false));
    return undefined;
  }

  /** Without bytes the samples are encoded here. */
  updateSoundBuffer(
    index: number,
    buffer: AudioBufferLike,
    wav?: Uint8Array | ArrayBuffer,
    targetId?: string | null,
  ): void {
    const { storage } = this.runtime;
    const encode = () =>
      audio.encodeWav(
        buffer.sampleRate,
        Array.from({ length: buffer.numberOfChannels }, (_, channel) => buffer.getChannelData(channel)),
      );
    const asset = storage?.createAsset(storage.AssetType.Sound, "wav", wav ?? encode(), null, true);
    this.putSound(index, { asset, format: "", rate: buffer.sampleRate, sampleCount: buffer.length }, buffer, targetId);
  }

  /** Gives a sound the file that it or another one has had, and what that holds. */
  putSound(index: number, file: SoundFile, buffer: AudioBufferLike, targetId?: string | null): void {
    const target = this.targetFor(targetId);
    const sound = target?.getSounds()[index];
    if (!target || !sound) return;
    const { asset, format, rate, sampleCount } = file;
    target.sprite.soundBank?.soundPlayers[sound.soundId]?.setBuffer(buffer);
    if (asset) takeAsset(sound, asset);
    Object.assign(sound, { format, rate, sampleCount });
    this.emitTargetsUpdate();
  }

  async shareSoundToTarget(index: number, targetId: string): Promise<void> {
    const sound = this.editingTarget?.getSounds()[index];
    if (!sound || !this.runtime.getTargetById(targetId)) throw new Error("There is no such sound or sprite.");
    await this.settleEdits();
    await this.addSound({ ...sound, soundId: newId() }, targetId);
  }
}

/** What of a costume belongs to its file. */
export type CostumeFile = Pick<
  Costume,
  | "asset"
  | "assetId"
  | "bitmapResolution"
  | "dataFormat"
  | "md5"
  | "md5ext"
  | "rotationCenterX"
  | "rotationCenterY"
  | "size"
>;

/** What of a sound belongs to its file. */
export type SoundFile = Pick<Sound, "asset" | "format" | "rate" | "sampleCount">;

/** Somebody else in a room may have deleted it too, and brought back a copy of his own. */
const isBack = <Item extends Costume | Sound>(item: Item, items: readonly Item[]): boolean =>
  items.some((each) => each === item || (each.name === item.name && each.md5ext === item.md5ext));

const readPixels = (image: Picture | HTMLCanvasElement): Picture =>
  "getContext" in image ? image.getContext("2d")!.getImageData(0, 0, image.width, image.height) : image;
