import { Blocks } from "#runtime/model/blocks.ts";
import { readBlocks } from "#runtime/serialise/blocks.ts";
import { storedFile, writeTarget } from "#runtime/serialise/index.ts";
import { finishInTurns } from "#runtime/util/steps.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { formatGitMessage, gitMessages, type OnProgress } from "../messages.ts";
import { toBytes } from "../objects/bytes.ts";
import { assetFileName, folderNameOf, scriptFileName } from "./names.ts";

type Target = VirtualMachine["runtime"]["targets"][number];
type StoredTarget = ReturnType<typeof writeTarget>;

/** The files of a project by their paths. */
export type ProjectFiles = Map<string, Uint8Array>;

/** What `index.json` takes over from the project, in this order. */
const metadata = (
  "name isStage variables lists broadcasts currentCostume x y size direction visible draggable rotationStyle tempo " +
  "volume videoState videoTransparency textToSpeechLanguage"
).split(" ");

const pick = (record: object, names: readonly string[]): object =>
  Object.fromEntries(names.filter((name) => name in record).map((name) => [name, record[name as never]]));

const yieldToFrame = (): Promise<unknown> =>
  new Promise((resolve) => {
    // A hidden window draws no frames.
    const hasFrames = typeof document !== "undefined" && document.visibilityState === "visible";
    if (hasFrames) requestAnimationFrame(resolve);
    else setTimeout(resolve);
  });

/**
 * The blocks as they are when the project is loaded again. Files do not keep the ids of simple blocks, and a script that
 * nobody has changed must stay the same.
 */
async function readStoredBlocks({ blocks: stored = {} }: StoredTarget): Promise<Blocks> {
  const blocks = new Blocks();
  blocks._blocks = await finishInTurns(readBlocks(stored));
  return blocks;
}

function scriptFile(blocks: Blocks, target: Target, scriptId: string): Uint8Array {
  const script = blocks.blockToXML(scriptId, target.comments);
  const namespace = "http://www.w3.org/1999/xhtml";
  return toBytes(`<?xml version="1.0" encoding="UTF-8"?>\n<xml xmlns="${namespace}">${script}</xml>\n`);
}

type Kind = "writeScripts" | "writeCostumes" | "writeSounds" | "writeMetadata";
type WrittenFile = [kind: Kind, path: string, content: Uint8Array | null];

/** The folder of a sprite or of the stage, file by file. A costume or sound that is missing has no file. */
async function* writeTargetFiles(target: Target, stored: StoredTarget, folder: string): AsyncGenerator<WrittenFile> {
  const blocks = await readStoredBlocks(stored);
  for (const id of target.blocks.getScripts()) {
    if (id) yield ["writeScripts", `${folder}/scripts/${scriptFileName(id)}`, scriptFile(blocks, target, id)];
  }
  const costumes = stored.costumes.map((costume) => ({
    name: costume.name,
    file: `costumes/${assetFileName(costume.name, costume.md5ext, costume.dataFormat)}`,
    ...pick(costume, ["md5ext", "dataFormat", "rotationCenterX", "rotationCenterY"]),
  }));
  const sounds = stored.sounds.map((sound) => ({
    name: sound.name,
    file: `sounds/${assetFileName(sound.name, sound.md5ext, sound.dataFormat, sound.format as string | undefined)}`,
    ...pick(sound, ["md5ext", "dataFormat", "rate", "sampleCount"]),
  }));
  const contentOf = (record: Parameters<typeof storedFile>[0] | undefined) =>
    (record && storedFile(record)?.data) ?? null;
  for (const [i, { file }] of costumes.entries()) {
    yield ["writeCostumes", `${folder}/${file}`, contentOf(target.getCostumes()[i])];
  }
  for (const [i, { file }] of sounds.entries()) {
    yield ["writeSounds", `${folder}/${file}`, contentOf(target.getSounds()[i])];
  }
  const index = { ...pick(stored, metadata), costumes, sounds };
  yield ["writeMetadata", `${folder}/index.json`, toBytes(JSON.stringify(index, null, 2))];
}

/**
 * The project as people can read it: a folder for each sprite and the stage, with a file for each script, costume and
 * sound, so that a commit shows what changed where. Nothing is ever read back from these files.
 */
export async function writeProjectFiles(vm: VirtualMachine, onProgress?: OnProgress): Promise<ProjectFiles> {
  const files: ProjectFiles = new Map();
  const originals = vm.runtime.targets.filter((target) => target.isOriginal);
  const records = originals.map((target) => writeTarget(target));
  const total = originals.reduce((sum, { blocks }, i) => {
    const { costumes, sounds } = records[i]!;
    return sum + blocks.getScripts().length + costumes.length + sounds.length + 1;
  }, 0);
  let completed = 0;
  const report = (kind: Kind | "writeProject", spriteName = "") =>
    onProgress?.({
      phase: "write",
      message: formatGitMessage(gitMessages[kind], { spriteName }),
      completed,
      total: Math.max(1, total),
    });
  report("writeProject");
  if (onProgress) await yieldToFrame();
  for (const [i, target] of originals.entries()) {
    const folder = folderNameOf(target.getName());
    for await (const [kind, path, content] of writeTargetFiles(target, records[i]!, folder)) {
      if (content) files.set(path, content);
      completed++;
      report(kind, folder);
      if (completed % 25 === 0) await yieldToFrame();
    }
  }
  return files;
}
