/*
 * Compares two small grey frames of the camera to tell scripts how much moves and where to. A
 * block that asks for motion first lets #takeFrame renew the pair #before and #now, then measures
 * it over the whole frame or over the part behind its sprite. There is no timer: frames are taken
 * only when a block asks. Whether the camera is on and how transparent its picture is belongs to
 * the stage, and this class passes it on to the video device when a project is loaded or a block
 * changes it.
 */
import type { BlockUtility } from "../../../engine/block-utility.ts";
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import type { Target } from "../../../model/target.ts";
import { namesExtension } from "../../../serialise/extensions.ts";
import { toNumber } from "../../../util/cast.ts";
import { clamp } from "../../../util/numbers.ts";
import { describe } from "../describe.ts";
import { type Area, frameHeight, frameWidth, type Motion, measureMotion, toGrey } from "./motion.ts";

/** Milliseconds between the frames that are compared. */
const frameGap = 60;

/** Turns the camera on and tells what moves in its picture. */
export class VideoSensing {
  readonly #runtime: Runtime;
  readonly #stopListening: () => void;
  /**
   * The older and the newer grey frame. Both are null at first, and motion needs both.
   */
  #before: Float32Array | null = null;
  #now: Float32Array | null = null;
  #takenAt = 0;

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
    // The extension stays when another project is opened, which must not turn the camera on unasked.
    this.#stopListening = runtime.listen({
      PROJECT_LOADED: () => (this.#isUsed() ? this.#applyStageState() : this.#setState("off")),
    });
    // Loaded into a project that is already open, the extension gets no PROJECT_LOADED for it, so
    // the state of its stage is applied here.
    this.#applyStageState();
  }

  /** No block is left that could turn the camera off. */
  dispose(): void {
    // Listening ends first, so that no project loaded later can turn the camera on through this
    // instance.
    this.#stopListening();
    this.#setState("off");
  }

  #isUsed(): boolean {
    const all = this.#runtime.targets.flatMap(({ blocks }) => Object.values(blocks._blocks));
    // Where scripts were compiled beforehand no block is left to tell.
    if (all.length === 0) return namesExtension(this.#runtime, "videoSensing");
    // One block of this extension in any target is enough, whether or not a script ever reaches
    // it.
    return all.some(({ opcode }) => opcode.startsWith("videoSensing_"));
  }

  getInfo() {
    return describe("videoSensing", {
      name: { id: "videoSensing.categoryName", defaultMessage: "Video Sensing" },
      icon: "M3 7h12v10H3zM15 11l6-3v8l-6-3",
      texts: {
        whenMotionGreaterThan: {
          id: "videoSensing.whenMotionGreaterThan",
          defaultMessage: "when video motion > [REFERENCE]",
        },
        videoOn: { id: "videoSensing.videoOn", defaultMessage: "video [ATTRIBUTE] on [SUBJECT]" },
        videoToggle: { id: "videoSensing.videoToggle", defaultMessage: "turn video [VIDEO_STATE]" },
        setVideoTransparency: {
          id: "videoSensing.setVideoTransparency",
          defaultMessage: "set video transparency to [TRANSPARENCY]",
        },
      },
      menuTexts: {
        ATTRIBUTE: {
          motion: { id: "videoSensing.motion", defaultMessage: "motion" },
          direction: { id: "videoSensing.direction", defaultMessage: "direction" },
        },
        SUBJECT: {
          stage: { id: "videoSensing.stage", defaultMessage: "stage" },
          "this sprite": { id: "videoSensing.sprite", defaultMessage: "sprite" },
        },
        VIDEO_STATE: {
          on: { id: "videoSensing.on", defaultMessage: "on" },
          off: { id: "videoSensing.off", defaultMessage: "off" },
          "on-flipped": { id: "videoSensing.onFlipped", defaultMessage: "on flipped" },
        },
      },
    });
  }

  /** The project keeps whether its camera is on. */
  #applyStageState(): void {
    const stage = this.#runtime.getTargetForStage();
    if (!stage) return;
    this.#setState(stage.videoState);
    this.#runtime.ioDevices.video.setPreviewGhost(stage.videoTransparency);
  }

  #setState(state: string): void {
    const { video } = this.#runtime.ioDevices;
    if (state === "off") {
      video.disableVideo();
      return;
    }
    // Set before the camera is enabled. The picture is mirrored unless the state is "on-flipped",
    // and any state but "off" turns the camera on.
    video.mirror = state !== "on-flipped";
    void video.enableVideo();
  }

  #takeFrame(): void {
    const time = this.#runtime.currentMSecs;
    // Blocks that ask within 60 ms share one pair. Had each of them taken a frame, the two would
    // lie too close together to show a movement. After a frame at 1000, asking at 1040 changes
    // nothing and at 1060 takes the next.
    if (time - this.#takenAt < frameGap) return;
    const frame = this.#runtime.ioDevices.video.getFrame("image-data", [frameWidth, frameHeight]) as ImageData | null;
    // Without a picture the time is not noted either, so the next block that asks tries again at
    // once.
    if (!frame) return;
    this.#takenAt = time;
    this.#before = this.#now;
    this.#now = toGrey(frame.data);
  }

  /** The part of the frame that lies behind a sprite. */
  #areaOf(target: Target): Area | undefined {
    const { renderer, stageWidth, stageHeight } = this.#runtime;
    // Undefined makes measureMotion fall back to the whole frame. That serves the stage and also a
    // sprite that has no drawable to take bounds from.
    if (target.isStage || !renderer || target.drawableID === null) return undefined;
    const { left, right, top, bottom } = renderer.getBounds(target.drawableID);
    // The stage has its origin in the middle, the frame at its top left. On a stage 480 wide, -240
    // becomes 0, 0 becomes 48 and 240 becomes 96.
    const x = (value: number) => (value / stageWidth + 0.5) * frameWidth;
    // Upwards is positive on the stage but negative in the frame, hence the subtraction: on a
    // stage 360 high, 180 becomes 0 and -180 becomes 72.
    const y = (value: number) => (0.5 - value / stageHeight) * frameHeight;
    return { left: x(left), right: x(right), top: y(top), bottom: y(bottom) };
  }

  #motionOn(target: Target): Motion {
    this.#takeFrame();
    // The first call can fill only #now, so it reports no motion; a second frame must follow.
    if (!this.#before || !this.#now) return { amount: 0, direction: 0 };
    return measureMotion(this.#before, this.#now, this.#areaOf(target));
  }

  whenMotionGreaterThan({ REFERENCE }: BlockArguments, { target }: BlockUtility): boolean {
    return this.#motionOn(target).amount > toNumber(REFERENCE);
  }

  videoOn({ ATTRIBUTE, SUBJECT }: BlockArguments, { target }: BlockUtility): number {
    const isStage = String(SUBJECT).toLowerCase() === "stage";
    // Any subject but "stage" means the sprite that asks, and so does "stage" while there is none.
    const motion = this.#motionOn((isStage && this.#runtime.getTargetForStage()) || target);
    return String(ATTRIBUTE).toLowerCase() === "direction" ? motion.direction : motion.amount;
  }

  videoToggle({ VIDEO_STATE }: BlockArguments): void {
    const state = String(VIDEO_STATE).toLowerCase();
    const stage = this.#runtime.getTargetForStage();
    // Kept on the stage so that #applyStageState finds it again; #setState alone reaches only the
    // device.
    if (stage) stage.videoState = state;
    this.#setState(state);
  }

  setVideoTransparency({ TRANSPARENCY }: BlockArguments): void {
    // The stage and the device get the same limited value: -20 becomes 0 and 150 becomes 100.
    const transparency = clamp(toNumber(TRANSPARENCY), 0, 100);
    const stage = this.#runtime.getTargetForStage();
    if (stage) stage.videoTransparency = transparency;
    this.#runtime.ioDevices.video.setPreviewGhost(transparency);
  }
}
