import { isRecord, type StoredBlock, type StoredProject, type StoredSlot } from "#runtime/serialise/stored.ts";
import { optionsMark } from "#runtime/serialise/stored-options.ts";
import { GAMEPAD_MARK } from "#runtime/stage/gamepad/project-hints.ts";
import { IdCompressor } from "./id-compressor.ts";

const CODE_MARK = "#code";
/** Comments that the project needs to run: its options, its controllers, and code in place of blocks. */
const neededMarks = [optionsMark, GAMEPAD_MARK, CODE_MARK];

const textOf = (comment: unknown): string =>
  isRecord(comment) && typeof comment.text === "string" ? comment.text : "";
const isNeeded = (comment: unknown): boolean => neededMarks.some((mark) => textOf(comment).includes(mark));

const CLOUD = "☁";
/** Bears the sign and is meant for one player. */
const neverCloud = new Set(["☁ potential reporters"]);

/** Variables of the stage whose names begin with the cloud belong there, whatever the project says. */
export function markCloudVariables({ targets }: StoredProject): void {
  for (const variable of Object.values(targets.find(({ isStage }) => isStage)?.variables ?? {})) {
    if (typeof variable[0] !== "string") continue;
    if (variable[0].startsWith(CLOUD)) variable[2] = true;
    if (variable[2] && neverCloud.has(variable[0])) variable[2] = false;
  }
}

/** Some programs leave slots behind that hold nothing. */
const inputsOf = ({ inputs = {} }: StoredBlock) => Object.entries(inputs).filter(([, input]) => Array.isArray(input));

const idsOf = (block: StoredBlock): string[] =>
  [block.parent, block.next, ...inputsOf(block).flatMap(([, input]) => input.slice(1))].filter(
    (id): id is string => typeof id === "string",
  );

/** Takes out, in place, all that only an editor needs. */
export function optimizeProjectJson(project: StoredProject): void {
  const ids = new IdCompressor();
  for (const { blocks = {} } of project.targets) {
    for (const [id, block] of Object.entries(blocks)) {
      ids.addReference(id);
      if (!Array.isArray(block)) for (const other of idsOf(block)) ids.addReference(other);
    }
  }
  ids.generateNewIds();
  const renamed = <Id extends StoredSlot | undefined>(id: Id) => (typeof id === "string" ? ids.getNewId(id) : id) as Id;

  for (const monitor of project.monitors ?? []) monitor.value = Array.isArray(monitor.value) ? [] : 0;
  for (const target of project.targets) {
    const comments = Object.entries(target.comments ?? {}).filter(([, comment]) => isNeeded(comment));
    target.blocks = Object.fromEntries(
      Object.entries(target.blocks ?? {}).map(([id, block]) => {
        if (Array.isArray(block)) return [ids.getNewId(id), block];
        const { next, parent, shadow, topLevel, x: _x, y: _y, ...rest } = block;
        if (isRecord(block.comments)) {
          const own = Object.entries(block.comments as NonNullable<typeof target.comments>);
          comments.push(...own.filter(([, comment]) => !textOf(comment).includes(CODE_MARK)));
        }
        const compact: StoredBlock = {
          ...rest,
          next: renamed(next),
          parent: renamed(parent),
          inputs: Object.fromEntries(
            inputsOf(block).map(([name, [state, ...slots]]) => [name, [state, ...slots.map(renamed)]]),
          ) as StoredBlock["inputs"],
          ...(shadow && { shadow }),
          ...(topLevel && { topLevel }),
        };
        return [ids.getNewId(id), compact];
      }),
    );
    target.comments = Object.fromEntries(comments);
  }
  cleanMeta(project);
}

/** What tells about the people and the programs that made the project stays at home. */
function cleanMeta({ meta }: StoredProject): void {
  if (!isRecord(meta)) return;
  delete meta.agent;
  delete meta.vm;
  if (!isRecord(meta.platform)) return;
  delete meta.platform.git;
  // Where older projects have it.
  delete meta.platform.yqGit;
}
