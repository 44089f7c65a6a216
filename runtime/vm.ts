import { compileProject } from "./compiler/compiled-project.ts";
import { reviewCode } from "./compiler/custom-code.ts";
import type { CompiledProjectData } from "./engine/compiled-data.ts";
import { MachineScripts } from "./machine/scripts.ts";
import type { AssetLike } from "./model/records.ts";
import {
  installProject,
  joinPieces,
  openFile,
  type PackedFiles,
  packProject,
  placeFiles,
  projectFiles,
  readProject,
  type StoredProject,
  writeProject,
  writeTarget,
} from "./serialise/index.ts";

interface WriteOptions {
  allowOptimization?: boolean;
}
interface SaveOptions extends WriteOptions {
  /** Whoever compares archives needs the files as they are; "assets" leaves `project.json` as it is. */
  isPacking?: boolean | "assets";
}

/** The virtual machine as the editor, packaged pages and other programs use it. `runtime` is its engine. */
export class VirtualMachine extends MachineScripts {
  private lastLoad: Promise<void> = Promise.resolve();

  /**
   * Archive bytes, JSON as text or bytes, or the parsed object. Loads run one after another; one that fails leaves
   * the open project as it was.
   */
  loadProject(data: unknown): Promise<void> {
    const load = this.lastLoad.then(async () => {
      this.runtime.emit("PROJECT_LOADING", data);
      try {
        await this.replaceProject(data);
      } finally {
        // The next loading screen must not begin with these counts, also where none was there to put them back.
        this.runtime.resetProgress();
        this.runtime.emit("PROJECT_LOAD_ENDED");
      }
    });
    this.lastLoad = load.catch(() => {});
    return load;
  }

  private async replaceProject(data: unknown): Promise<void> {
    const { runtime } = this;
    const project = await readProject(data, runtime);
    if (project.damage.length > 0) runtime.emit("FILE_DAMAGED", project.damage, true);
    // After `quit`, a new project runs again; before the first `start` it does not.
    const startsAgain = this.ranBeforeQuit && runtime._steppingInterval === null;
    await this.installTargets(project.targets, project.extensions, true);
    installProject(project, runtime);
    runtime.applyStoredOptions();
    if (runtime.hasCloudData()) runtime.emit("HAS_CLOUD_DATA_UPDATE", true);
    this.emitTargetsUpdate();
    this.refreshWorkspace();
    runtime.emit("PROJECT_LOADED", project.stored);
    reviewCode(runtime);
    if (startsAgain) this.start();
  }

  private ranBeforeQuit = false;

  override start(): void {
    this.ranBeforeQuit = false;
    super.start();
  }

  override quit(): void {
    this.ranBeforeQuit ||= this.runtime._steppingInterval !== null;
    super.quit();
  }

  /**
   * The whole project without assets, or one target as it stands in the project file. For `allowOptimization` see
   * `saveProjectZb3`.
   */
  toJSON(targetId?: string, { allowOptimization = true }: WriteOptions = {}): string {
    this.runtime.flushWorkspace();
    if (!targetId) return JSON.stringify(writeProject(this.runtime, !allowOptimization));
    const target = this.runtime.getTargetById(targetId);
    if (!target) throw new Error("This sprite does not exist.");
    return JSON.stringify(writeTarget(target, undefined, !allowOptimization));
  }

  /**
   * The project archive; "files" are its packed files, for callers that change one of them or need no copy of all bytes.
   * Without default value on purpose: callers read the function's `length`. Files leave out ids that nobody needs;
   * without `allowOptimization` whoever loads the project knows every block by the id that it has here.
   */
  saveProjectZb3(outputKind: "files", options?: SaveOptions): Promise<PackedFiles>;
  saveProjectZb3(outputKind: "blob", options?: SaveOptions): Promise<Blob>;
  saveProjectZb3(outputKind?: "arraybuffer", options?: SaveOptions): Promise<ArrayBuffer>;
  async saveProjectZb3(
    outputKind: "arraybuffer" | "blob" | "files" | undefined,
    options?: SaveOptions,
  ): Promise<ArrayBuffer | Blob | PackedFiles> {
    await this.settleEdits();
    const { allowOptimization = true, isPacking } = options ?? {};
    const files = await packProject(this.runtime, { isPacking, keepsIds: !allowOptimization });
    if (outputKind === "files") return files;
    const pieces = placeFiles(files);
    return outputKind === "blob" ? new Blob(pieces, { type: "application/zip" }) : joinPieces(pieces).buffer;
  }

  /** `project.json` and one entry per asset. */
  saveProjectZb3DontZip({ allowOptimization = true }: WriteOptions = {}): Record<string, Uint8Array> {
    this.runtime.flushWorkspace();
    return Object.fromEntries(projectFiles(this.runtime, !allowOptimization));
  }

  /** Loads the project and gives its scripts as texts; see `compileProject`. Its costumes and sounds are not needed. */
  async compileProjectFromJSON(projectJSON: unknown, _openedArchive?: unknown): Promise<CompiledProjectData> {
    const stored = (await openFile(projectJSON, "project")).json as StoredProject;
    const targets = stored.targets.map((target) => ({ ...target, costumes: [], sounds: [] }));
    await this.loadProject({ ...stored, targets, customFonts: [] });
    return compileProject(this.runtime, stored);
  }

  /** Of all costumes, sounds and fonts. */
  get assets(): AssetLike[] {
    const records = this.originals().flatMap((target) => [...target.getCostumes(), ...target.getSounds()]);
    const fonts = this.runtime.fontManager.getStoredFonts();
    const all = [...records, ...fonts].flatMap(({ asset }) => (asset ? [asset] : []));
    return [...new Map(all.map((asset) => [asset.assetId, asset])).values()];
  }
}

export { VirtualMachine as VM };
