/*
 * Lets a model create, list, change, reorder and delete sprites and costumes, answering with plain
 * result objects. A call finds its target and checks its arguments, makes new pictures if it needs
 * them, and only then touches the project, so a failure up to that point leaves the project as it
 * was. Tools that draw come in pairs: the public method turns a thrown error into an answer, the
 * private async one does the work. Because drawing is awaited, the target is checked against the
 * live list afterwards. Costume positions count from 0 and hold only until the list changes again.
 */
import type { Costume } from "#runtime/model/records.ts";
import { Sprite } from "#runtime/model/sprite.ts";
import { ROTATION_STYLES, type Target } from "#runtime/model/target.ts";
import { noExtensions } from "#runtime/serialise/index.ts";
import { addedByOthers } from "../../../../lib/added-by-others.ts";
import { assetHooks } from "../../../../lib/editor-hooks/assets.ts";
import { codeHooks } from "../../../../lib/editor-hooks/code.ts";
import { keepDeleted } from "../edit/deletions.ts";
import { _getTargetName, _getVirtualPathMapForTargets, costumePath } from "../files/paths.ts";
import { _inferSvgRotationCenter, type SvgIssue, validateSvgMarkup, withNamespaces } from "../files/svg.ts";
import { messageOf } from "../message-of.ts";
import { OverviewTools } from "./overview.ts";
import { failure, lowered, type TargetArguments, type ToolResult } from "./project-files.ts";

/**
 * Values come from a model and may have any type, so a method has to check or convert each one
 * before use.
 */
type Arguments = TargetArguments & Record<string, unknown>;

const noTarget = failure("Target not found.");
const KEEP_ONE = "A target must keep at least one costume/backdrop.";

/** Callers read this; no sprite comes up here that nobody has asked for. */
const noneRemoved = { removedUnexpectedTargets: [] };

/** Pictures are made before anything changes; one that cannot be made is an answer too. */
const answered = (work: Promise<ToolResult>, more?: Record<string, unknown>): Promise<ToolResult> =>
  work.catch((error: unknown) => failure(messageOf(error), more));

/** Models also call things by numbers. */
const textOr = (value: unknown, usual: string): string => String(value ?? "").trim() || usual;
/**
 * Accepts numbers written as text: "50" gives 50, while null, undefined, "abc" and infinite values
 * give the usual one. An empty text counts as 0, because Number("") is 0.
 */
const numberOr = (value: unknown, usual: number): number => {
  const number = Number(value ?? usual);
  return Number.isFinite(number) ? number : usual;
};
/**
 * Stricter than numberOr: the text "5" does not pass. Updates use it so that a value of the wrong
 * type leaves a property alone instead of setting it to a default.
 */
const isNumber = (value: unknown): value is number => typeof value === "number" && Number.isFinite(value);
const messagesOf = (issues: readonly SvgIssue[]): string => issues.map(({ message }) => message).join("; ");

/**
 * The index counts from 0 but the substitute name from 1, so a nameless first costume is listed as
 * index 0, "costume-1".
 */
const named = (costumes: readonly Costume[]) =>
  costumes.map(({ name }, index) => ({ index, name: name || `costume-${index + 1}` }));

/** What a model is told of a rotation style that does not exist: the sprite keeps its own. */
const warningsOn = (style: unknown): { warnings?: string[] } =>
  ["", ...ROTATION_STYLES].includes(textOr(style, ""))
    ? {}
    : { warnings: [`There is no rotationStyle ${JSON.stringify(style)}. Use one of: ${ROTATION_STYLES.join(", ")}.`] };

/** Changes sprites and costumes as wholes. */
export class SpriteTools extends OverviewTools {
  /**
   * Draws a costume without putting it into any list; the caller does that once this has resolved.
   * A null target means that the sprite does not exist yet.
   */
  private async makeCostume(name: string, svg: string, given: Arguments, target: Target | null): Promise<Costume> {
    const { rotationCenterX: x, rotationCenterY: y } = given;
    // A new sprite has no target to watch, so the stage takes that part: if it has left the list
    // after the wait, the project was replaced.
    const owner = target ?? this.vm.runtime.getTargetForStage();
    // A given centre counts only when both coordinates are numbers; with x alone, both are
    // inferred from the drawing.
    const centre = isNumber(x) && isNumber(y) ? ([x, y] as const) : _inferSvgRotationCenter(target, svg);
    const costume = await this.drawCostume(name, svg, centre);
    // The user goes on working while it is drawn.
    if (owner && !this.targets.includes(owner))
      throw new Error(target ? "The sprite was deleted meanwhile." : "Another project was opened meanwhile.");
    return costume;
  }

  private changed(): void {
    this.vm.emitTargetsUpdate();
  }

  /**
   * The work is an async method, so errors thrown before its first wait also arrive as rejections
   * and become a failure answer.
   */
  createSpriteWithSvg(given: Arguments): Promise<ToolResult> {
    return answered(this.createSprite(given), noneRemoved);
  }

  private async createSprite(given: Arguments): Promise<ToolResult> {
    const svg = withNamespaces(String(given.svg).trim());
    const errors = validateSvgMarkup(svg);
    if (errors.length) return failure(messagesOf(errors), { errors });
    if (!this.vm.runtime.storage) return failure("Zorbel VM runtime/renderer/storage is not ready.");
    const name = textOr(given.name, "KelvraAgent Sprite");
    // "Cat2" beside "Cat" is mostly a second try, not a second cat.
    const clashes = [lowered(name), lowered(name).replace(/\s*\d+$/, "")];
    // Asking for "Cat 2" looks for "cat 2" and "cat". It works one way only: asking for "Cat"
    // beside an existing "Cat 2" is no clash. The stage is left out, since a sprite may bear its
    // name.
    const known = this.targets.find((target) => !target.isStage && clashes.includes(lowered(_getTargetName(target))));
    if (known) {
      return failure(
        `Sprite "${name}" already exists. Use addCostumeWithSvg to add another costume to the existing sprite instead of creating a duplicate sprite.`,
        { existingTargetId: known.id, existingTargetName: _getTargetName(known), ...noneRemoved },
      );
    }
    // Asked before anything is drawn or installed, so that a name the project would alter ends the
    // call with nothing to undo.
    const freeName = this.vm.freeSpriteName(name);
    if (freeName !== name) {
      return failure(
        `Sprite creation was cancelled because Zorbel created "${freeName}" instead of the requested "${name}". Use addCostumeWithSvg for existing sprites.`,
        noneRemoved,
      );
    }
    const costumeName = textOr(given.costumeName, "costume1");
    // There is no target to pass yet, so the centre comes from the arguments or from the drawing
    // alone.
    const costume = await this.makeCostume(costumeName, svg, given, null);
    // The sprite is put together outside the project, with its costume in place before the target
    // is made from it and installed.
    const sprite = new Sprite(null, this.vm.runtime);
    sprite.name = name;
    sprite.costumes = [costume];
    const target = sprite.createClone();
    // Has to finish before the answer is built, because the path is looked up among the installed
    // targets.
    await this.vm.installTargets([target], noExtensions(), false, !codeHooks.isTargetInUse());
    // Missing or unusable values become the defaults: the middle of the stage, size 100 and
    // direction 90. Numbers sent as text are accepted here, unlike in updateSpriteProperties.
    target.setXY(numberOr(given.x, 0), numberOr(given.y, 0));
    target.setSize(numberOr(given.size, 100));
    target.setDirection(numberOr(given.direction, 90));
    target.setRotationStyle(textOr(given.rotationStyle, "all around"));
    this.changed();
    // Read back from the target, so the answer tells what the setters left there and not merely
    // what was asked for.
    const { direction, rotationStyle, size, visible, x, y } = target;
    const { rotationCenterX, rotationCenterY } = costume;
    return {
      success: true,
      targetId: target.id,
      name: _getTargetName(target),
      costumeName: costume.name,
      defaultProperties: { x, y, size, direction, rotationStyle, visible, currentCostumeIndex: 0 },
      nextStep:
        "If the intended initial/current sprite state differs, call updateSpriteProperties now with targetId and the desired x/y/size/direction/rotationStyle/visible/currentCostumeIndex.",
      rotationCenterX,
      rotationCenterY,
      path: _getVirtualPathMapForTargets(this.targets).get(target.id),
      ...warningsOn(given.rotationStyle),
    };
  }

  listCostumes(given: Arguments = {}): ToolResult {
    // Tells "no sprite was named" from "the named one was not found": the first lists all targets,
    // the second none. It is needed because the lookup may also find a target when nothing was
    // named.
    const isOne = given.targetId || given.targetName;
    const one = this.findTargetToRead(given);
    const listed = this.targets.filter((target) => !isOne || target === one);
    // Made from all targets even when one is listed, since the number in a path depends on which
    // other sprites have similar names.
    const paths = _getVirtualPathMapForTargets(this.targets);
    const targets = listed.map((target) => {
      const costumes = target.getCostumes();
      return {
        targetId: target.id,
        targetName: _getTargetName(target),
        isStage: target.isStage,
        currentCostumeIndex: target.currentCostume,
        costumeCount: costumes.length,
        costumes: this.describeCostumes(target, paths.get(target.id)!).map((costume, index) => {
          // Pairs the description with its costume by position, so describeCostumes must keep the
          // order of getCostumes. Without an md5ext the bare md5 is given, and null if that is
          // missing too.
          const { md5, md5ext } = costumes[index]!;
          return { ...costume, md5ext: md5ext || md5 || null };
        }),
      };
    });
    return { success: true, targets };
  }

  /**
   * Changes just the properties that were given with the right type; others are passed over
   * without an error. The answer separates what this call set from the state of the sprite
   * afterwards.
   */
  updateSpriteProperties(given: Arguments): ToolResult {
    const target = this.findTarget(given);
    if (!target) return noTarget;
    const { direction, rotationStyle, size, visible, x, y } = given;
    // Compares with undefined, so for the stage even a null or a false in one of these fields is
    // refused.
    if (target.isStage && [x, y, size, direction, rotationStyle, visible].some((value) => value !== undefined)) {
      return failure(
        "The stage cannot move, resize, rotate, or change visibility. Only currentCostumeIndex/currentCostumeName can be changed for stage backdrops.",
      );
    }
    // Before all else: what fails must not have moved the sprite.
    const wantsCostume = given.currentCostumeIndex !== undefined || Boolean(given.currentCostumeName);
    // Here -1 can mean that no costume was asked for or that none was found; wantsCostume tells
    // the two apart. Index 0 counts as asked for, an empty name does not.
    const costume = wantsCostume
      ? this._resolveCostumeIndex(target, given.currentCostumeIndex, given.currentCostumeName)
      : -1;
    if (wantsCostume && costume < 0) return failure("Costume not found.");
    const changed: Record<string, unknown> = {};
    // The setter takes both coordinates, so a missing one is filled from the sprite. With x 30 and
    // the sprite at y -20, it goes to 30, -20, and both numbers are reported as changed.
    if (isNumber(x) || isNumber(y)) {
      const place = { x: isNumber(x) ? x : target.x, y: isNumber(y) ? y : target.y };
      target.setXY(place.x, place.y);
      Object.assign(changed, place);
    }
    // A negative size becomes 0 before it is set. What stands in changed is this requested value;
    // the size the sprite ended up with is in properties.
    if (isNumber(size)) target.setSize((changed.size = Math.max(0, size)));
    if (isNumber(direction)) target.setDirection((changed.direction = direction));
    if (typeof rotationStyle === "string" && rotationStyle.trim()) {
      target.setRotationStyle(rotationStyle.trim());
      // The style is reported as changed only if the sprite took it; for an unknown one, the
      // answer carries a warning instead.
      if (target.rotationStyle === rotationStyle.trim()) changed.rotationStyle = target.rotationStyle;
    }
    if (typeof visible === "boolean") target.setVisible((changed.visible = visible));
    if (costume >= 0) target.setCostume((changed.currentCostumeIndex = costume));
    this.changed();
    const { currentCostume: currentCostumeIndex } = target;
    const properties = {
      x: target.x,
      y: target.y,
      size: target.size,
      direction: target.direction,
      rotationStyle: target.rotationStyle,
      visible: target.visible,
      currentCostumeIndex,
    };
    const about = { targetId: target.id, targetName: _getTargetName(target) };
    return { success: true, ...about, changed, properties, ...warningsOn(rotationStyle) };
  }

  addCostumeWithSvg(given: Arguments): Promise<ToolResult> {
    return answered(this.addCostume(given));
  }

  /**
   * The target is found before the drawing and used after it, which is sound only because
   * makeCostume throws if it has left the project in between.
   */
  private async addCostume(given: Arguments): Promise<ToolResult> {
    const target = this.findTarget(given);
    if (!target) return noTarget;
    const svg = withNamespaces(String(given.svg).trim());
    const errors = validateSvgMarkup(svg);
    if (errors.length) return failure(messagesOf(errors), { errors });
    const costume = await this.makeCostume(textOr(given.costumeName, "costume"), svg, given, target);
    // From here to the answer nothing is awaited, so the position stays valid while the costume is
    // made current.
    const costumeIndex = this.insertCostume(target, costume, given.insertIndex);
    // Anything but an explicit false makes the new costume the current one, a missing value
    // included.
    if (given.setAsCurrent !== false) target.setCostume(costumeIndex);
    this.changed();
    const { rotationCenterX, rotationCenterY, name: costumeName } = costume;
    return {
      success: true,
      targetId: target.id,
      targetName: _getTargetName(target),
      costumeIndex,
      costumeName,
      rotationCenterX,
      rotationCenterY,
      currentCostumeIndex: target.currentCostume,
      ...noneRemoved,
    };
  }

  /**
   * A position is rounded down and kept from going below 0: 1.7 becomes 1 and -3 becomes 0.
   * Anything that is not a number leaves the place to addCostume. The answer is where the costume
   * really landed, which need not be the number asked for.
   */
  private insertCostume(target: Target, costume: Costume, index: unknown): number {
    addedByOthers.add(costume);
    target.addCostume(costume, isNumber(index) ? Math.max(0, Math.floor(index)) : undefined);
    return target.getCostumes().indexOf(costume);
  }

  /** All of them or none. */
  batchAddCostumesWithSvg(given: Arguments): Promise<ToolResult> {
    return answered(this.addCostumes(given), { rolledBack: true });
  }

  /**
   * Checks all drawings, then makes all pictures, then inserts them. Nothing is inserted before
   * the last picture exists, so an error on the way has no insertions to take back.
   */
  private async addCostumes(given: Arguments): Promise<ToolResult> {
    const target = this.findTarget(given);
    if (!target) return noTarget;
    const entries = (Array.isArray(given.costumes) ? given.costumes : []) as Arguments[];
    if (!entries.length) return failure("costumes must contain at least one SVG costume.");
    // A null entry or a missing svg becomes an empty text and goes to the validation like the
    // others, rather than throwing here.
    const svgs = entries.map((entry) => withNamespaces(String(entry?.svg ?? "").trim()));
    // Gathers the errors of all entries, so that one answer names them all. The number after # is
    // the position in the request, from 0.
    const errors = svgs.flatMap((svg, index) => validateSvgMarkup(svg).map(({ message }) => ({ index, message })));
    if (errors.length)
      return failure(errors.map(({ index, message }) => `#${index}: ${message}`).join("; "), { errors });
    const made: Costume[] = [];
    for (const [i, entry] of entries.entries()) {
      made.push(await this.makeCostume(textOr(entry.costumeName, `costume-${i + 1}`), svgs[i]!, entry, target));
    }
    // A position counts in the list as the earlier insertions left it. If B and then C go to 0 in
    // a list holding A, the result is C, B, A.
    for (const [i, costume] of made.entries()) this.insertCostume(target, costume, entries[i]!.insertIndex);
    // The tool's description promises the last one that was added, wherever in the list it was put.
    if (given.setAsCurrent !== false) target.setCostume(target.getCostumes().indexOf(made.at(-1)!));
    this.changed();
    return {
      success: true,
      targetId: target.id,
      targetName: _getTargetName(target),
      addedCount: made.length,
      currentCostumeIndex: target.currentCostume,
      costumes: this.costumesWithPaths(target),
    };
  }

  /**
   * Adds to the positions and names the paths under which the costumes can be read. Call it after
   * the list has changed, since it describes the list as it is now.
   */
  private costumesWithPaths(target: Target) {
    const costumes = target.getCostumes();
    const owner = _getVirtualPathMapForTargets(this.targets).get(target.id)!;
    return named(costumes).map((entry) => {
      return { ...entry, path: costumePath(this.costumePlace(target, costumes[entry.index]!, owner)) };
    });
  }

  deleteCostume(given: Arguments): ToolResult {
    const target = this.findTarget(given);
    if (!target) return noTarget;
    // An unknown costume gives a negative position, where the list holds nothing, so the check for
    // a missing costume covers that case too.
    const index = this._resolveCostumeIndex(target, given.costumeIndex, given.costumeName);
    const costume = target.getCostumes()[index];
    if (!costume) return failure("Costume not found.");
    // Comes after the search, so a wrong name is reported as not found even when only one costume
    // is left.
    if (target.getCostumes().length === 1) return failure(`Costume could not be deleted. ${KEEP_ONE}`);
    keepDeleted("Costume", () => this.vm.deleteCostume(index, target.id));
    return {
      success: true,
      targetId: target.id,
      targetName: _getTargetName(target),
      deletedCostumeIndex: index,
      deletedCostumeName: costume.name || null,
      remainingCostumeCount: target.getCostumes().length,
    };
  }

  /**
   * Positions and names may be mixed. Those that match nothing are dropped, and the call fails
   * only if none is left or if no costume would remain.
   */
  batchDeleteCostumes(given: Arguments): ToolResult {
    const target = this.findTarget(given);
    if (!target) return noTarget;
    const costumes = target.getCostumes();
    const indices = (Array.isArray(given.costumeIndices) ? given.costumeIndices : []).filter(isNumber).map(Math.floor);
    const names = Array.isArray(given.costumeNames) ? given.costumeNames : [];
    // Names become positions, and the set merges a costume given both ways. Counted twice, it
    // would make the second deletion hit whichever costume had moved into its place.
    const all = new Set([...indices, ...names.map((name) => this._resolveCostumeIndex(target, undefined, name))]);
    // From behind, so that the others keep their numbers.
    const chosen = [...all].filter((index) => costumes[index]).sort((a, b) => b - a);
    if (!chosen.length) return failure("No matching costumes were found to delete.");
    if (chosen.length === costumes.length) return failure(KEEP_ONE);
    // Names are taken before anything is deleted, because afterwards the positions may belong to
    // other costumes.
    const deleted = chosen.map((index) => ({ index, name: costumes[index]!.name || null }));
    // With 1 and 3 chosen out of four, 3 goes first and 1 still means the same costume; the other
    // way round, the old 3 would have become 2.
    for (const index of chosen) keepDeleted("Costume", () => this.vm.deleteCostume(index, target.id));
    return {
      success: true,
      targetId: target.id,
      targetName: _getTargetName(target),
      deleted,
      remainingCostumeCount: target.getCostumes().length,
      costumes: named(target.getCostumes()),
    };
  }

  reorderCostume(given: Arguments): ToolResult {
    const target = this.findTarget(given);
    if (!target) return noTarget;
    const index = this._resolveCostumeIndex(target, given.costumeIndex, given.costumeName);
    if (index < 0) return failure("Costume not found.");
    // Text is converted and rounded down, so "2.9" gives 2. A missing or unreadable value becomes
    // 0, which asks for the front of the list.
    const newIndex = Math.max(0, Math.floor(Number(given.newIndex)) || 0);
    if (!this.vm.reorderCostume(target.id, index, newIndex)) return failure("Costume order did not change.");
    // Read after the move, because the current costume may have another position by then.
    const { currentCostume: currentCostumeIndex } = target;
    const costumes = named(target.getCostumes()).map((entry) => ({
      ...entry,
      isCurrent: entry.index === currentCostumeIndex,
    }));
    return { success: true, targetId: target.id, targetName: _getTargetName(target), currentCostumeIndex, costumes };
  }

  /**
   * Takes the whole order at once: each entry names the old position of the costume that shall
   * stand there. For A, B, C the order 2, 0, 1 gives C, A, B.
   */
  setCostumeOrder(given: Arguments): ToolResult {
    const target = this.findTarget(given);
    if (!target) return noTarget;
    const costumes = target.getCostumes();
    const { orderedCostumeIndices: indices, orderedCostumeNames: names } = given;
    // Positions win if both lists are given. With neither, the order is empty and the check of the
    // length refuses it.
    const order: number[] = Array.isArray(indices)
      ? indices.map((index) => Math.floor(Number(index)))
      : Array.isArray(names)
        ? names.map((name) => this._resolveCostumeIndex(target, undefined, name))
        : [];
    if (order.length !== costumes.length) {
      return failure(`Full costume order is required. Expected ${costumes.length} entries, received ${order.length}.`);
    }
    // With the length already equal, no repeats and an existing costume for each entry mean that
    // none is lost. Unknown names, found as negative positions, and unreadable numbers fail here
    // because no costume stands there.
    if (new Set(order).size !== order.length || !order.every((index) => costumes[index])) {
      return failure("orderedCostumeIndices/orderedCostumeNames must contain every costume exactly once.");
    }
    // The list is replaced directly on the sprite and not through the VM, so the call to changed
    // has to follow for the editor to hear of it.
    target.sprite.costumes = order.map((index) => costumes[index]!);
    this.changed();
    const { currentCostume: currentCostumeIndex } = target;
    const about = { targetId: target.id, targetName: _getTargetName(target), currentCostumeIndex };
    return { success: true, ...about, costumes: this.costumesWithPaths(target) };
  }

  deleteSprite(given: Arguments): ToolResult {
    // Whoever names no sprite has not decided to lose the one that is open.
    if (!given.targetId && !lowered(given.targetName)) return failure("deleteSprite requires targetId or targetName.");
    // The check above must come first, since this lookup can fall back to another sprite when no
    // target is named.
    const target = this.findTarget(given);
    if (!target) return noTarget;
    if (target.isStage) return failure("The stage cannot be deleted.");
    // The deletion is handed to the hooks as a function, and a hook may hold it back, for instance
    // to ask the user.
    assetHooks.deleteSprite.run({ id: target.id }, () => keepDeleted("Sprite", () => this.vm.deleteSprite(target.id)));
    // The target still being in the list is the sign of a refusal, so this has to be looked at
    // after the hooks have run.
    if (this.targets.includes(target)) return failure("The sprite was not deleted: the user was asked and keeps it.");
    return { success: true, targetId: target.id, targetName: _getTargetName(target) };
  }
}
