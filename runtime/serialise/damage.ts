import { type Archive, mainFileOf } from "./archive.ts";
import type { StoredFont, StoredTarget } from "./stored.ts";

/** Something in a file whose bytes have changed since it was written. */
export interface DamagedPart {
  name: string;
  /** The sprite or stage that it belongs to. */
  owner?: string;
}

/** To be asked when all has been read. */
export function findDamage(
  archive: Archive | null,
  targets: readonly StoredTarget[],
  fonts: readonly StoredFont[] = [],
): DamagedPart[] {
  if (!archive || archive.damaged.size === 0) return [];
  const isDamaged = (name: unknown) => archive.damaged.has(String(name));
  const main = mainFileOf(archive)!;
  const parts: DamagedPart[] = isDamaged(main) ? [{ name: main }] : [];
  for (const { costumes, name: owner, sounds } of targets) {
    for (const { assetId, dataFormat, fileName, md5ext, name } of [...costumes, ...sounds]) {
      if (isDamaged(fileName || md5ext || `${assetId}.${dataFormat}`)) parts.push({ name, owner });
    }
  }
  for (const { family, md5ext } of fonts) if (isDamaged(md5ext)) parts.push({ name: family });
  return parts;
}
