import type { DBSchema } from "idb";
import { PageDatabase } from "#gui/lib/page-database.ts";
import { packOpenProject } from "#gui/lib/project/pack-open-project.ts";
import { hasUnsavedWork } from "#gui/lib/project/unsaved-work.ts";
import { setProjectChanged, setProjectUnchanged } from "#gui/reducers/project-changed.ts";
import { getIsShowingProject } from "#gui/reducers/project-state.ts";
import type { AppStore } from "#gui/reducers/store.ts";
import { placeFiles } from "#runtime/serialise/pack.ts";
import type { WrappedFileHandle } from "./file-handle.ts";

/** Unsaved work that the next page of the same window goes on with. */
export interface KeptProject {
  data: ArrayBuffer;
  title: string;
  file: { id: string; name: string } | null;
}

interface Schema extends DBSchema {
  projects: { key: string; value: KeptProject & { keptAt: number } };
}

const database = new PageDatabase<Schema>({
  name: "PQ_KeptProjects",
  version: 1,
  openFailure: "Could not open database",
  upgrade: (upgraded) => void upgraded.createObjectStore("projects"),
});

/** This part of the storage belongs to one window and outlives its page. */
const KEY = "pq:kept-project";
const DAY = 24 * 3600 * 1000;
/** In milliseconds. By then, a page that is not stopped was allowed to go. */
const TIME_TO_GO = 1000;
/** Others may go on changing the project for as long as they like. */
const MOST_TRIES = 3;

/** Gives the key by which the next page finds it. */
async function keepProject(store: AppStore): Promise<string> {
  const { pq, projectTitle, vm } = store.getState().zorbelGui;
  const handle = pq.fileHandle as WrappedFileHandle | null;
  const data = await new Blob(placeFiles(await packOpenProject(vm))).arrayBuffer();
  const key = crypto.randomUUID();
  const now = Date.now();
  const file = handle && { id: handle.id, name: handle.name };
  await database.transact(["projects"], "readwrite", "Keeping the project", async (transaction) => {
    const projects = transaction.objectStore("projects");
    // Of windows that were closed before they could take theirs back.
    for (let cursor = await projects.openCursor(); cursor; cursor = await cursor.continue()) {
      if (cursor.value.keptAt < now - DAY) await cursor.delete();
    }
    await projects.put({ data, title: projectTitle, file, keptAt: now }, key);
  });
  return key;
}

/** Keeps the project as it is now, until the page goes. */
async function keepForReload(store: AppStore): Promise<void> {
  const { vm } = store.getState().zorbelGui;
  await vm.settleEdits();
  let isCurrent = false;
  vm.on("PROJECT_CHANGED", () => (isCurrent = false));
  let key = "";
  for (let tries = 0; !isCurrent && tries < MOST_TRIES; tries++) {
    isCurrent = true;
    key = await keepProject(store);
  }
  if (isCurrent) store.dispatch(setProjectUnchanged());
  let hasStayed = false;
  // Asked about something else, such as a recording, the user may stay.
  setTimeout(() => {
    hasStayed = true;
    store.dispatch(setProjectChanged());
  }, TIME_TO_GO);
  window.addEventListener("pagehide", () => {
    // Who has gone on working in this page, or saved there, will not begin here in the next one.
    const isSaved = hasStayed && !store.getState().zorbelGui.projectChanged;
    if (isCurrent && !isSaved) sessionStorage.setItem(KEY, key);
  });
}

/** Loads the page anew. Unsaved work is there again afterwards; if that fails, the user is asked whether to leave it. */
export async function reloadWithProject(store: AppStore): Promise<void> {
  const { loadingState } = store.getState().zorbelGui.projectState;
  if (getIsShowingProject(loadingState) && hasUnsavedWork(store)) {
    try {
      await keepForReload(store);
    } catch (error) {
      console.error("The project could not be kept for the next page:", error);
    }
  }
  location.reload();
}

/** What the page before this one has kept. `done` is called once it is in the editor. */
export async function takeKeptProject(): Promise<{ project: KeptProject; done: () => Promise<void> } | null> {
  const key = sessionStorage.getItem(KEY);
  if (!key) return null;
  const project = await database.transact(["projects"], "readonly", "Finding the kept project", (transaction) =>
    transaction.objectStore("projects").get(key),
  );
  const done = () => {
    sessionStorage.removeItem(KEY);
    return database.transact(["projects"], "readwrite", "Forgetting the kept project", (transaction) =>
      transaction.objectStore("projects").delete(key),
    );
  };
  return project ? { project, done } : null;
}
