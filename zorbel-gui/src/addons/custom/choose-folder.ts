/*
 * Lets the user choose a folder, through the browser's folder dialog where there is one and
 * otherwise through a file field. Both ways give paths that begin with the folder's own name, and
 * a `read` that delivers the file.
 */
import type { PackedFile } from "./read-package.ts";

declare global {
  interface Window {
    showDirectoryPicker?(): Promise<FileSystemDirectoryHandle>;
  }
}

/** Asks for a folder and gives its files. Null when the user wants none. */
export const chooseFolder = (): Promise<PackedFile[] | null> =>
  window.showDirectoryPicker ? pickFolder() : pickFolderByField();

async function pickFolder(): Promise<PackedFile[] | null> {
  try {
    const folder = await window.showDirectoryPicker!();
    return await readDirectory(folder, folder.name);
  } catch (error) {
    // The dialog rejects with this name when the user closes it. Other failures go on to the
    // caller.
    if ((error as Error).name === "AbortError") return null;
    throw error;
  }
}

async function readDirectory(folder: FileSystemDirectoryHandle, path: string): Promise<PackedFile[]> {
  const found: PackedFile[] = [];
  for await (const entry of folder.values()) {
    const inside = `${path}/${entry.name}`;
    // The file is fetched only when `read` is called, so listing a folder loads no contents.
    if (entry.kind === "file") found.push({ path: inside, read: () => (entry as FileSystemFileHandle).getFile() });
    else found.push(...(await readDirectory(entry as FileSystemDirectoryHandle, inside)));
  }
  return found;
}

function pickFolderByField(): Promise<PackedFile[] | null> {
  const field = Object.assign(document.createElement("input"), { type: "file", webkitdirectory: true });
  return new Promise((resolve) => {
    field.addEventListener("cancel", () => resolve(null));
    field.addEventListener("change", () =>
      resolve(
        [...field.files!].map((file) => ({ path: file.webkitRelativePath || file.name, read: async () => file })),
      ),
    );
    // The listeners have to be in place before the dialog opens. The field itself is never put
    // into the page.
    field.click();
  });
}
