import { licences } from "#distribution/licences.ts";
import type { CompiledProjectData } from "#runtime/engine/compiled-data.ts";
import type { ProjectPlace } from "#runtime/packaged/settings.ts";
import {
  joinPieces,
  openFile,
  type PackedFile,
  packedFilesOf,
  packFile,
  placeFiles,
  unpackFile,
} from "#runtime/serialise/index.ts";
import type { StoredProject } from "#runtime/serialise/stored.ts";
import { APP_NAME, COPYRIGHT_NOTICE, WEBSITE } from "../brand.ts";
import { getAdapter } from "./adapter.ts";
import { fetchLargeAsset } from "./assets/fetch-large-asset.ts";
import type { LargeAssetName } from "./assets/large-assets.ts";
import { compiledArchive, findProjectJson } from "./compiled/archive.ts";
import { compileProject } from "./compiled/compile.ts";
import { hideNames } from "./compiled/hide-names.ts";
import { obfuscateScripts } from "./compiled/obfuscate.ts";
import {
  DEFAULT_OPTIONS,
  getDefaultPackageNameFromFileName,
  getWindowTitleFromFileName,
  usesUnsafeOptions,
} from "./options.ts";
import { generateExtensionURLs } from "./page/extension-urls.ts";
import { renderPage } from "./page/page.ts";
import { getAddonOptions } from "./page/settings.ts";
import { checkPlatform, type PackageFiles, writePlatform } from "./platforms/index.ts";
import type { LoadedProject } from "./project/index.ts";

export interface PackageResult {
  data: Uint8Array;
  type: "text/html" | "application/zip";
  filename: string;
  /** Addresses of extensions that could not be put into the package. */
  leftOut: string[];
}

const scriptLicenseBanner = `/*!
Created with ${[APP_NAME, WEBSITE].filter(Boolean).join("\n")}
${COPYRIGHT_NOTICE}

${licences.blockPlatform.title}

${licences.blockPlatform.license}
*/`;

/**
 * Makes one package out of one project. Tells of its progress with the events "large-asset-fetch", "fetch-extensions",
 * "obfuscating-compiled-project" and "zip-progress", whose `detail` has a `progress` from 0 to 1.
 */
export class Packager extends EventTarget {
  static readonly DEFAULT_OPTIONS = DEFAULT_OPTIONS;
  static readonly getDefaultPackageNameFromFileName = getDefaultPackageNameFromFileName;
  static readonly getWindowTitleFromFileName = getWindowTitleFromFileName;
  static readonly usesUnsafeOptions = usesUnsafeOptions;

  project: LoadedProject | null = null;
  options = DEFAULT_OPTIONS();
  aborted = false;
  used = false;
  private readonly kept = new Map<string, Promise<unknown>>();

  /** Does a piece of work once, however many ask for it. */
  private once<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
    const known = this.kept.get(name) ?? work();
    this.kept.set(name, known);
    return known as Promise<Result>;
  }

  private report(type: string, detail: object): void {
    this.dispatchEvent(new CustomEvent(type, { detail }));
  }

  /** The run stops at its next step; downloads end at once. */
  abort(): void {
    if (this.aborted) return;
    this.aborted = true;
    this.dispatchEvent(new Event("abort"));
  }

  ensureNotAborted(): void {
    if (this.aborted) throw new Error("Aborted");
  }

  async fetchLargeAsset<Kind extends "arraybuffer" | "text">(name: LargeAssetName, type: Kind) {
    this.ensureNotAborted();
    const report = (progress: number) => this.report("large-asset-fetch", { asset: name, progress });
    return fetchLargeAsset(name, type, { abortTarget: this, report });
  }

  /** The script that runs the project. */
  private async loadResources({ analysis }: LoadedProject): Promise<string> {
    const needsAll = analysis.usesMusic || analysis.usesStageFonts;
    const parts = [
      scriptLicenseBanner,
      await this.fetchLargeAsset(needsAll ? "scaffolding" : "scaffolding-min", "text"),
    ];
    if (analysis.letters.length > 0) parts.push(`var ScaffoldingLetters=${JSON.stringify(analysis.letters)};`);
    if (Object.values(getAddonOptions(this.options)).some(Boolean)) {
      parts.push(await this.fetchLargeAsset("addons", "text"));
    }
    return parts.join("\n").replaceAll("</script>", "</scri'+'pt>");
  }

  private getProjectJSON({ arrayBuffer }: LoadedProject): Promise<StoredProject> {
    return this.once("json", async () => {
      const files = await packedFilesOf(arrayBuffer);
      const main = await unpackFile(files.get(findProjectJson(files.keys()))!);
      const json = JSON.parse(new TextDecoder().decode(main));
      // Projects of the second generation are compiled in the form of today.
      return "targets" in json ? json : (await openFile(json, "project")).json;
    });
  }

  /** What the user has allowed, in the editor or here. */
  private async getAllowedCode(project: LoadedProject): Promise<readonly string[]> {
    const judged = new Map(project.judgedCode);
    const others = project.analysis.code.filter((code) => !judged.has(code));
    if (others.length > 0) {
      const isAllowed = await getAdapter().mayRunCode(others);
      for (const code of others) judged.set(code, isAllowed);
      project.judgedCode = [...judged];
    }
    return project.judgedCode.flatMap(([code, isAllowed]) => (isAllowed ? [code] : []));
  }

  private getCompiledProjectData(project: LoadedProject): Promise<CompiledProjectData> {
    return this.once("compiled", async () => {
      const { compiler, custom, extensions } = this.options;
      const json = await this.getProjectJSON(project);
      const isHidden = compiler.obfuscateCompiledProject;
      const allowedCode = await this.getAllowedCode(project);
      const shown = isHidden ? hideNames(json, [custom.js, ...allowedCode].join("\n"), extensions) : json;
      const data = await compileProject(shown, compiler.warpTimer, allowedCode);
      if (isHidden) {
        await obfuscateScripts(data, compiler.obfuscateCompiledProjectLevel || "balanced", (progress) =>
          this.report("obfuscating-compiled-project", progress),
        );
      }
      return data;
    });
  }

  private getCompiledProjectArchiveData(project: LoadedProject): Promise<Uint8Array> {
    return this.once("archive", async () => {
      const [json, data] = [await this.getProjectJSON(project), await this.getCompiledProjectData(project)];
      return compiledArchive(project.arrayBuffer, json, data);
    });
  }

  private generateFilename(extension: string): string {
    const { windowTitle } = this.options.app;
    return `${windowTitle.trim() ? windowTitle : getWindowTitleFromFileName("")}.${extension}`;
  }

  async package(): Promise<PackageResult> {
    getAdapter();
    if (this.used) throw new Error("Packager was already used");
    this.used = true;
    const { options, project } = this;
    this.ensureNotAborted();
    if (!project) throw new Error("There is no project to package");
    checkPlatform(options);
    const script = await this.loadResources(project);
    this.ensureNotAborted();

    const allowedCode = await this.getAllowedCode(project);
    const isPage = options.target === "html";
    const isCompiled = options.compiler.compiledProject;
    const compiled = isCompiled ? await this.getCompiledProjectData(project) : null;
    const file = isCompiled ? await this.getCompiledProjectArchiveData(project) : project.arrayBuffer;
    const isLaidOut = !isCompiled && project.type === "zb3" && options.target !== "zip-one-asset";
    const place: ProjectPlace = {
      from: isPage ? "chunks" : isLaidOut ? "files" : "archive",
      isCompiled,
      size: isPage ? file.length : 0,
    };
    const extensions = await generateExtensionURLs(options, (progress) =>
      this.report("fetch-extensions", { progress }),
    );
    const content = isPage ? { script, project: file, compiled } : { script: null, project: null, compiled: null };
    const report = (progress: number) => {
      this.ensureNotAborted();
      this.report("zip-progress", { progress });
    };
    const page = await encodeComponent(renderPage(options, { ...content, allowedCode, extensions, place }, report));
    this.ensureNotAborted();
    const { leftOut } = extensions;
    if (isPage) return { data: page, type: "text/html", filename: this.generateFilename("html"), leftOut };

    let files: PackageFiles = new Map();
    if (isLaidOut) for (const [name, each] of await packedFilesOf(file)) files.set(`assets/${name}`, each);
    else files.set("project.zip", file);
    if (compiled) files.set("compiled-project.json", JSON.stringify(compiled));
    files.set("index.html", page);
    files.set("script.js", script);
    files = await writePlatform({
      options,
      project,
      allowedCode,
      extensions,
      page: files,
      fetchArchive: (name) => this.fetchLargeAsset(name, "arraybuffer"),
      fetchScript: (name) => this.fetchLargeAsset(name, "text"),
    });
    this.ensureNotAborted();
    const data = await this.pack(files);
    return { data, type: "application/zip", filename: this.generateFilename("zip"), leftOut };
  }

  private async pack(files: PackageFiles): Promise<Uint8Array> {
    const packed: [string, PackedFile][] = [];
    for (const [name, file] of files) {
      this.ensureNotAborted();
      if (typeof file === "string") packed.push([name, await packFile(name, new TextEncoder().encode(file))]);
      else if (file instanceof Uint8Array) packed.push([name, await packFile(name, file)]);
      else packed.push([name, file]);
      this.report("zip-progress", { progress: packed.length / files.size });
    }
    // Systems that know modes give files without one none at all.
    return joinPieces(placeFiles(packed.map(([name, file]) => [name, { mode: 0o100644, ...file }])));
  }
}

async function encodeComponent(pieces: AsyncIterable<string | Uint8Array>): Promise<Uint8Array> {
  const encoder = new TextEncoder();
  const encoded: Uint8Array[] = [];
  for await (const piece of pieces) encoded.push(typeof piece === "string" ? encoder.encode(piece) : piece);
  return joinPieces(encoded);
}
