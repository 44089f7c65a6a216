/*
 * Shows the targets, their costumes and two guides as text files with paths, and answers questions
 * about them. The list is built anew by _getVirtualFiles for each tool call, after pending edits
 * are flushed, and paths are then looked up in that list. Three things outlive a call: drafts of
 * refused drawings, the memory of what the agent has read, and the virtual ids of costumes.
 * Reading fills that memory, and subclasses use it to judge whether a file may be written anew.
 */
import type { Costume } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { listItems } from "#runtime/model/variable.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { BlockSearchAliases } from "../blocks/labels.ts";
import { BlockKnowledge } from "../blocks/metadata.ts";
import { commentsOf, scriptBlocks } from "../edit/scripts.ts";
import {
  _getTargetName,
  _getVirtualPathAliasesForTarget,
  _getVirtualPathMapForTargets,
  type CostumePlace,
  costumeAliases,
  costumePath,
  normalizeVirtualPath,
  safePathSegment,
} from "../files/paths.ts";
import { foldPhotos, photoName } from "../files/photos.ts";
import { SeenFiles } from "../files/seen-files.ts";
import { type VirtualFile, virtualFile } from "../files/virtual-file.ts";
import { agentGuide } from "../guide/document.ts";
import { setUcfBlockInfoProvider, setUcfRuntime } from "../ucf/codec.ts";
import { idMark } from "../ucf/comments.ts";
import { blocksToUcf } from "../ucf/write.ts";

/** What tools answer. They report their own failures instead of throwing them. */
export type ToolResult = Record<string, unknown> | unknown[];

/**
 * Further fields are spread last, so one called error or success would win over the first two.
 */
export const failure = (error: string, more: Record<string, unknown> = {}): ToolResult => ({
  success: false,
  error,
  ...more,
});

/**
 * Both come from a model and may hold anything; findTarget decides what counts.
 */
export interface TargetArguments {
  targetId?: unknown;
  targetName?: unknown;
}

/**
 * Makes names comparable: " Cat 1 " becomes "cat 1", and a missing value becomes an empty text,
 * which callers treat as not given.
 */
export const lowered = (value: unknown): string =>
  String(value ?? "")
    .trim()
    .toLowerCase();

/** A number from a model: missing, none and 0 mean the usual value. */
export const wholeNumber = (value: unknown, usual: number, least: number, most = Number.POSITIVE_INFINITY): number =>
  Math.min(most, Math.max(least, Math.floor(Number(value) || usual)));

const fileHeader = (path: string, target: Target): string =>
  [
    "/* @zorbel-target",
    `path: ${path}`,
    `targetId: ${target.id}`,
    `targetName: ${_getTargetName(target).replace(/\s+/g, " ").replaceAll("*/", "* /")}`,
    `targetType: ${target.isStage ? "stage" : "sprite"}`,
    "This is a virtual Zorbel file. Edit with applyPatch and keep // @script markers.",
    "*/",
    "",
  ].join("\n");

/** Tops of scripts from above to below, as people read them. */
function _getTargetTopBlocks({ blocks }: Target) {
  // Ids without a block are skipped.
  const tops = blocks.getScripts().flatMap((id) => blocks.getBlock(id) ?? []);
  // Missing positions count as 0, and the id settles ties. The order must not vary between calls,
  // since line numbers from one answer are used in the next.
  return tops.sort((a, b) => (a.y ?? 0) - (b.y ?? 0) || (a.x ?? 0) - (b.x ?? 0) || a.id.localeCompare(b.id));
}

/** The script that begins with a block. */
export function scriptText(target: Target, id: string, commentsByBlockId = commentsOf(target)) {
  // The opcode is there for readers; the mark is what leads back to the block.
  const marker = `// @script ${idMark(id)} ${target.blocks.getBlock(id)?.opcode}`;
  // Ids and positions are written along, so that a script read back from its text can be matched
  // with its blocks and its place.
  const options = { commentsByBlockId, includeBlockIds: true, includePosition: true };
  return { marker, scriptId: idMark(id), code: blocksToUcf(scriptBlocks(target, id), options) };
}

/** All scripts of a target, each under its marker. */
export function scriptsText(target: Target): string {
  // Gathered once for the target; the default in scriptText would do it again for each script.
  const comments = commentsOf(target);
  const sections = _getTargetTopBlocks(target).map(({ id }) => scriptText(target, id, comments));
  // A target without scripts gives an empty text, so its file is the header alone.
  return sections.map(({ code, marker }) => `${marker}\n${code}`).join("\n\n");
}

const _buildTargetVirtualFile = (target: Target, path: string): string =>
  fileHeader(path, target) + scriptsText(target);

/**
 * The costume's own format goes before that of its asset, and no format at all gives an empty
 * text.
 */
const formatOf = ({ asset, dataFormat }: Costume): string => (dataFormat || asset?.dataFormat || "").toLowerCase();
/**
 * Doubles as the test for photos: a format without an entry is not shown as an image.
 */
const photos: Readonly<Record<string, string>> = { png: "image/png", jpg: "image/jpeg", jpeg: "image/jpeg" };

/** A drawing as it is; a photo inside a drawing, so that it can be edited like one. With all bytes of photos. */
export function _getCostumeSvgContent(costume: Costume): string {
  const { asset } = costume;
  const type = photos[formatOf(costume)];
  if (!asset) return "";
  // A drawing is handed out unchanged. Formats that are neither svg nor a listed photo end as an
  // empty text below.
  if (formatOf(costume) === "svg") return asset.decodeText();
  return type ? drawingOfPhoto(costume, asset.encodeDataURI(type)) : "";
}

/** The same to be read: photos stand in it by their names. */
function costumeText(costume: Costume): string {
  const { data } = costume.asset ?? {};
  const type = photos[formatOf(costume)];
  // The name is made from type and byte count, so the photo need not be encoded just to be read.
  if (type && data) return drawingOfPhoto(costume, photoName(1, type, data.length));
  return foldPhotos(_getCostumeSvgContent(costume));
}

function drawingOfPhoto(costume: Costume, address: string): string {
  // A photo of 960 by 720 pixels with resolution 2 gets 480 by 360. Without a size, twice the
  // rotation centre stands in, as if the centre were the middle, and if that is 0 as well, 480 by
  // 360 is used. A side never falls below 1: one pixel at resolution 2 would give 0.5 and becomes
  // 1.
  const { bitmapResolution, rotationCenterX, rotationCenterY, size } = costume;
  // In units of the stage, so that an edited photo keeps its size there.
  const side = (pixels: number | undefined, usual: number) =>
    Math.max(1, pixels ? pixels / (bitmapResolution || 1) : usual);
  const width = side(size?.[0] || rotationCenterX * 2, 480);
  const height = side(size?.[1] || rotationCenterY * 2, 360);
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    `  <image href="${address}" x="0" y="0" width="${width}" height="${height}" />`,
    "</svg>",
  ].join("\n");
}

/** The project as a folder of texts, made anew at each question. */
export class ProjectFiles {
  /** Drawings that a refused patch has left behind, for the next try. */
  readonly draftContentByPath = new Map<string, string>();
  /** The pictures that costumes had when their drafts were made. */
  private readonly draftedAssets = new Map<string, string>();
  /**
   * Not readonly, because forgetReading puts an empty one in its place.
   */
  protected seen = new SeenFiles();
  /**
   * Bound to the costume object, so the id survives renaming and reordering, and the entry does
   * not keep a deleted costume alive.
   */
  private readonly costumeVirtualIdByObject = new WeakMap<Costume, string>();
  /**
   * Only ever counts up, so an id is not given to a second costume during the life of this object.
   */
  private nextCostumeVirtualId = 1;
  readonly knowledge: BlockKnowledge;

  constructor(readonly vm: VirtualMachine) {
    // The codec gets runtime and block descriptions here, because scriptText passes neither when
    // it writes blocks as text.
    this.knowledge = new BlockKnowledge(vm.runtime);
    setUcfRuntime(vm.runtime);
    setUcfBlockInfoProvider((opcode: string, target?: Target) => this.knowledge.describe(opcode, target));
  }

  /** Clones come and go while the project runs; what they share is edited in their original. */
  get targets(): Target[] {
    return this.vm.runtime.targets.filter(({ isOriginal }) => isOriginal);
  }

  /** A target by id, else by name, else the edited one when neither is given. */
  protected findTarget({ targetId, targetName }: TargetArguments): Target | undefined {
    // An id that fits wins over the name. One that fits nothing still lets the name decide, but
    // without a name it gives undefined, so that a change meant for a lost target does not hit the
    // edited one.
    const byId = targetId ? this.targets.find(({ id }) => id === targetId) : undefined;
    if (byId) return byId;
    const name = lowered(targetName);
    if (name) return this.targets.find((target) => lowered(_getTargetName(target)) === name);
    return targetId ? undefined : (this.vm.editingTarget ?? undefined);
  }

  /** For looking, which does no harm: a name that nobody has means the edited one, as the answer tells. */
  protected findTargetToRead(given: TargetArguments): Target | undefined {
    // Even here an id that nobody has does not lead to the edited target, unless the name given
    // with it is found.
    return this.findTarget(given) ?? (given.targetId ? undefined : (this.vm.editingTarget ?? undefined));
  }

  protected _resolveCostumeIndex(target: Target, index: unknown, name: unknown): number {
    const costumes = target.getCostumes();
    // Counts from 0. Only real numbers pass, so the text "2" is not taken as an index; 1.9 means
    // 1. An index outside the list falls through to the name.
    if (Number.isFinite(index) && costumes[Math.floor(index as number)]) return Math.floor(index as number);
    // Without a name the answer is -1, the same as for a name not found, so callers have one case
    // to check.
    return lowered(name) ? costumes.findIndex((costume) => lowered(costume.name) === lowered(name)) : -1;
  }

  _getCostumeVirtualId(costume: Costume): string {
    // The counter moves on only when the costume has no id yet.
    const id = this.costumeVirtualIdByObject.get(costume) ?? `costume-${this.nextCostumeVirtualId++}`;
    this.costumeVirtualIdByObject.set(costume, id);
    return id;
  }

  protected costumePlace(target: Target, costume: Costume, owner: string): CostumePlace {
    return {
      target,
      owner,
      name: costume.name,
      index: target.getCostumes().indexOf(costume),
      virtualId: this._getCostumeVirtualId(costume),
    };
  }

  /**
   * The one source of files for the tools here. Its objects belong to a single call: a patch
   * compares files by identity, so lists from two calls must not be mixed.
   */
  _getVirtualFiles(): VirtualFile[] {
    // What the user has just typed or drawn is part of the project.
    this.vm.runtime.flushWorkspace();
    // Runs before the files are made, and its report is not used here.
    this.repairListValues();
    // Read once, since the getter filters the targets anew at each access.
    const { targets } = this;
    const paths = _getVirtualPathMapForTargets(targets);
    return [
      ...targets.map((target) => this.targetFile(target, paths.get(target.id)!)),
      ...targets.flatMap((target) =>
        target.getCostumes().map((costume) => this.costumeFile(target, costume, paths.get(target.id)!)),
      ),
      this.document(
        "/docs/zorbel-agent.md",
        "Codex-style Zorbel JS DSL and virtual file editing guide.",
        () => agentGuide,
      ),
      this.document("/docs/block-catalog.md", "Searchable native and loaded extension block opcode catalog.", () =>
        this.blockCatalog(),
      ),
    ];
  }

  /**
   * The text is handed over as a function, which keeps writing the scripts apart from describing
   * the file.
   */
  private targetFile(target: Target, path: string): VirtualFile {
    const targetName = _getTargetName(target);
    return virtualFile(
      {
        path,
        aliases: _getVirtualPathAliasesForTarget(target, path),
        kind: "target",
        writable: true,
        targetId: target.id,
        targetName,
        isStage: target.isStage,
        description: `${target.isStage ? "Stage" : "Sprite"} scripts for ${targetName}`,
        target,
      },
      () => _buildTargetVirtualFile(target, path),
    );
  }

  private costumeFile(target: Target, costume: Costume, owner: string): VirtualFile {
    const place = this.costumePlace(target, costume, owner);
    const path = costumePath(place);
    // An unnamed costume is shown by its number counted from 1, so index 0 appears as 1.
    const shown = costume.name || String(place.index + 1);
    return virtualFile(
      {
        path,
        aliases: costumeAliases(place),
        kind: "costume",
        writable: true,
        targetId: target.id,
        targetName: _getTargetName(target),
        isStage: target.isStage,
        description: `${target.isStage ? "Stage backdrop" : "Sprite costume"} ${shown} as editable SVG`,
        target,
        costume,
        costumeIndex: place.index,
        costumeName: costume.name || `costume-${place.index + 1}`,
        dataFormat: costume.dataFormat || costume.asset?.dataFormat,
      },
      () => this.draftOf(path, costume) || costumeText(costume),
    );
  }

  /**
   * Remembers the costume's present asset with the text. Call it while the costume shows the
   * picture that the draft should replace.
   */
  protected keepDraft(path: string, costume: Costume | undefined, text: string): void {
    this.draftContentByPath.set(path, text);
    this.draftedAssets.set(path, costume?.assetId ?? "");
  }

  /** What the user has drawn since then counts more than a draft. */
  private draftOf(path: string, { assetId }: Costume): string | undefined {
    // Another asset means another picture, so the draft is dropped for good, not only hidden for
    // this call.
    if (this.draftedAssets.get(path) !== assetId) this.draftContentByPath.delete(path);
    return this.draftContentByPath.get(path);
  }

  /**
   * Not writable, so applyPatch refuses these paths.
   */
  private document(path: string, description: string, write: () => string): VirtualFile {
    return virtualFile({ path, kind: "doc", writable: false, description }, write);
  }

  private blockCatalog(): string {
    // Spread into a new array, because sort works in place.
    const rows = [...this.knowledge._getAllBlockIds()].sort(([a], [b]) => a.localeCompare(b));
    const lines = rows.map(([opcode, label]) => {
      // Most of the line is opcode and label; search words are added only where the table has some
      // for the opcode.
      const words = BlockSearchAliases[opcode];
      return `- ${opcode}: ${label}${words ? `；用法/别名：${words.join("；")}` : ""}`;
    });
    return ["# Zorbel Block Catalog", "", ...lines].join("\n");
  }

  /** A file by its path, one of its other paths, or the name of a sprite that only one has. */
  _findVirtualFileEntry(files: readonly VirtualFile[], path: unknown): VirtualFile | undefined {
    // Goes from exact to loose: the path or an alias, then the same with the raw id made fit for a
    // path, and last the bare name of a sprite.
    const wanted = normalizeVirtualPath(path);
    // Models know ids as they are, and most hold signs that paths are without.
    const withIdAsSegment = (id = "") => wanted.replace(id, () => safePathSegment(id, ""));
    // In the second search the id is swapped in by a function, because a "$" in a replacement
    // string would be read as a pattern.
    const found =
      files.find((file) => file.path === wanted || file.aliases?.includes(wanted)) ??
      files.find((file) => file.aliases?.includes(withIdAsSegment(file.targetId)));
    const stem = /^\/sprites\/(.+)\.js$/.exec(wanted)?.[1];
    if (found || !stem) return found;
    // Cuts what follows the last dot, so "Cat.x1" is looked up as "Cat". A dot at the very start
    // does not count, as nothing would be left.
    const name = stem.lastIndexOf(".") > 0 ? stem.slice(0, stem.lastIndexOf(".")) : stem;
    const sprites = files.filter(
      (file) => file.kind === "target" && !file.isStage && safePathSegment(file.targetName, "sprite") === name,
    );
    // Two sprites with the same name give nothing instead of the first one, since a patch could
    // otherwise land in the wrong sprite.
    return sprites.length === 1 ? sprites[0] : undefined;
  }

  /** Another conversation begins, whose model has read nothing yet. */
  forgetReading(): void {
    // From here on, rewriting a file is judged as if none of its scripts had been read.
    this.seen = new SeenFiles();
  }

  // ---- tools ----

  listFiles(): ToolResult {
    // Picks the plain fields; the content and the live target and costume objects stay out of the
    // answer.
    return this._getVirtualFiles().map((file) => {
      const { path, aliases, kind, writable, targetId, targetName, isStage, description, lineCount, size } = file;
      return {
        path,
        aliases,
        kind,
        writable,
        targetId,
        targetName,
        isStage,
        description,
        lineCount,
        size,
      };
    });
  }

  readFile(path: unknown, startLine?: unknown, endLine?: unknown): ToolResult {
    const file = this._findVirtualFileEntry(this._getVirtualFiles(), path);
    if (!file) return { success: false, error: `Virtual file not found: ${path}` };
    const lines = file.content.split("\n");
    const totalLines = lines.length;
    // One of the two limits is enough. In a file of 500 lines, no limits show 1 to 240, while a
    // start of 300 alone shows 300 to 500.
    const isRange = startLine !== undefined || endLine !== undefined;
    // Not capped at the end of the file: a start beyond it gives an empty content, not an error.
    const start = wholeNumber(startLine, 1, 1);
    // An end of 900 in a file of 500 lines becomes 500, and 0 counts as not given. A negative end
    // is let through and shows nothing, because the slice below raises it to 0; otherwise it would
    // count from the end.
    const end = wholeNumber(endLine, isRange ? totalLines : 240, Number.NEGATIVE_INFINITY, totalLines);
    const truncated = !isRange && end < totalLines;
    // Only the lines in the answer are noted, so scripts further down still count as unread when
    // the file is rewritten.
    this.seen.noteLines(file, start, end);
    const note = `File has ${totalLines} total lines. Showing lines ${start}-${end} by default to keep tool output manageable. To read more, call readFile again with startLine and endLine.`;
    return {
      success: true,
      path: file.path,
      writable: file.writable,
      startLine: start,
      endLine: end,
      totalLines,
      truncated,
      ...(truncated ? { note } : {}),
      content: lines.slice(start - 1, Math.max(0, end)).join("\n"),
    };
  }

  searchFiles({ query, path, maxResults }: { query?: unknown; path?: unknown; maxResults?: unknown }): ToolResult {
    // The query is looked for as one piece, spaces included, and not word by word.
    const words = lowered(query);
    if (!words) return { success: false, error: "searchFiles requires a non-empty query." };
    // At most 200 lines are returned, whatever was asked for.
    const limit = wholeNumber(maxResults, 50, 1, 200);
    const files = this._getVirtualFiles();
    const only = path ? this._findVirtualFileEntry(files, path) : undefined;
    if (path && !only) return { success: false, error: `Virtual file not found: ${path}` };
    const matches: { path: string; lineNumber: number; line: string }[] = [];
    // Matches are not noted as read: a single line does not show the script around it.
    for (const file of only ? [only] : files) {
      for (const [i, line] of file.content.split("\n").entries()) {
        if (!line.toLowerCase().includes(words)) continue;
        matches.push({ path: file.path, lineNumber: i + 1, line });
        // Stops at the limit, so matchCount is the number of lines returned, and there may be
        // more.
        if (matches.length >= limit) return { success: true, query, matchCount: matches.length, matches };
      }
    }
    return { success: true, query, matchCount: matches.length, matches };
  }

  /** Lists whose value is none, as broken files have them, become lists. */
  protected repairListValues(): Record<string, unknown>[] {
    return this.targets.flatMap((target) =>
      Object.values(target.variables).flatMap((variable) => {
        // Variables of other types and lists that are in order are passed over and not reported.
        if (variable.type !== "list" || Array.isArray(variable.value)) return [];
        // Kept before listItems is called, as the report needs the value from before the repair.
        const previousValue = variable.value;
        const repairedValue = listItems(variable);
        return [{ targetId: target.id, variableId: variable.id, name: variable.name, previousValue, repairedValue }];
      }),
    );
  }
}
