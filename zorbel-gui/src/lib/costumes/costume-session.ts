import { importing } from "#paint-editor/canvas/importing.ts";
import { paintHooks } from "#paint-editor/hooks.ts";
import type { PaintHost } from "#paint-editor/session/host.ts";
import { mounted } from "#paint-editor/session/session.ts";
import type { Costume } from "#runtime/model/records.ts";
import { sanitizeSvg } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { RESOLUTION, type Version } from "../merge-drawings/index.ts";
import { artBoardSize, reachesBeyond } from "./art-board-size.ts";
import { OpenedCostume } from "./opened-costume.ts";
import { whenStored } from "./under-way.ts";
import { UserAtWork } from "./user-at-work.ts";

/** What the paint editor is handed of a costume. */
type Shown = Pick<
  PaintHost,
  | "bitmapResolution"
  | "image"
  | "imageFormat"
  | "imageId"
  | "isOutdated"
  | "rotationCenterX"
  | "rotationCenterY"
  | "steps"
  | "zoomLevelId"
> &
  Required<Pick<PaintHost, "artBoard">>;

/** What the user has chosen. */
interface Choice {
  index: number;
  stage: { width: number; height: number };
  /** More costumes are on their way, and each will be chosen. */
  isImporting: boolean;
}

/** Milliseconds between two costumes that belong to a quick series. */
const HURRY = 300;
/** Milliseconds after which it is looked again whether the user rests. */
const LOOK_AGAIN = 100;
/** An edit may come in when another costume is already open, but not much later. */
const MOST_OPENED = 10;
/** So many steps are remembered while one is taken. More would go on long after a held key. */
const MOST_STEPS = 3;

/** So many of them keep their steps: those of several editor windows, and those that a user compares. */
const MOST_LEFT = 5;

/** Costumes that were open in the paint editor: when the user comes back to one, he can go on undoing. */
const left = new WeakMap<Costume, OpenedCostume>();
/** The one that was left last at the end. Those of closed projects can go. */
let leftCostumes: WeakRef<Costume>[] = [];

function keepLeft(opened: OpenedCostume): void {
  const { costume } = opened;
  opened.keepSteps();
  left.set(costume, opened);
  leftCostumes = [...leftCostumes.filter((one) => one.deref() !== costume), new WeakRef(costume)];
  if (leftCostumes.length > MOST_LEFT) left.delete(leftCostumes.shift()!.deref()!);
}

/** A bitmap that no art board can hold, as a drawing, which reaches as far as it likes. */
function drawingOf(image: string, { bitmapResolution, size }: Costume): string {
  const [width, height] = size!.map((length) => length / bitmapResolution);
  const place = `width="${width}" height="${height}"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" ${place}><image ${place} href="${image}"/></svg>`;
}

/** `image` is SVG text or an address, as the program has it. */
function pictureOf(costume: Costume, image: string | undefined, artBoard: Shown["artBoard"]): Omit<Shown, "artBoard"> {
  const { bitmapResolution, rotationCenterX, rotationCenterY } = costume;
  const place = { bitmapResolution, rotationCenterX, rotationCenterY };
  // Projects of other programs have pictures of other kinds, and under wrong names. All that the stage shows can be drawn on.
  if (!image?.startsWith("data:")) {
    return { ...place, image: image && sanitizeSvg.sanitizeSvgText(image), imageFormat: "svg" };
  }
  if (!reachesBeyond(costume, artBoard)) return { ...place, image, imageFormat: "png" };
  return {
    image: drawingOf(image, costume),
    imageFormat: "svg",
    rotationCenterX: rotationCenterX / bitmapResolution,
    rotationCenterY: rotationCenterY / bitmapResolution,
  };
}

/** Gives whether it has changed the costume. */
type TakeStep = (opened: OpenedCostume) => Promise<boolean>;

/**
 * The costume that is open in the paint editor. Another one is opened as soon as nothing stands in the way, and the same one
 * again when it has changed in another way than through the editor.
 */
export class CostumeSession {
  /** Null until the first costume is open. */
  shown: Shown | null = null;
  private choice: Choice | null = null;
  private opened: OpenedCostume | null = null;
  /** The stage for which the art board was made. */
  private stage: Choice["stage"] | null = null;
  private readonly latest = new Map<string, OpenedCostume>();
  /** How often a costume was opened again for a reason of our own, since the editor then has to take it for another one. */
  private readonly openings = new WeakMap<Costume, number>();
  private isOpeningAgain = false;
  private isStepping = false;
  /** What the user wants to take back or do again as soon as the costume is open again after the step before. */
  private readonly steps: TakeStep[] = [];
  private user: UserAtWork | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** The costume chosen last, when that was, and from when on it may be opened. */
  private last = { imageId: "", time: Number.NEGATIVE_INFINITY, due: 0, isImporting: false };

  constructor(
    private readonly vm: VirtualMachine,
    private readonly changed: () => void,
  ) {}

  /** Gives the function that ends it. */
  start(): () => void {
    const end = new AbortController();
    this.user = new UserAtWork(end.signal);
    // Whoever reads the project wants the last stroke in it.
    const finish = () => mounted.session?.finishReports();
    this.vm.runtime.on("EDITS_WANTED", finish);
    const forget = paintHooks.costumeLoaded.on("steps", () => void this.takeNextStep());
    return () => {
      end.abort();
      forget();
      this.user = null;
      clearTimeout(this.timer);
      this.vm.runtime.off("EDITS_WANTED", finish);
    };
  }

  get hasEarlierSteps(): boolean {
    return this.opened?.hasEarlierSteps ?? false;
  }
  get hasLaterSteps(): boolean {
    return this.opened?.hasLaterSteps ?? false;
  }

  /** To be called whenever the choice or the costumes may have changed. */
  follow(choice: Choice): void {
    this.choice = choice;
    this.look();
  }

  private readonly look = (): void => {
    clearTimeout(this.timer);
    const { choice, opened, shown, user, vm } = this;
    const target = vm.editingTarget;
    const costumes = target?.getCostumes() ?? [];
    const index = Math.min(choice?.index ?? 0, costumes.length - 1);
    const costume = costumes[index];
    if (!choice || !user || !target || !costume) return;

    const imageId = `${target.id}${costume.skinId}${this.openings.get(costume) ?? ""}`;
    const isSameCostume = opened?.costume === costume;
    const isSameImage = imageId === shown?.imageId;
    this.setOutdated(!isSameImage && !isSameCostume);
    if (isSameImage && this.fitsStage(costume, choice)) return;

    const hasOthersStrokes = isSameCostume && !isSameImage && !this.isOpeningAgain;
    const pause = Math.max(this.untilRest(imageId, choice), hasOthersStrokes && user.isBusy ? LOOK_AGAIN : 0);
    if (pause > 0) {
      // The end of an import tells of itself.
      if (Number.isFinite(pause)) this.timer = setTimeout(this.look, pause);
      return;
    }
    // What is still being drawn or written belongs onto the art board of now, and into the costume that is open. No press
    // may have ended it: a costume can come from an import that took its time.
    if (isSameImage || !isSameCostume) mounted.session?.finishReports();
    // Without its last edit nothing is opened: the next one would be drawn on what was there before.
    const storing = whenStored(costume);
    if (storing) {
      void storing.then(this.look, this.look);
      return;
    }
    if (!isSameCostume) {
      this.onClose();
      this.steps.length = 0;
    }
    const artBoard = artBoardSize(costume, choice.stage);
    const former = isSameCostume ? opened : left.get(costume);
    const steps = isSameCostume ? null : former?.takeSteps(artBoard);
    this.opened = steps ? former! : new OpenedCostume(vm, costume, target.id, artBoard, former);
    this.latest.delete(imageId);
    this.latest.set(imageId, this.opened);
    if (this.latest.size > MOST_OPENED) this.latest.delete(this.latest.keys().next().value!);
    this.isOpeningAgain = false;
    this.stage = choice.stage;
    this.shown = {
      ...pictureOf(costume, vm.getCostume(index) ?? undefined, artBoard),
      artBoard,
      imageId,
      isOutdated: false,
      steps: steps ?? undefined,
      zoomLevelId: target.id,
    };
    this.changed();
  };

  private setOutdated(isOutdated: boolean): void {
    if (!this.shown || this.shown.isOutdated === isOutdated) return;
    this.shown = { ...this.shown, isOutdated };
    this.changed();
  }

  /** Whether the art board can stay when the stage has got another size. */
  private fitsStage(costume: Costume, { stage }: Choice): boolean {
    if (stage.width === this.stage?.width && stage.height === this.stage.height) return true;
    const { width, height } = artBoardSize(costume, stage);
    const fits = width === this.shown!.artBoard.width && height === this.shown!.artBoard.height;
    if (fits) this.stage = stage;
    return fits;
  }

  /** Milliseconds until the chosen costume may be opened. Of a quick series, such as imported files, only the last one is. */
  private untilRest(imageId: string, { isImporting }: Choice): number {
    const { last } = this;
    const now = performance.now();
    if (imageId !== last.imageId) {
      last.due = now - last.time < HURRY ? now + HURRY : now;
      last.time = now;
    }
    if (last.isImporting && !isImporting) last.due = now;
    Object.assign(last, { imageId, isImporting });
    return isImporting ? Number.POSITIVE_INFINITY : last.due - now;
  }

  private openAgain(costume: Costume): void {
    this.openings.set(costume, (this.openings.get(costume) ?? 0) + 1);
    this.isOpeningAgain = true;
    this.look();
  }

  readonly onUpdateImage: PaintHost["onUpdateImage"] = (isVector, image, centreX, centreY, imageId) => {
    const opened = this.latest.get(imageId ?? "");
    if (!opened) return;
    const version = { isVector, [isVector ? "text" : "image"]: image, centreX, centreY } as unknown as Version;
    opened.update(version, mounted.session?.host().imageId === imageId);
    if (version.isVector || opened !== this.opened) return;
    const { width, height } = version.image;
    const place = { rotationCenterX: centreX, rotationCenterY: centreY, bitmapResolution: RESOLUTION };
    const picture = { ...place, dataFormat: "png", size: [width, height] as [number, number] };
    // A drawing that was turned into a bitmap can be larger than the art board.
    if (reachesBeyond(picture, this.shown!.artBoard)) this.openAgain(opened.costume);
  };

  readonly onClose = (): void => {
    const { opened, shown } = this;
    const closing = mounted.session?.host();
    // One also makes way for an editor with another art board, for which the costume is open anew already.
    if (opened && closing?.imageId === shown?.imageId && closing?.artBoard === shown?.artBoard) keepLeft(opened);
  };

  readonly onUndoEarlier = (): Promise<void> => this.step((opened) => opened.undoEarlier());
  readonly onRedoLater = (): Promise<void> => this.step((opened) => opened.redoLater());

  private async step(act: TakeStep): Promise<void> {
    if (this.steps.length < MOST_STEPS) this.steps.push(act);
    await this.takeNextStep();
  }

  private async takeNextStep(): Promise<void> {
    const { opened, shown } = this;
    const isOpen = !this.isOpeningAgain && !importing.current && mounted.session?.host().imageId === shown?.imageId;
    const act = opened && isOpen && !this.isStepping && this.steps.shift();
    if (!act) return;
    // The last step in the editor may not be in the costume yet.
    mounted.session?.finishReports();
    this.isStepping = true;
    const isChanged = await act(opened).finally(() => {
      this.isStepping = false;
    });
    if (isChanged) {
      this.openAgain(opened.costume);
      return;
    }
    this.changed();
    await this.takeNextStep();
  }
}
