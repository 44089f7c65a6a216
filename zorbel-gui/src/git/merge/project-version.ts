import { Blocks } from "#runtime/model/blocks.ts";
import type { Archive } from "#runtime/serialise/archive.ts";
import { readBlocks } from "#runtime/serialise/blocks.ts";
import { openFile } from "#runtime/serialise/open.ts";
import type { StoredProject, StoredTarget } from "#runtime/serialise/stored.ts";
import { finishInTurns } from "#runtime/util/steps.ts";

/** The stage or a sprite. Its blocks are as the runtime holds them, which can rename what they name. */
export interface TargetVersion {
  stored: StoredTarget;
  blocks: Blocks;
}

/** A project as one side has it. */
export interface ProjectVersion {
  stored: StoredProject;
  archive: Archive | null;
  targets: TargetVersion[];
}

export async function readVersion(data: Uint8Array): Promise<ProjectVersion> {
  const { json, archive } = await openFile(data, "project");
  const stored = json as StoredProject;
  const targets: TargetVersion[] = [];
  for (const target of stored.targets) {
    const blocks = new Blocks();
    blocks._blocks = await finishInTurns(readBlocks(target.blocks ?? {}));
    blocks._scripts = Object.values(blocks._blocks).flatMap(({ id, topLevel }) => (topLevel ? [id] : []));
    targets.push({ stored: target, blocks });
  }
  return { stored, archive, targets };
}

export const nameOfTarget = ({ stored }: TargetVersion): string | null => (stored.isStage ? null : stored.name);
