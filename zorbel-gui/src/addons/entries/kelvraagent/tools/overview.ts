/*
 * Builds the one large answer that shows a model the project: settings, scripts, targets,
 * costumes, data and health. List values are repaired first, because later steps treat them as
 * arrays. The virtual files are then collected once and feed the script descriptions, the costume
 * descriptions, the target paths and the size profile. That profile decides whether values may be
 * given whole or only as short previews with a pointer to the tools that read slices.
 */
import type { Target } from "#runtime/model/target.ts";
import { _getTargetName, costumePath } from "../files/paths.ts";
import { splitScriptSections } from "../files/sections.ts";
import type { VirtualFile } from "../files/virtual-file.ts";
import { isList, truncateForResult } from "./data.ts";
import { PatchTools } from "./patching.ts";
import type { ToolResult } from "./project-files.ts";

const notes = [
  "targets are Zorbel actors/containers: the stage or sprites. They own scripts, variables, lists, sounds, and ordered costumes/backdrops.",
  "costumeAssets are visual assets inside a target. Editing a costume/backdrop changes appearance only; use updateSpriteProperties to change a sprite target's x/y/size/direction/visibility/current costume.",
  "stage targets use backdrops and cannot move. Sprite targets use costumes and can move, rotate, resize, show/hide, clone, and change current costume.",
];

/**
 * Offered for sprites only; the stage lists nothing but its current backdrop as editable.
 */
const spriteProperties = ["x", "y", "size", "direction", "rotationStyle", "visible", "currentCostumeIndex"];

/** One long text must not take the room of everything else. Extensions may leave any value. */
const isWhole = (value: unknown): boolean =>
  typeof value === "string" ? value.length <= 10_000 : typeof value !== "object" || value === null;

function describeScripts(file: VirtualFile) {
  // The preview of each script is its first line with code, trimmed. Lines that are blank or start
  // with // are passed over, so a script of comments alone has no preview.
  const sections = splitScriptSections(file.content);
  return {
    path: file.path,
    targetId: file.targetId,
    targetName: file.targetName,
    isStage: file.isStage,
    lineCount: file.lineCount,
    scriptCount: sections.length,
    scripts: sections.map(({ code, markerLine, scriptId }) => ({
      scriptId,
      line: markerLine,
      preview: code
        .split("\n")
        .map((line) => line.trim())
        .find((line) => line && !line.startsWith("//")),
    })),
  };
}

function describeCostume(file: VirtualFile, ownerTargetPath?: string) {
  // ownerTargetPath is the path of the target's script file, not of the drawing. It is undefined
  // when the target has no such file.
  const { costumeIndex, costumeName, dataFormat, isStage, lineCount, path, targetId, targetName, writable } = file;
  return {
    kind: isStage ? "stage-backdrop-asset" : "sprite-costume-asset",
    path,
    targetId,
    targetName,
    ownerTargetPath,
    ownerTargetKind: isStage ? "stage-target" : "sprite-target",
    assetRole: isStage ? "backdrop" : "costume",
    costumeIndex,
    costumeName,
    originalDataFormat: dataFormat,
    writable,
    lineCount,
  };
}

/** The picture of a project that a model looks at first. */
export class OverviewTools extends PatchTools {
  protected describeCostumes(target: Target, owner: string) {
    // An unnamed costume is called by its place counted from one, so index 0 becomes "costume-1";
    // costumeNames in the overview uses the same rule. The format falls back to that of the asset,
    // then to an empty text.
    return target.getCostumes().map((costume, index) => ({
      index,
      name: costume.name || `costume-${index + 1}`,
      dataFormat: costume.dataFormat || costume.asset?.dataFormat || "",
      size: costume.size ?? null,
      rotationCenterX: costume.rotationCenterX,
      rotationCenterY: costume.rotationCenterY,
      isCurrent: index === target.currentCostume,
      path: costumePath(this.costumePlace(target, costume, owner)),
    }));
  }

  getAllExtensions() {
    return this.vm.runtime._blockInfo.map(({ id, name }) => ({ id, name }));
  }

  getProjectOverview(): ToolResult {
    // Has to run before anything reads the lists: below, value is cast to an array without a
    // check, and slicing a list whose value is a number would throw. What was repaired is reported
    // under health.
    const repairs = this.repairListValues();
    const { targets } = this;
    const { runtime } = this.vm;
    const files = this._getVirtualFiles();
    const scriptFiles = files.filter(({ kind }) => kind === "target");
    const costumeFiles = files.filter(({ kind }) => kind === "costume");
    // Built from script files only. Costume files carry a targetId too, so with them in the map a
    // later one would replace the path of its target.
    const pathOf = new Map(scriptFiles.map(({ path, targetId }) => [targetId, path]));
    const sizeProfile = this._getProjectSizeProfile(files);
    const { isSmall } = sizeProfile;
    // The cast allows options to be read that the declared type may lack; one that is missing
    // stays undefined.
    const { fencing, maxClones, miscLimits, offscreenDrawableCulling } = runtime.runtimeOptions as unknown as Record<
      string,
      unknown
    >;
    const costumeAssets = costumeFiles.map((file) => describeCostume(file, pathOf.get(file.targetId)));
    return {
      success: true,
      mode: isSmall ? "full" : "indexed",
      sizeProfile,
      ...(isSmall
        ? {}
        : {
            reason:
              "Project has large runtime data; full variable/list values are omitted. Use readVariable, readListSlice, searchList, or getDataSummary for specific data slices.",
          }),
      project: {
        stageWidth: runtime.stageWidth,
        stageHeight: runtime.stageHeight,
        turboMode: runtime.turboMode,
        framerate: runtime.frameLoop.framerate || undefined,
        runtimeOptions: { maxClones, fencing, miscLimits, offscreenDrawableCulling },
        loadedExtensions: this.getAllExtensions(),
      },
      files: scriptFiles.map(describeScripts),
      overviewNotes: notes,
      targets: targets.map((target) => {
        // Position and the like are left out for the stage here, while the data part below gives
        // them for each target.
        const { currentCostume, direction, id, isStage, rotationStyle, size, visible, x, y } = target;
        const costumes = target.getCostumes();
        return {
          kind: isStage ? "stage-target" : "sprite-target",
          path: pathOf.get(id),
          targetId: id,
          targetName: _getTargetName(target),
          isStage,
          editableProperties: isStage ? ["currentCostumeIndex/currentBackdropIndex"] : spriteProperties,
          ...(isStage ? {} : { x, y, size, direction, rotationStyle, visible }),
          currentCostumeIndex: currentCostume,
          costumeCount: costumes.length,
          costumeNames: costumes.map(({ name }, i) => name || `costume-${i + 1}`),
        };
      }),
      // Once: a conversation carries this answer to its end.
      costumeAssets,
      data: targets.map((target) => {
        // A value is given whole only if the project is small and isWhole agrees. A text of 12,000
        // characters therefore shows its first 240 even in a small project, marked omitted, with
        // its length beside it.
        const data = Object.values(target.variables);
        const { currentCostume, direction, id, isStage, rotationStyle, size, visible, x, y } = target;
        // Relies on a script file for each target; describeCostumes builds its paths from this
        // one.
        const path = pathOf.get(id)!;
        return {
          path,
          targetId: id,
          targetName: _getTargetName(target),
          isStage,
          x,
          y,
          size,
          direction,
          rotationStyle,
          visible,
          currentCostumeIndex: currentCostume,
          costumes: this.describeCostumes(target, path),
          variables: data
            .filter((variable) => !isList(variable))
            .map(({ id, isCloud, name, value }) => ({
              id,
              name,
              ...(isSmall && isWhole(value) ? { value } : { preview: truncateForResult(value), omitted: true }),
              valueType: typeof value,
              length: typeof value === "string" ? value.length : undefined,
              isCloud,
            })),
          lists: data.filter(isList).map(({ id, name, value }) => {
            // A list of 250 items shows 100 in a small project and 10 in a large one, and
            // truncated is true in both. Long items are shortened one by one as well.
            const shown = (value as unknown[]).slice(0, isSmall ? 100 : 10);
            return {
              id,
              name,
              length: value.length,
              preview: shown.map(truncateForResult),
              truncated: shown.length < value.length,
              ...(isSmall ? {} : { omitted: true }),
            };
          }),
        };
      }),
      health: this._getDataHealth(targets, repairs),
      availableDataTools: ["readVariable", "readListSlice", "searchList", "getDataSummary"],
      nextSteps: [
        "Use getZorbelGuide for concise DSL patterns.",
        "Use searchBlocks for candidate opcodes.",
        "Use getBlockHelp before writing unfamiliar blocks.",
        isSmall
          ? "Small project mode: overview includes fuller data previews."
          : "Indexed mode: use readVariable/readListSlice/searchList/getDataSummary for specific variable or list slices before editing data-dependent scripts.",
        'For rendering, algorithms, or reusable parameterized logic, use getZorbelGuide({ topic: "procedures" }) and prefer warp custom blocks over broadcast-only flows.',
      ],
    };
  }
}
