import type { DBSchema, IDBPTransaction } from "idb";
import { joinPieces, type PackedFile, packFile, packFiles, placeFiles } from "#runtime/serialise/pack.ts";
import type { Asset, AssetSource } from "#runtime/storage/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { embedHistoryFile, isHistoryFile, readHistoryFile } from "../../git/repository.ts";
import { OtherWindows } from "../other-windows.ts";
import { PageDatabase } from "../page-database.ts";
import { loadProject } from "../project/load-project.ts";
import { readBareProject } from "../project/pack-open-project.ts";
import { guiStorage } from "../storage/gui-storage.ts";
import { onOtherIntervalChosen, readInterval, setInterval } from "./interval.ts";
import {
  createPruning,
  normalizeRestorePointMetadata,
  type RestorePointRecord,
  type RestorePointType,
  TYPE_AUTOMATIC,
  TYPE_MANUAL,
} from "./record.ts";
import { takeThumbnail } from "./thumbnail.ts";

export type ListedRestorePoint = RestorePointRecord & { id: number };

interface RestorePointThumbnail {
  type: string;
  data: Uint8Array;
}

interface RestorePointSchema extends DBSchema {
  /** The generated key is the restore point's id. */
  meta: { key: number; value: RestorePointRecord };
  projects: { key: number; value: Uint8Array };
  /** By file name, which is made of the content: one entry serves every restore point. */
  assets: { key: string; value: Uint8Array };
  thumbnails: { key: number; value: RestorePointThumbnail };
}
type Stores = ("meta" | "projects" | "assets" | "thumbnails")[];
const ALL_STORES: Stores = ["meta", "projects", "assets", "thumbnails"];

const database = new PageDatabase<RestorePointSchema>({
  name: "PQ_RestorePoints",
  version: 2,
  openFailure: "Could not open database",
  upgrade(upgraded) {
    for (const store of ALL_STORES) {
      if (!upgraded.objectStoreNames.contains(store)) {
        upgraded.createObjectStore(store, store === "meta" ? { autoIncrement: true } : undefined);
      }
    }
  },
});

const PROJECT = "project.json";

type WriteTransaction = IDBPTransaction<RestorePointSchema, Stores, "readwrite">;

const otherWindows = new OtherWindows("restore-points");

/** Writes, and tells the other windows. */
async function change(doing: string, write: (transaction: WriteTransaction) => Promise<void>): Promise<void> {
  await database.transact(ALL_STORES, "readwrite", doing, write);
  otherWindows.tell();
}

async function createRestorePoint(vm: VirtualMachine, title: string, type: RestorePointType): Promise<void> {
  // A transaction ends as soon as nothing is asked of the database, so everything is made before it begins.
  const [history, assets] = await Promise.all([readHistoryFile(), readBareProject(vm)]);
  const project = assets.get(PROJECT)!;
  assets.delete(PROJECT);
  if (assets.size === 0) throw new Error("There are no assets in this project");
  // It is often much larger than the project, and seldom another one than last time.
  if (history) assets.set(...history);
  const thumbnail = await takeThumbnail(vm);
  const record: RestorePointRecord = {
    title,
    created: Math.round(Date.now() / 1000),
    type,
    projectSize: project.byteLength,
    thumbnailSize: thumbnail?.byteLength ?? 0,
    thumbnailWidth: vm.runtime.stageWidth,
    thumbnailHeight: vm.runtime.stageHeight,
    assets: Object.fromEntries([...assets].map(([name, data]) => [name, data.byteLength])),
  };
  await change("Creating restore point", async (transaction) => {
    const id = await transaction.objectStore("meta").add(record);
    await transaction.objectStore("projects").add(project, id);
    const stored = new Set(await transaction.objectStore("assets").getAllKeys());
    for (const [name, data] of assets) {
      if (!stored.has(name)) await transaction.objectStore("assets").add(data, name);
    }
    if (thumbnail) await transaction.objectStore("thumbnails").add({ type: "image/png", data: thumbnail }, id);
  });
}

/** Restore points from the newest to the oldest, and about how many bytes all of them take. */
async function getAllRestorePoints(): Promise<{ restorePoints: ListedRestorePoint[]; totalSize: number }> {
  const restorePoints: ListedRestorePoint[] = [];
  await database.transact(["meta"], "readonly", "Getting all restore points", async (transaction) => {
    let cursor = await transaction.objectStore("meta").openCursor(null, "prev");
    for (; cursor; cursor = await cursor.continue()) {
      restorePoints.push({ ...normalizeRestorePointMetadata(cursor.value), id: cursor.key });
    }
  });
  const assetSizes = new Map<string, number>();
  let totalSize = 0;
  for (const { projectSize, thumbnailSize, assets } of restorePoints) {
    totalSize += projectSize + thumbnailSize;
    for (const [name, size] of Object.entries(assets)) if (!assetSizes.has(name)) assetSizes.set(name, size);
  }
  for (const size of assetSizes.values()) totalSize += size;
  return { restorePoints, totalSize };
}

/** Deletes what no restore point needs any more. */
async function removeUnreferencedData(transaction: WriteTransaction): Promise<void> {
  const meta = transaction.objectStore("meta");
  const ids = new Set(await meta.getAllKeys());
  const assets = new Set(
    (await meta.getAll()).flatMap((record) => Object.keys(normalizeRestorePointMetadata(record).assets)),
  );
  const clean = async (store: "projects" | "assets" | "thumbnails", isNeeded: (key: never) => boolean) => {
    for (const key of await transaction.objectStore(store).getAllKeys()) {
      if (!isNeeded(key as never)) await transaction.objectStore(store).delete(key);
    }
  };
  await clean("projects", (id) => ids.has(id));
  await clean("assets", (name) => assets.has(name));
  await clean("thumbnails", (id) => ids.has(id));
}

/** Thins out the automatic restore points. */
function removeExtraneousRestorePoints(): Promise<void> {
  return change("Removing extraneous", async (transaction) => {
    const stays = createPruning();
    let cursor = await transaction.objectStore("meta").openCursor(null, "prev");
    for (; cursor; cursor = await cursor.continue()) {
      if (!stays(normalizeRestorePointMetadata(cursor.value))) await cursor.delete();
    }
    await removeUnreferencedData(transaction);
  });
}

function deleteRestorePoint(id: number): Promise<void> {
  return change("Deleting restore point", async (transaction) => {
    await transaction.objectStore("meta").delete(id);
    await removeUnreferencedData(transaction);
  });
}

async function deleteAllRestorePoints(): Promise<void> {
  await change("Deleting all restore points", async (transaction) => {
    for (const store of ALL_STORES) await transaction.objectStore(store).clear();
  });
}

/** The address of a restore point's picture, which the caller revokes. */
async function getThumbnail(id: number): Promise<string> {
  const thumbnail = await database.transact(["thumbnails"], "readonly", "Getting thumbnail", (transaction) =>
    transaction.objectStore("thumbnails").get(id),
  );
  if (!thumbnail) throw new Error("No thumbnail found");
  return URL.createObjectURL(new Blob([thumbnail.data as BlobPart], { type: thumbnail.type }));
}

const readRecord = (id: number): Promise<RestorePointRecord | undefined> =>
  database.transact(["meta"], "readonly", "Getting restore point metadata", (transaction) =>
    transaction.objectStore("meta").get(id),
  );

async function readProject(id: number, doing: string): Promise<Uint8Array> {
  const project = await database.transact(["projects"], "readonly", doing, (transaction) =>
    transaction.objectStore("projects").get(id),
  );
  if (!project) throw new Error(`Restore point project ${id} does not exist`);
  return project;
}

const readAsset = (name: string, doing: string) =>
  database.transact(["assets"], "readonly", doing, (transaction) => transaction.objectStore("assets").get(name));

/** `project.json` of a restore point with the history that lies beside it, or null where none does. */
async function putHistoryBack(project: Uint8Array, record?: RestorePointRecord): Promise<PackedFile | null> {
  const name = Object.keys(record?.assets ?? {}).find(isHistoryFile);
  const history = name && (await readAsset(name, "Getting the history"));
  return history ? embedHistoryFile(project, name, history) : null;
}

/** A restore point as a project file, with what is left of its assets. */
async function exportRestorePoint(id: number): Promise<{ title: string; blob: Blob; missingAssets: number }> {
  const record = await readRecord(id);
  if (!record) throw new Error(`Restore point metadata ${id} does not exist`);
  const project = await readProject(id, "Getting restore point project");
  const files: [string, Uint8Array][] = [];
  let missingAssets = 0;
  for (const name of Object.keys(record.assets ?? {})) {
    if (isHistoryFile(name)) continue;
    const data = await readAsset(name, "Getting asset");
    if (data) files.push([name, data]);
    else missingAssets++;
  }
  const main = (await putHistoryBack(project, record)) ?? (await packFile(PROJECT, project));
  const blob = new Blob(placeFiles([[PROJECT, main], ...(await packFiles(files))]), {
    type: "application/x.zorbel.zb3",
  });
  return { title: record.title, blob, missingAssets };
}

/** Where a project finds its costumes and sounds while it is loaded from a restore point. */
const assetSource: AssetSource = {
  async load(assetType, assetId, dataFormat): Promise<Asset> {
    const name = `${assetId}.${dataFormat}`;
    const data = await readAsset(name, "Loading restore point asset");
    if (!data) throw new Error(`Restore point asset ${name} does not exist`);
    return guiStorage.createAsset(assetType, dataFormat, data, assetId, false);
  },
};

/** Puts a restore point in place of the open project, its history and the size of its stage included. */
async function loadRestorePoint(vm: VirtualMachine, id: number): Promise<void> {
  // Read first: a restore point that is gone must not cost the open project.
  const project = await readProject(id, "Loading restore point JSON");
  const record = await readRecord(id);
  const whole = await putHistoryBack(project, record);
  const stopListening = vm.listen({
    // The project itself seldom holds it. Monitors are placed after this, and a smaller stage would move them.
    PROJECT_LOADED() {
      if (record) vm.setStageSize(record.thumbnailWidth, record.thumbnailHeight);
    },
  });
  guiStorage.addHelper(assetSource, 50);
  try {
    await loadProject(vm, whole ? joinPieces(placeFiles([[PROJECT, whole]])) : project);
  } finally {
    guiStorage.removeHelper(assetSource);
    stopListening();
  }
}

/** Earlier versions kept one copy in a database of its own. */
function deleteLegacyRestorePoint(): void {
  try {
    indexedDB.deleteDatabase("PQ_AutoSave");
  } catch {
    // Then there is none.
  }
}

/** Copies of the open project that the editor keeps, in case that work was not saved or the editor broke. */
export const RestorePointStore = {
  TYPE_AUTOMATIC,
  TYPE_MANUAL,
  getAllRestorePoints,
  onChangedElsewhere: otherWindows.listen,
  createRestorePoint,
  removeExtraneousRestorePoints,
  deleteRestorePoint,
  deleteAllRestorePoints,
  getThumbnail,
  exportRestorePoint,
  loadRestorePoint,
  deleteLegacyRestorePoint,
  readInterval,
  onOtherIntervalChosen,
  setInterval,
} as const;
