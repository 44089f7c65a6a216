import type { Gesture } from "#block-kit/drag/gesture.ts";
import type { WrittenEvent } from "#block-kit/workspace/others.ts";
import type { NameChange } from "#runtime/events.ts";
import type { Target } from "#runtime/model/target.ts";
import { variableCreated } from "#runtime/model/workspace-events.ts";
import { newId } from "#runtime/util/ids.ts";
import { guiLog } from "../../lib/log.ts";
import { closeAlertWithId, showStandardAlert } from "../../reducers/alerts.ts";
import { NextFrame } from "./next-frame.ts";
import { renameInXml } from "./rename-in-steps.ts";
import { SavedViews } from "./saved-views.ts";
import { UndoHistories } from "./undo-histories.ts";
import type { CodeAreaContext } from "./workspace.ts";

/** What the runtime sends when its scripts are to be shown. */
interface WorkspaceUpdate {
  /** Null once the user has edited what was there when it was sent. */
  xml: string | null;
  /** Draws them anew though they are the same. */
  rebuild?: boolean;
  /** The user has selected the sprite that was selected already, or moved it on the stage. */
  isSelectedAgain?: boolean;
  /** Only names in menus have changed. */
  isRenamed?: boolean;
}

interface PendingUpdate extends Omit<WorkspaceUpdate, "isSelectedAgain"> {
  /** Everything that has changed in the target since its scripts came on screen was shown at once. */
  isShown: boolean;
}

/** From this many blocks on, nothing glows and far scripts are left out. */
const LARGE = 1000;

const NOT_SHOWN = "scriptsNotShown";

/** Begins each block that is seen. A shadow that another block covers is written right before that one. */
const SEEN = /(?<!<\/shadow>)<(block|shadow) /g;

export const isLarge = (xml: string): boolean => (xml.match(SEEN)?.length ?? 0) >= LARGE;

/** Events of the workspace that change the project. */
const EDIT = /^(create|delete|move|change|var_|comment_)/;

/** Shows the scripts of the edited target, and nothing anew that is on screen already. */
export class ShownScripts {
  isLargeWorkspace = false;
  readonly views: SavedViews;
  readonly #context: CodeAreaContext;
  readonly #histories: UndoHistories;
  readonly #followRoom: () => void;
  /** Large projects would hold up the page, so that reading, making and drawing their scripts takes a frame each. */
  readonly #frame = new NextFrame(() => this.#isRead() && this.#showUpdate());
  #scripts: { xml: string; dom: Element } | null = null;
  readonly #drawing = new NextFrame(() => this.#draw());
  #isDrawn = true;
  #isNewProject = false;
  /** Whose scripts are on screen. Another version of a project may bring another target with the same id. */
  #target: Target | null = null;
  /** That of the same project. */
  #stage: Target | null = null;
  #pendingWorkspaceData: PendingUpdate | null = null;
  /** The text that is on screen; null once the user has edited it. */
  #lastAppliedWorkspaceXML: string | null = null;
  readonly #newNames = new Map<Target, NameChange[]>();
  #isResting = false;
  #isFailed = false;

  /** `followRoom` has the code area take the size that it is given. */
  constructor(context: CodeAreaContext, followRoom: () => void) {
    this.#context = context;
    this.#followRoom = followRoom;
    this.#histories = new UndoHistories(context.workspace);
    this.views = new SavedViews(context, () => this.#target?.id ?? null);
    context.workspace.addChangeListener(({ type }) => {
      if (!EDIT.test(type)) return;
      this.#lastAppliedWorkspaceXML = null;
      if (this.#pendingWorkspaceData) this.#pendingWorkspaceData.xml = null;
    });
  }

  /** Keeps the newest scripts until they are shown. */
  onWorkspaceUpdate({ xml, rebuild, isSelectedAgain, isRenamed = false }: WorkspaceUpdate): void {
    // Its scripts are on screen, with all that can be undone there.
    if (isSelectedAgain && !this.#pendingWorkspaceData && this.#target === this.#context.vm.editingTarget) {
      if (xml) this.#followSize(xml);
      return;
    }
    const { vm } = this.#context;
    const { rebuild: isForced, isShown = true, isRenamed: wasRenamed = true } = this.#pendingWorkspaceData ?? {};
    const isFollowed = vm.runtime.scriptKeeper?.isShowing === true && vm.editingTarget === this.#target;
    this.#pendingWorkspaceData = {
      xml,
      rebuild: rebuild || isForced,
      isShown: isShown && isFollowed,
      isRenamed: wasRenamed && isRenamed,
    };
  }

  /** Lets the scripts on screen follow what others do to them. */
  showEditsOfOthers(targetId: string, events: readonly WrittenEvent[]): void {
    const { kit, vm, workspace } = this.#context;
    const target = vm.runtime.getTargetById(targetId);
    if (!target) return;
    this.#lastAppliedWorkspaceXML = null;
    if (this.#pendingWorkspaceData) this.#pendingWorkspaceData.xml = null;
    if (target === this.#target) kit.showEditsOfOthers(workspace, events);
    else this.#histories.allowOthers(target);
  }

  /**
   * A script was copied to a target, where that can be undone. What can be undone on screen stays, which it would not if
   * all were shown anew.
   */
  showSharedScript(target: Target, xml: string): void {
    const { kit, vm, workspace } = this.#context;
    const { editingTarget: edited, runtime } = vm;
    const stage = runtime.getTargetForStage();
    if (!edited || !stage || runtime.scriptKeeper?.isShowing) return;
    const group = newId();
    const creates = [...kit.Xml.textToDom(xml).children].map((script) => {
      return { type: "create", group, blockId: script.id, xml: kit.Xml.domToText(script) };
    });
    const steps = creates.map((event) => kit.Events.fromJson(event, workspace));
    if (target !== edited && target !== this.#target) this.#histories.add(target, steps);
    if (edited !== this.#target) {
      if (this.#pendingWorkspaceData) this.#pendingWorkspaceData.xml = null;
      return;
    }
    const variables = [stage, edited].flatMap((holder) =>
      Object.values(holder.variables).map((variable) => variableCreated(variable, holder)),
    );
    const events = [
      ...variables.filter(({ varId }) => !workspace.getVariableById(varId)),
      ...(target === edited ? creates : []),
    ];
    if (events.length > 0) this.showEditsOfOthers(edited.id, events);
    if (target === edited) this.#histories.addOnScreen(steps);
  }

  /** What is undone later names things as they are called then. */
  followName(target: Target, change: NameChange): void {
    // A folder may rename hundreds at once.
    if (this.#newNames.size === 0) queueMicrotask(() => this.#followNames());
    const changes = this.#newNames.get(target);
    if (changes) changes.push(change);
    else this.#newNames.set(target, [change]);
  }

  #followNames(): void {
    for (const [target, changes] of this.#newNames) this.#histories.rename(target, target === this.#target, changes);
    // What was copied may go to any sprite, so it follows only the names that are the same for all.
    const copied = this.#context.kit.clipboardXml_;
    const changes = (this.#target && this.#newNames.get(this.#target)) ?? [];
    const isForAll = ({ source }: NameChange) => source !== "costumes" && source !== "sounds";
    if (copied) renameInXml([copied], changes.filter(isForAll));
    this.#newNames.clear();
  }

  /** Has the scripts made anew that are on screen, though they are the same. */
  rebuild(): void {
    const { vm } = this.#context;
    const isOnScreen = !this.#pendingWorkspaceData && this.#target === vm.editingTarget;
    const xml = isOnScreen ? this.#lastAppliedWorkspaceXML : null;
    this.onWorkspaceUpdate({ xml: xml ?? (vm.editingTarget && vm.workspaceXml()), rebuild: true });
  }

  showSoon(): void {
    this.#frame.request();
  }

  /** Whether another target is edited already than the one on screen. */
  get isLeft(): boolean {
    return this.#pendingWorkspaceData !== null && this.#target !== this.#context.vm.editingTarget;
  }

  /** Shows what has arrived. */
  flushWorkspaceUpdate(): void {
    this.#showUpdate();
    this.#draw();
  }

  /** Reads the scripts of a target that is to come on screen. False when that took this frame. */
  #isRead(): boolean {
    const { kit, vm } = this.#context;
    const xml = this.#pendingWorkspaceData?.xml;
    const isOnScreen = vm.editingTarget === this.#target;
    if (!xml || isOnScreen || xml === this.#scripts?.xml || !isLarge(xml)) return true;
    try {
      this.#scripts = { xml, dom: kit.Xml.scriptsToDom(xml) };
    } catch {
      // It is told when they are to be shown.
      return true;
    }
    this.#frame.request();
    return false;
  }

  #showUpdate(): void {
    this.#frame.cancel();
    this.#draw();
    const { vm, workspace } = this.#context;
    const target = vm.editingTarget;
    const isSameTarget = target === this.#target;
    const { xml: newXml = null, rebuild, isShown = false } = this.#pendingWorkspaceData ?? {};
    const isOnScreen =
      isSameTarget && !rebuild && (isShown || (newXml !== null && newXml === this.#lastAppliedWorkspaceXML));
    // What the user has just done changes the scripts that are to be shown.
    if (this.#pendingWorkspaceData && !isOnScreen) this.finishEdits();
    const update = this.#pendingWorkspaceData;
    this.#pendingWorkspaceData = null;
    if (isOnScreen && newXml) this.#followSize(newXml);
    if (!update || !target || isOnScreen) return;
    this.views.flushWorkspaceMetrics();
    const last = this.#target;
    const stage = vm.runtime.getTargetForStage() ?? null;
    const isOpened = stage !== this.#stage;
    const isNewProject = last !== null && isOpened;
    this.#stage = stage;
    if (last && !isSameTarget && !isNewProject) this.#histories.keep(last, () => vm.workspaceXml(last));
    this.#target = target;
    const xml = update.xml ?? vm.workspaceXml();
    const isLoaded = this.#load(xml);
    if (!isSameTarget && isLoaded) this.#histories.bringBack(target, xml);
    else if (!update.rebuild && !update.isRenamed) workspace.clearUndo();
    this.#isDrawn = false;
    this.#isNewProject = isNewProject;
    if (isOpened) this.#drawing.request();
    else this.#draw();
  }

  #draw(): void {
    this.#drawing.cancel();
    if (this.#isDrawn || !this.#target) return;
    this.#isDrawn = true;
    const { vm, workspace } = this.#context;
    workspace.deferIntersectionChecks_ = false;
    // Another window may have another size, and what is seen in it is drawn next.
    this.#followRoom();
    this.views.restoreWorkspaceMetrics(this.#isNewProject);
    vm.reportWorkspaceShown(this.#target.id);
  }

  /** Programs edit here while nobody sees it. Their steps can be undone when the user comes back. */
  restSoon(): void {
    if (this.#isResting) return;
    this.#isResting = true;
    queueMicrotask(() => {
      this.#isResting = false;
      this.rest();
    });
  }

  /** Nobody edits here for now, so whatever differs later comes from somewhere else. */
  rest(): void {
    this.finishEdits();
    const { vm } = this.#context;
    if (this.#target === vm.editingTarget && !this.#pendingWorkspaceData)
      this.#lastAppliedWorkspaceXML = vm.workspaceXml();
  }

  /** Lets go of what the user holds and takes over what he is typing, so that what follows is a step of its own. */
  finishEdits(): void {
    const { kit, workspace } = this.#context;
    (workspace.currentGesture_ as unknown as Gesture | null)?.takeBack();
    kit.hideChaff();
    kit.Events.flush();
  }

  /** Tells whether it worked. */
  #load(xml: string): boolean {
    const { kit, store, workspace } = this.#context;
    this.#lastAppliedWorkspaceXML = null;
    if (this.#isFailed) store.dispatch(closeAlertWithId(NOT_SHOWN));
    this.#isFailed = false;
    // The target's own view comes afterwards, and only what lies there needs to be drawn at once.
    workspace.deferIntersectionChecks_ = true;
    try {
      const dom = this.#scripts?.xml === xml ? this.#scripts.dom : kit.Xml.scriptsToDom(xml);
      this.#scripts = null;
      kit.Xml.clearWorkspaceAndLoadFromXml(dom, workspace);
      this.#lastAppliedWorkspaceXML = xml;
    } catch (error) {
      guiLog.error("Workspace Update Error:", error);
      // An empty code area looks as if they were lost.
      this.#isFailed = true;
      store.dispatch(showStandardAlert(NOT_SHOWN));
      // What is still there may belong to another target.
      kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom("<xml/>"), workspace);
    }
    this.#followSize(xml);
    return this.#lastAppliedWorkspaceXML !== null;
  }

  /** Edits, too, make many blocks of few and few of many. */
  #followSize(xml: string): void {
    // Asking the workspace for its blocks would have all of them made.
    this.isLargeWorkspace = isLarge(xml);
    this.#context.workspace.setOffscreenTopBlockCullingEnabled(this.isLargeWorkspace);
  }

  /** The last edits still reach the project. */
  dispose(): void {
    this.finishEdits();
    const target = this.#target;
    if (target && !this.#pendingWorkspaceData)
      this.#histories.keep(target, () => this.#context.vm.workspaceXml(target));
    this.#frame.cancel();
    this.#drawing.cancel();
  }
}
