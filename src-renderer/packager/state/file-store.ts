import { type Readable, writable } from "svelte/store";
import { LocalDatabase } from "#packager/engine/assets/local-database.ts";

const database = new LocalDatabase("q5-local-settings", 1, "blobs");

/** Older entries hold a file, newer ones its bytes. */
interface Entry {
  id: string;
  data: ArrayBuffer | Blob;
  type?: string;
  name?: string;
}

async function read(id: string): Promise<File | null> {
  const entry = (await database.run("readonly", (store) => store.get(id))) as Entry | undefined;
  if (!entry) return null;
  const { data, name = (data as File).name ?? "", type = (data as File).type ?? "" } = entry;
  return new File([data], name, { type });
}

async function write(id: string, file: File | null): Promise<void> {
  const data = await file?.arrayBuffer();
  await database.run("readwrite", async (store) => {
    if (file) await store.put!({ id, data, type: file.type, name: file.name });
    else await store.delete!(id);
  });
}

export async function moveFile(from: string, to: string): Promise<void> {
  await write(to, await read(from));
  await write(from, null);
}

export interface FileStore extends Readable<File | null> {
  set(file: File | null): void;
}

/** A file that the user chose for this project, also the last time. What is chosen now counts more than what was kept. */
export function fileStore(id: string | (() => string)): FileStore {
  const idNow = () => (typeof id === "string" ? id : id());
  const { set, subscribe } = writable<File | null>(null);
  let isChosen = false;
  let saving = Promise.resolve();
  read(idNow()).then(
    (file) => {
      if (!isChosen && file) set(file);
    },
    (error) => console.warn("A file of the settings could not be read", error),
  );
  return {
    subscribe,
    set(file) {
      isChosen = true;
      set(file);
      // One after another, or an older choice could be written last.
      saving = saving.then(() => write(idNow(), file)).catch((error) => console.warn("A file was not kept", error));
    },
  };
}
