/*
 * Turns a patch text into changed scripts and costume pictures, and diagnoses the texts as they
 * stand. applyPatch first works on texts alone: it finds the files, refuses whole rewrites that
 * would lose unread work, and gathers one new text per file. writeAll then diagnoses them together
 * before it writes, and takes back what is already written if a later file fails. The inherited
 * memory of what was read has to follow the writes, since the next rewrite is judged by it.
 * Inherited drafts keep costume texts that did not get through.
 */
import type { Costume } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { showCostume, takeAsset } from "#runtime/serialise/index.ts";
import { FreePlaces } from "../edit/free-place.ts";
import { changeScripts, type ScriptChange } from "../edit/script-area.ts";
import { argumentIdsOf, type EditSuccess, placeOf, readScript, stackFrom } from "../edit/scripts.ts";
import { type FileDiagnostics, validateCostumeText, validateTargetText } from "../files/diagnostics.ts";
import { applyPatchHunks, parsePatchText } from "../files/patch.ts";
import { unfoldPhotos } from "../files/photos.ts";
import { isSameScript, type ScriptSection, splitScriptSections } from "../files/sections.ts";
import { _inferSvgRotationCenter, normalizeSvgText, sameSpot } from "../files/svg.ts";
import type { VirtualFile } from "../files/virtual-file.ts";
import { idOfMark } from "../ucf/comments.ts";
import { DataTools } from "./data.ts";
import { _getCostumeSvgContent, scriptText, type ToolResult } from "./project-files.ts";
import { sizeProfileOf } from "./project-size.ts";

/**
 * Holds the final text of one file, after the updates that the patch has for it were applied one
 * upon another.
 */
interface ChangedFile {
  file: VirtualFile;
  after: string;
  /** The text is a new one for the whole file. */
  isRewritten: boolean;
  /** Its scripts as they are. */
  scripts: readonly ScriptSection[];
}

/** What became of one script. */
interface ScriptOperation {
  /**
   * One of delete, replace and insert for scripts, or update-costume-svg for a picture.
   */
  type: string;
  scriptId?: string;
  /** Under which the next patch finds it. */
  marker?: string;
  result?: EditSuccess;
}

/**
 * The answer for one file. Writers add their own details, such as path, targetId or a rotation
 * centre, which is why it is open to other keys.
 */
interface SyncResult extends Record<string, unknown> {
  operationCount: number;
  operations: ScriptOperation[];
}

/** What was written, and how it is taken back. */
interface WrittenFile {
  result: SyncResult;
  /**
   * To be called only while later writes are already undone. Scripts go back at once, a costume
   * has to be shown again first, so callers must await it.
   */
  takeBack(): void | Promise<void>;
}

/** The same in fewer words, for projects whose answers are long already. */
const summarizeSync = ({ operations, ...file }: SyncResult) => ({
  ...file,
  operations: operations.map(({ type, scriptId, marker, result }) => {
    // Ids of single blocks are dropped here. A costume operation has no result, so only its type
    // keeps a value, while its centre stays among the details of the file.
    return { type, scriptId, marker, syncMode: result?.syncMode, blockCount: result?.blockCount };
  }),
});

/**
 * If two sections bear the same id, the later one wins, as Map entries do.
 */
const byId = (sections: readonly ScriptSection[]) => new Map(sections.map((section) => [section.scriptId, section]));

const LARGE_NOTE =
  "Large runtime data detected; applyPatch used compact output and skipped full project snapshot serialization.";
/** So many letters of scripts go into an answer that nobody has asked for. */
const LONGEST_NEWS = 20_000;

/** Changes scripts and drawings through their texts. */
export class PatchTools extends DataTools {
  /** By what the runtime has worked out from the blocks, which it forgets with every change. */
  private readonly scriptSizes = new WeakMap<object, number>();

  /**
   * Takes the letters of the given files together with the targets, so both long texts and the
   * targets themselves can count.
   */
  _getProjectSizeProfile(files: readonly VirtualFile[]) {
    const letters = files.reduce((sum, file) => sum + this.estimateSize(file), 0);
    return sizeProfileOf(this.targets, letters);
  }

  /** Scripts that are the same as at the last question are not written only to be measured. */
  private estimateSize(file: VirtualFile): number {
    if (file.kind !== "target") return file.size;
    // The identity of this cache object is the key, not its content. If the runtime emptied the
    // same object in place, the old size would stay in use after a change.
    const key = file.target!.blocks._cache;
    const size = this.scriptSizes.get(key) ?? file.size;
    this.scriptSizes.set(key, size);
    return size;
  }

  private _validateVirtualFile(file: VirtualFile, text: string): FileDiagnostics {
    if (file.kind === "target") return validateTargetText(file, text, this.knowledge);
    if (file.kind === "costume") return validateCostumeText(file, text);
    return { path: file.path, valid: true, errors: [], warnings: [] };
  }

  /**
   * No path, or an empty one, means the whole project. success follows valid, so a call that ran
   * well over a faulty file still answers false.
   */
  getDiagnostics(path?: unknown): ToolResult {
    const files = this._getVirtualFiles();
    const only = path ? this._findVirtualFileEntry(files, path) : undefined;
    if (path && !only) {
      return { success: false, valid: false, error: `Virtual file not found: ${path}`, diagnostics: [] };
    }
    const diagnostics = (only ? [only] : files).map((file) => this._validateVirtualFile(file, file.content));
    const valid = diagnostics.every((each) => each.valid);
    return { success: valid, valid, diagnostics };
  }

  /**
   * Nothing is written before the last update has been resolved: the early returns leave only
   * local maps behind, so a patch with one wrong path changes no file.
   */
  async applyPatch(patch: unknown): Promise<ToolResult> {
    const updates = parsePatchText(String(patch));
    const files = this._getVirtualFiles();
    // Keyed by the file object, so a second update of a file works on the text that the first one
    // left, even if it names the file by another path. This needs the lookups to use the same list
    // of files.
    const changed = new Map<VirtualFile, string>();
    const rewritten = new Set<VirtualFile>();
    for (const { hunks, path, replacementContent } of updates) {
      const file = this._findVirtualFileEntry(files, path);
      if (!file) {
        const error = `Virtual file not found: ${path}. Call listFiles and use the stable path such as /stage.js, /sprites/<name>.js, or /sprites/<name>/costumes/*.svg.`;
        return { success: false, error };
      }
      if (!file.writable) return { success: false, error: `Virtual file is read-only: ${path}` };
      // Compared with undefined, because an empty text is a rewrite too. The file stays marked
      // even if hunks for it follow in the same patch.
      if (replacementContent !== undefined) rewritten.add(file);
      const refusal = replacementContent === undefined ? null : this.refuseRewriting(file, replacementContent);
      if (refusal) return { success: false, error: refusal, path };
      try {
        // Only hunks can fail for not fitting the text; the error then becomes an answer with the
        // path, and earlier updates are dropped with it.
        const text = replacementContent ?? applyPatchHunks(changed.get(file) ?? file.content, hunks);
        changed.set(file, file.kind === "costume" ? normalizeSvgText(text) : text);
      } catch (error) {
        return { success: false, error: (error as Error).message, path };
      }
    }
    // Files whose text comes out as it was are left out. Map order keeps them in the order in
    // which the patch first named them, and writing follows it.
    const edits = [...changed]
      // A draft is not in the project yet, so that naming it again is a change.
      .filter(([file, after]) => after !== file.content || this.draftContentByPath.has(file.path))
      .map(([file, after]): ChangedFile => {
        // Split from the text before the patch, because writing compares these sections with those
        // of the new text.
        const scripts = file.kind === "target" ? splitScriptSections(file.content) : [];
        return { file, after, isRewritten: rewritten.has(file), scripts };
      });
    return this.writeAll(edits, files);
  }

  /** Why a whole file cannot be written anew: it holds what its writer does not know. */
  private refuseRewriting(file: VirtualFile, text: string): string | null {
    const { costume, path, target } = file;
    // The new text would replace the whole picture, so a change made since the last reading would
    // be lost without notice.
    if (costume && this.seen.hasOtherPicture(costume)) {
      return `Nothing was changed: somebody has drawn on ${path} since you read it. Read it again, and keep what is new.`;
    }
    // Costume files carry a target as well, so without the second test a drawing would be searched
    // for scripts.
    const unseen = target && !costume ? this.seen.unseenIn(file, text) : [];
    if (!unseen.length) return null;
    const lines = file.content.split("\n");
    const shown: string[] = [];
    let length = 0;
    for (const section of unseen) {
      // markerLine counts from 1, the array from 0.
      const marker = lines[section.markerLine - 1]!;
      // The length grows for scripts that are not shown, too, so after the first one over the
      // limit the rest are only named. With 15,000, 6,000 and 100 letters the sums are 15,000,
      // 21,000 and 21,100: the first is shown in full, the other two by marker.
      length += section.code.length;
      if (length > LONGEST_NEWS) shown.push(`${marker}\n(from line ${section.markerLine} on; read it there)`);
      else {
        // The answer carries this code, so it counts as read and the next rewrite may replace it.
        // Scripts that are only named are not noted and still have to be read.
        this.seen.noteScript(target!, section);
        shown.push(`${marker}\n${section.code}`);
      }
    }
    return `Nothing was changed: this text would delete or replace scripts of ${path} that you have not read as they are now. Take them over into it, or change single scripts with "@@" hunks. They are:\n\n${shown.join("\n\n")}`;
  }

  private async writeAll(edits: readonly ChangedFile[], files: readonly VirtualFile[]): Promise<ToolResult> {
    // The new texts of the scripts are joined, so that diagnosing one target can take into account
    // what the same patch writes into another.
    const scripts = edits.filter(({ file }) => file.kind === "target").map(({ after }) => after);
    const diagnostics = edits.map((edit) => this.diagnose(edit, scripts.join("\n")));
    const changedFiles = edits.map(({ file }) => file.path);
    const costumes = edits.filter(({ file }) => file.kind === "costume");
    // Keeps the texts of the patch's costumes, valid or not, so that the next hunks can build on
    // them.
    const keepDrafts = () => {
      for (const { after, file } of costumes) this.keepDraft(file.path, file.costume, after);
    };
    // One invalid file holds back the whole patch, also its valid files.
    if (diagnostics.some(({ valid }) => !valid)) {
      keepDrafts();
      const error = costumes.length
        ? "Patched virtual file has diagnostics errors. No Zorbel changes were applied. Invalid costume drafts were saved in KelvraAgent memory; script changes were discarded."
        : "Patched virtual file has diagnostics errors. No Zorbel blocks were changed.";
      return { success: false, error, draftSaved: costumes.length > 0, changedFiles, diagnostics };
    }
    // Measured before the first write, so mode and profile describe the project as it was when the
    // patch came.
    const sizeProfile = this._getProjectSizeProfile(files);
    const about = { mode: sizeProfile.isSmall ? "full" : "large-project", sizeProfile };
    const written: WrittenFile[] = [];
    try {
      for (const edit of edits) {
        // One after another, not in parallel: written has to list exactly the finished files, in
        // order, for taking them back.
        written.push(edit.file.kind === "costume" ? await this.writeCostume(edit) : this.writeScripts(edit));
      }
    } catch (error) {
      // The last written goes back first, so that each step finds the state that its own write
      // left behind.
      for (const { takeBack } of written.reverse()) {
        try {
          await takeBack();
        } catch (failure) {
          // The others can still be taken back.
          console.error("[AI Assistant VFS] Failed to rollback project snapshot", failure);
        }
      }
      // Has to come after taking back. A draft is stored with the picture its costume has at that
      // moment; with the new picture noted instead, the draft would be dropped at the next look at
      // the restored costume.
      keepDrafts();
      const message = (error as Error).message || "Failed to apply virtual file changes";
      // The sentence is appended after a final full stop is cut off, so "No asset." becomes "No
      // asset. Costume drafts were saved..." without a double stop.
      const drafts = "Costume drafts were saved in KelvraAgent memory.";
      return {
        success: false,
        error: costumes.length ? `${message.replace(/\.$/, "")}. ${drafts}` : message,
        ...about,
        rolledBack: true,
        draftSaved: costumes.length > 0,
        syncResults: [],
      };
    }
    const syncResults = written.map(({ result }) => (sizeProfile.isSmall ? result : summarizeSync(result)));
    const scriptOperationCount = written.reduce((sum, { result }) => sum + result.operationCount, 0);
    // A costume counts as one operation, so a patch that also draws passes here even if its script
    // file had only a new header. With zero operations no block has been touched, and nothing
    // needs taking back.
    if (edits.some(({ file }) => file.kind === "target") && scriptOperationCount === 0) {
      const error =
        "Patch changed virtual file text but did not add, delete, or modify any // @script sections. Header-only changes are ignored.";
      return { success: false, error, ...about, changedFiles, syncResults, diagnostics };
    }
    return {
      success: true,
      ...about,
      changedFiles,
      fileCount: edits.length,
      scriptOperationCount,
      syncResults,
      diagnostics,
      ...(sizeProfile.isSmall ? {} : { note: LARGE_NOTE }),
    };
  }

  /**
   * Adds to the plain validation what only a comparison with the old scripts can show. A rewrite
   * without any script is an error if there were some before; a rewrite that leaves out a few only
   * gets a warning.
   */
  private diagnose({ after, file, isRewritten, scripts }: ChangedFile, written: string): FileDiagnostics {
    if (file.kind !== "target") return this._validateVirtualFile(file, after);
    const old = byId(scripts);
    const result = validateTargetText(file, after, this.knowledge, old, written);
    if (isRewritten && old.size > 0 && result.scriptCount === 0) {
      const message =
        "This text has no // @script section and would delete every script. Delete scripts one by one, with their markers.";
      return { ...result, valid: false, errors: [...result.errors, { line: 1, message }] };
    }
    const next = byId(splitScriptSections(after));
    // With scripts A and B before and only A in the new text, this gives B.
    const gone = scripts.flatMap(({ scriptId }) => (next.has(scriptId) ? [] : [scriptId]));
    // Whoever removes a marker by hunks has named it, so no warning is given there.
    if (!isRewritten || !gone.length) return result;
    const message = `This text leaves out scripts of the file, so they are deleted: ${gone.join(", ")}.`;
    return { ...result, warnings: [...result.warnings, { line: 1, message }] };
  }

  /** Scripts whose text is new replace the old ones; the others are not touched. */
  private writeScripts({ after, file, scripts: old }: ChangedFile): WrittenFile {
    const target = file.target!;
    const next = splitScriptSections(after);
    const [oldById, nextById] = [byId(old), byId(next)];
    // Taken from the target before its blocks change, and shared by the scripts read below.
    const argumentIds = argumentIdsOf(target);
    const changes: (ScriptChange & { marker: string; blockCount: number })[] = [];
    const gone = new Set<string>();
    // Deletions are gathered first, since the places for new scripts depend on what goes.
    for (const { scriptId } of old) {
      if (nextById.has(scriptId)) continue;
      const removed = idOfMark(scriptId);
      gone.add(removed);
      changes.push({ marker: scriptId, removed, blockCount: stackFrom(target, removed).length });
    }
    // Top blocks of deleted scripts no longer hold their place. Scripts to be replaced are still
    // in here, because their successors begin where they were.
    const staying = Object.values(target.blocks._blocks).filter(({ id }) => !gone.has(id));
    const places = new FreePlaces(staying, target.comments);
    for (const section of next) {
      const { code, scriptId } = section;
      const former = oldById.get(scriptId);
      // Without this, an untouched script would be removed and built again from its text.
      if (isSameScript(former, section)) continue;
      const place = former ? placeOf(target, idOfMark(scriptId)) : places.next;
      const added = readScript(code, { target, argumentIds, place });
      // The place must be taken before the next new script asks for one, or both would get the
      // same.
      if (!former) places.take(added);
      // The two fields tell the kinds apart: only removed is a deletion, only added an insertion,
      // and both together a replacement.
      changes.push({ marker: scriptId, added, removed: former && idOfMark(scriptId), blockCount: added.length });
    }
    const head = { path: file.path, targetId: target.id, operationCount: changes.length };
    if (changes.length === 0) return { result: { ...head, operations: [] }, takeBack() {} };
    // The whole list goes over in one call, which gives one way back for the file.
    const { syncMode, takeBack } = changeScripts(this.vm, target, changes);
    const operations = changes.map(({ added, blockCount, marker: scriptId, removed }): ScriptOperation => {
      const about = { success: true, targetId: target.id, blockCount, syncMode } as const;
      // A deletion has no added blocks. A change that brings no top block is reported as a
      // deletion as well.
      const insertedTopBlockId = added?.find(({ topLevel }) => topLevel)?.id;
      if (!insertedTopBlockId) return { type: "delete", scriptId, result: { ...about, deletedScriptId: removed } };
      const result = { ...about, insertedTopBlockId };
      // Written anew from the blocks now in the target, as the new top block may have another id
      // than the marker in the patch. That text is noted as read, so the agent's own change does
      // not block its next rewrite.
      const script = scriptText(target, insertedTopBlockId);
      this.seen.noteScript(target, script);
      return { type: removed ? "replace" : "insert", scriptId, marker: script.marker, result };
    });
    return { result: { ...head, operations }, takeBack };
  }

  private async writeCostume({ after, file }: ChangedFile): Promise<WrittenFile> {
    const { costume, target } = file;
    // Looked up at the time of writing, because earlier costumes of the patch were awaited and the
    // list may have changed. A missing costume throws, and writeAll takes the others back.
    const index = costume && target ? target.getCostumes().indexOf(costume) : -1;
    if (!costume || !target || index < 0) throw new Error(`Costume target not found for ${file.path}`);
    // Its text shows a photo in units of the stage, as a drawing counts.
    const resolution = costume.bitmapResolution || 1;
    // With a resolution of 2, a centre at 100, 60 in pixels becomes 50, 30.
    const centre: [number, number] = [costume.rotationCenterX / resolution, costume.rotationCenterY / resolution];
    // The first drawing on an empty costume has nothing to stay in line with.
    const isBlank = !costume.size?.every((side) => side > 0);
    // The stage and blank costumes get a centre worked out from the new drawing; a costume without
    // a size counts as blank. Others keep their spot relative to the old drawing, so the sprite
    // does not jump.
    const [x, y] =
      target.isStage || isBlank
        ? _inferSvgRotationCenter(target, after, centre)
        : sameSpot(centre, costume.asset?.dataFormat === "svg" ? costume.asset.decodeText() : "", after);
    // The agent has read photos by name only, so their bytes are put back here. They come from the
    // costume itself, hence before its picture is replaced.
    const svg = unfoldPhotos(after, () => _getCostumeSvgContent(costume));
    // A copy is needed, since replacePicture overwrites the fields of the costume object itself.
    const former = { ...costume };
    // Drawing is finished before the costume is touched, so a drawing that fails leaves the old
    // picture.
    this.replacePicture(target, costume, await this.drawCostume(costume.name, svg, [x, y]));
    this.draftContentByPath.delete(file.path);
    // After the replacement, so that the new picture is the known one and not taken for somebody
    // else's.
    this.seen.notePicture(costume);
    const place = { costumeIndex: index, costumeName: costume.name };
    const details = { ...place, rotationCenterX: x, rotationCenterY: y };
    return {
      result: {
        path: file.path,
        targetId: target.id,
        ...details,
        operationCount: 1,
        operations: [{ type: "update-costume-svg", ...details }],
      },
      takeBack: async () => this.replacePicture(target, costume, await showCostume(former, this.vm.runtime)),
    };
  }

  /** A new costume with a picture of its own, ready for the stage. */
  protected drawCostume(name: string, svg: string, centre: readonly [x: number, y: number]): Promise<Costume> {
    const { storage } = this.vm.runtime;
    // Thrown rather than answered; within a patch, writeAll turns it into its answer.
    if (!storage) throw new Error("Zorbel VM costume API is not available.");
    const [rotationCenterX, rotationCenterY] = centre;
    const costume = { name, bitmapResolution: 1, rotationCenterX, rotationCenterY } as Costume;
    takeAsset(costume, storage.createAsset(storage.AssetType.ImageVector, "svg", svg, null, true));
    return showCostume(costume, this.vm.runtime);
  }

  /** Gives a costume the picture of another one. By its new skin, the paint editor sees that it has to open it anew. */
  private replacePicture(target: Target, costume: Costume, picture: Costume): void {
    // Read before the next line overwrites it, or the old skin could not be removed any more.
    const { skinId } = costume;
    // The object stays the same, so its place in the costume list and the virtual id kept for it
    // remain valid.
    Object.assign(costume, picture);
    for (const clone of target.sprite.clones) clone.updateAllDrawableProperties();
    // Only after the clones have been updated, as until then they may still show this skin.
    if (typeof skinId === "number") this.vm.runtime.renderer?.removeSkin(skinId);
    this.vm.emitTargetsUpdate();
  }
}
