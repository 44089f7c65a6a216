import type { DBSchema } from "idb";
import { PageDatabase } from "#gui/lib/page-database.ts";
import { packOpenProject } from "#gui/lib/project/pack-open-project.ts";
import { hasUnsavedWork } from "#gui/lib/project/unsaved-work.ts";
import { setProjectUnchanged } from "#gui/reducers/project-changed.ts";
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

async function keepProject(store: AppStore): Promise<void> {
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
  sessionStorage.setItem(KEY, key);
}

/** Loads the page anew. Unsaved work is there again afterwards; if that fails, the user is asked whether to leave it. */
export async function reloadWithProject(store: AppStore): Promise<void> {
  const { loadingState } = store.getState().zorbelGui.projectState;
  if (getIsShowingProject(loadingState) && hasUnsavedWork(store)) {
    try {
      await keepProject(store);
      store.dispatch(setProjectUnchanged());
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
