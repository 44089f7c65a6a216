/** Taken by the clock; these are cleared away by and by. */
export const TYPE_AUTOMATIC = 0;
/** Taken on purpose, or after a crash; these stay until the user deletes them. */
export const TYPE_MANUAL = 1;
export type RestorePointType = typeof TYPE_AUTOMATIC | typeof TYPE_MANUAL;

export interface RestorePointRecord {
  title: string;
  /** Seconds since 1970. */
  created: number;
  type: RestorePointType;
  projectSize: number;
  thumbnailSize: number;
  /** The stage's size, not the picture's. */
  thumbnailWidth: number;
  thumbnailHeight: number;
  /** File name of each asset to its size in bytes. */
  assets: Record<string, number>;
}

const isNumber = (value: unknown): value is number => typeof value === "number";

/** Completes whatever was stored, in place. */
export function normalizeRestorePointMetadata(stored: unknown): RestorePointRecord {
  const record = (stored && typeof stored === "object" ? stored : {}) as RestorePointRecord;
  if (typeof record.title !== "string") record.title = "?";
  if (!isNumber(record.created)) record.created = 0;
  if (record.type !== TYPE_AUTOMATIC) record.type = TYPE_MANUAL;
  if (!isNumber(record.thumbnailSize)) record.thumbnailSize = 0;
  if (!isNumber(record.projectSize)) record.projectSize = 0;
  if (!isNumber(record.thumbnailWidth)) record.thumbnailWidth = 480;
  if (!isNumber(record.thumbnailHeight)) record.thumbnailHeight = 360;
  const assets = record.assets && typeof record.assets === "object" ? record.assets : {};
  record.assets = Object.fromEntries(Object.entries(assets).filter(([, size]) => isNumber(size)));
  return record;
}

const MOST_POINTS = 24;
const MOST_POINTS_OF_A_TITLE = 12;
const MOST_POINTS_OF_THE_NEWEST_HOUR = 4;

/**
 * Decides for each restore point, newest first, whether it stays. Of each title the newest hour keeps four automatic
 * points, the one before it three, then two, then one; hours without a point do not count.
 */
export function createPruning(): (record: RestorePointRecord) => boolean {
  let kept = 0;
  const titles = new Map<string, { kept: number; hours: Map<number, { kept: number; most: number }> }>();
  return ({ type, title, created }) => {
    if (type !== TYPE_AUTOMATIC) return true;
    if (kept >= MOST_POINTS) return false;
    let group = titles.get(title);
    if (!group) titles.set(title, (group = { kept: 0, hours: new Map() }));
    if (group.kept >= MOST_POINTS_OF_A_TITLE) return false;
    const clockHour = Math.floor(created / 3600);
    let hour = group.hours.get(clockHour);
    if (!hour) {
      const most = Math.max(1, MOST_POINTS_OF_THE_NEWEST_HOUR - group.hours.size);
      group.hours.set(clockHour, (hour = { kept: 0, most }));
    }
    if (hour.kept >= hour.most) return false;
    kept++;
    group.kept++;
    hour.kept++;
    return true;
  };
}
