/*
 * Loads the skeleton library on demand and holds what the skeletons of a stage share: files,
 * painters, clock, camera and the set of running skins. createSkeleton fetches an atlas and a JSON
 * file, picks one skeleton from the file and builds it. Until the library is there, painting to
 * the stage does nothing and time and triangle counts are zero, while building skeletons or
 * painting them into memory needs it loaded. The camera shows the whole native stage, except while
 * paintInto runs.
 */
import { renderLog } from "../../util/logger.ts";
import type { Box } from "../box.ts";
import type { View } from "../gl/batch.ts";
import type { GL } from "../gl/shaders.ts";
import type { Pixels } from "../pixels.ts";
import type { Renderer } from "../renderer.ts";
import type { Atlas, Skeleton, SkeletonData, SkeletonFile } from "../skeleton/index.ts";
import type { SpineSkin } from "./spine-skin.ts";

/** What reads, poses and paints skeletons. It comes with the first one. */
type Library = typeof import("../skeleton/index.ts");

interface Tools {
  library: Library;
  assets: InstanceType<Library["AssetManager"]>;
  painter: InstanceType<Library["SkeletonPainter"]> | null;
  pixelPainter: InstanceType<Library["PixelPainter"]>;
  time: InstanceType<Library["TimeKeeper"]>;
}

/** One skeleton, or several by name. */
type JsonFile = Record<string, unknown>;

/**
 * A file with all of these at its top level is a single skeleton.
 */
const KEYS = ["skeleton", "bones", "skins", "animations"] as const;

/** Everything that the skeletons of a stage share. */
export class SpineManager {
  /** Also shows the bones of all skeletons, and what these cover. */
  drawDebug = false;
  /** By the path of the file, as all that follows. */
  readonly jsonCache: Record<string, JsonFile> = Object.create(null);
  /**
   * Leads from the path of a JSON file to the atlas it was last loaded with. Having no prototype,
   * it finds nothing inherited for a path such as "constructor".
   */
  readonly atlasCache: Record<string, string> = Object.create(null);
  readonly runningSkeleton = new Set<SpineSkin>();
  /**
   * Null until the first onResize; the camera takes 1 by 1 in the meantime.
   */
  #nativeSize: [width: number, height: number] | null = null;
  #tools: Tools | null = null;
  /**
   * Kept as a promise so that calls made during the import wait for the same tools and do not each
   * build their own.
   */
  #loading: Promise<Tools> | null = null;

  constructor(
    readonly zorbelRender: Renderer,
    readonly gl: GL | null,
    readonly pathPrefix = "",
  ) {
    zorbelRender.on("NativeSizeChanged", ({ newSize }) => this.onResize(newSize));
  }

  async #load(): Promise<Tools> {
    const library = await import("../skeleton/index.ts");
    this.#tools = {
      library,
      assets: new library.AssetManager(this.pathPrefix),
      painter: this.gl && new library.SkeletonPainter(this.gl),
      pixelPainter: new library.PixelPainter(),
      time: new library.TimeKeeper(),
    };
    // A size that arrived before there was a painter is applied now.
    this.#pointCamera();
    return this.#tools;
  }

  /** What there is as soon as a skin has a skeleton. */
  get #ready(): Tools {
    if (!this.#tools) throw new Error("No skeleton has been loaded yet.");
    return this.#tools;
  }

  onResize([width, height]: readonly [number, number]): void {
    // An unchanged size leaves the camera alone.
    if (this.#nativeSize?.[0] === width && this.#nativeSize[1] === height) return;
    this.#nativeSize = [width, height];
    this.#pointCamera();
  }

  getNativeSize(): [width: number, height: number] | null {
    return this.#nativeSize;
  }

  /** At the whole stage, whose lower left corner is the skeletons' origin. */
  #pointCamera(): void {
    const [width, height] = this.#nativeSize ?? [1, 1];
    // The camera's position is its centre: a stage of 480 by 360 puts it at (240, 180), with the
    // origin in the lower left corner.
    if (this.#tools?.painter) Object.assign(this.#tools.painter.camera, { x: width / 2, y: height / 2, width, height });
  }

  get isDirty(): boolean {
    return this.runningSkeleton.size > 0;
  }

  /** What one skeleton has and the file lacks: then it holds several. */
  isMultiSkeleton(json: object): string | undefined {
    // Returns the first key that is missing, which callers use as a yes. A file with just {"hero":
    // ...} gives "skeleton", and a complete single skeleton gives undefined.
    return KEYS.find((key) => !(key in json));
  }

  getAtlasFileByJSONFile(jsonPath: string): string | undefined {
    return this.atlasCache[jsonPath];
  }

  async loadAtlasAndJson(atlasPath: string, jsonPath: string): Promise<void> {
    const { assets } = await (this.#loading ??= this.#load());
    // A file that fails is logged and does not reject, so the other one still loads. Callers have
    // to check afterwards what is there.
    const report = (error: unknown) => renderLog.error("loadSpineAsset error", error);
    await Promise.all([
      assets.loadTextureAtlas(atlasPath).catch(report),
      assets.loadJson(jsonPath).then(() => {
        // Set only once the JSON has loaded, so a failed file adds no entry.
        this.atlasCache[jsonPath] = atlasPath;
      }, report),
    ]);
  }

  #jsonOf(path: string): JsonFile | null {
    // The first successful look-up puts the parsed file into jsonCache, and later ones take it
    // from there.
    const json = this.jsonCache[path] ?? this.#tools?.assets.get(path);
    if (json && typeof json === "object") return (this.jsonCache[path] = json as JsonFile);
    renderLog.warn(`Brisko: skeleton json file not loaded - ${path}`);
    return null;
  }

  getSkeletonNamesForJSON(path: string): string[] | undefined {
    const json = path ? this.#jsonOf(path) : null;
    if (!json) return undefined;
    // A file with a single skeleton has no name inside, so its path stands in for one.
    return this.isMultiSkeleton(json) ? Object.keys(json) : [path];
  }

  /**
   * Gives undefined, after a line in the log, when the atlas or JSON is not there or the skeleton
   * cannot be read.
   */
  async createSkeleton(
    atlasPath: string,
    jsonPath: string,
    skeletonName = "",
  ): Promise<{ skeletonData: SkeletonData; skeleton: Skeleton } | undefined> {
    await this.loadAtlasAndJson(atlasPath, jsonPath);
    // The library is there by now, because loadAtlasAndJson has waited for it.
    const { assets, library } = this.#ready;
    const atlas = assets.get(atlasPath) as Atlas | undefined;
    if (!atlas) {
      renderLog.warn(`Brisko: skeleton atlas data not loaded - ${atlasPath}`);
      return undefined;
    }
    const json = this.#jsonOf(jsonPath);
    if (!json) return undefined;
    let file: unknown = json;
    if (this.isMultiSkeleton(json)) {
      // Only the file's own entries count, so a name like "toString" is not found by inheritance.
      // For an unknown or empty name the first entry is taken.
      file = Object.hasOwn(json, skeletonName) ? json[skeletonName] : null;
      if (!file) {
        renderLog.warn(`Spine: No skeleton data for: ${skeletonName}, try load first valid one in JSON`);
        file = Object.values(json)[0];
      }
    }
    try {
      const skeletonData = library.readSkeleton(file as SkeletonFile, atlas);
      return { skeletonData, skeleton: new library.Skeleton(skeletonData) };
    } catch (error) {
      renderLog.error("loadSpineAsset error", error);
      renderLog.warn(`Brisko: skeleton json file not loaded - ${jsonPath}`);
      return undefined;
    }
  }

  createAnimationState(skeleton: Skeleton) {
    const { AnimationState, AnimationStateData } = this.#ready.library;
    const stateData = new AnimationStateData(skeleton.data);
    return { stateData, state: new AnimationState(stateData) };
  }

  updateTime(): void {
    this.#tools?.time.update();
  }

  /** The frame under way, and the seconds since the one before. */
  get time(): { frame: number; delta: number } {
    return this.#tools?.time ?? { frame: 0, delta: 0 };
  }

  /** Triangles painted since this was asked last. */
  takeTriangles(): number {
    const painter = this.#tools?.painter;
    if (!painter) return 0;
    const { triangles } = painter;
    // Reading sets the count back: 500 triangles are reported once, and asking again straight away
    // gives 0.
    painter.triangles = 0;
    return triangles;
  }

  rendererSkeleton(skeleton: Skeleton): void {
    const painter = this.#tools?.painter;
    if (!painter) return;
    painter.begin();
    painter.density = this.zorbelRender.density;
    painter.drawSkeleton(skeleton);
    // Drawn after the skeleton and before `end`, so the bones and outline belong to the same pass.
    if (this.drawDebug) {
      painter.drawBones(skeleton);
      painter.drawOutline(skeleton.getBoundsRect());
    }
    painter.end();
  }

  /** A part of the skeletons' world in memory. */
  paintPixels(skeleton: Skeleton, box: Box, width: number, height: number): Pixels {
    // A new array is all zeros, so pixels that the painter does not touch stay transparent.
    const pixels = { width, height, data: new Uint32Array(width * height) };
    const { pixelPainter } = this.#ready;
    pixelPainter.begin(box, pixels);
    pixelPainter.drawSkeleton(skeleton);
    pixelPainter.end();
    return pixels;
  }

  /** Has what `paint` paints land where the view puts it, in place of the whole stage. */
  paintInto([scaleX, scaleY, moveX, moveY]: View, paint: () => void): void {
    const camera = this.#tools?.painter?.camera;
    const [width, height] = this.#nativeSize ?? [0, 0];
    if (!camera) return;
    // Turns the view around: it maps x to x * scaleX + moveX in the range -1 to 1, while the
    // camera wants a centre and an extent, measured from the lower left corner. With width 480,
    // scaleX 1/120 and moveX 0.5, the centre is 240 - 60 = 180 and the width 240.
    Object.assign(camera, {
      x: width / 2 - moveX / scaleX,
      y: height / 2 - moveY / scaleY,
      width: 2 / scaleX,
      height: 2 / scaleY,
    });
    try {
      paint();
    } finally {
      // Also runs when `paint` throws, or later frames would be painted with this camera.
      this.#pointCamera();
    }
  }

  addRunningSkeleton(skin: SpineSkin): void {
    // No pictures were made while all stood still.
    if (!this.zorbelRender.isAnimating) this.#tools?.time.restart();
    // A set, so adding a skin that already runs changes nothing.
    this.runningSkeleton.add(skin);
  }

  removeRunningSkeleton(skin: SpineSkin): void {
    this.runningSkeleton.delete(skin);
  }

  stopRenderSkeleton(): void {
    // The tracks are cleared before the set is emptied, since the set is the only list of these
    // skins here. A skin without an animation state is passed over.
    for (const skin of this.runningSkeleton) skin.animationState?.clearTracks();
    this.runningSkeleton.clear();
  }

  pauseRenderSkeleton(): void {}

  resumeRenderSkeleton(): void {}

  contextLost(): void {
    // Only the painter is told; the loaded files, the clock and the running skins stay.
    this.#tools?.painter?.contextLost();
  }
}
