import type { JudgedCode } from "#packager/engine/project/index.ts";
import { moveSettings, unsavedProject } from "./kept-settings.ts";

interface ImportedFile {
  name: string;
  data: BlobPart;
  judgedCode?: JudgedCode;
  unsavedId?: string;
  hasFile?: boolean;
}

declare global {
  /** In the desktop application: the project of the editor window that opened this one. */
  var GlobalPackagerImporter: (() => Promise<ImportedFile>) | undefined;
}

export interface ImportListener {
  onStartImporting(): void;
  onFinishImporting(file: File): void;
  onCancelImporting(): void;
}

const imported = new WeakMap<File, Omit<ImportedFile, "name" | "data">>();

/** What the user has said in the editor about code in the project's comments. */
export const judgedCodeOf = (file: File): JudgedCode => imported.get(file)?.judgedCode ?? [];

/** By which the settings of the file's project are found again. What was chosen before its first save goes along. */
export async function findSettings(file: File): Promise<string> {
  const { hasFile, unsavedId } = imported.get(file) ?? {};
  const saved = `@${file.name}`;
  if (unsavedId === undefined) return saved;
  const unsaved = unsavedProject(unsavedId);
  if (!hasFile) return unsaved;
  await moveSettings(unsaved, saved).catch((error) => console.warn("Settings were not taken along", error));
  return saved;
}

function toFile({ data, name, ...rest }: ImportedFile): File {
  const file = new File([data], name || "Untitled");
  imported.set(file, rest);
  return file;
}

/** Takes a project that another window hands over, if there is one. */
export function listenForImport(listener: ImportListener): void {
  if (typeof globalThis.GlobalPackagerImporter === "function") {
    listener.onStartImporting();
    globalThis.GlobalPackagerImporter().then(
      (file) => listener.onFinishImporting(toFile(file)),
      () => listener.onCancelImporting(),
    );
    return;
  }
  const origin = new URLSearchParams(location.search).get("import_from");
  if (origin !== null) listenToPartner(origin, listener);
}

/** A page on the web may open or hold this one, and send its project in messages. */
function listenToPartner(origin: string, listener: ImportListener): void {
  if (!/^https?:/.test(origin)) {
    console.warn("Import ignored: invalid origin");
    return;
  }
  const partner: Window | null = window.opener ?? window.parent;
  if (!partner || partner === window) {
    console.warn("Import ignored: cannot find parent window or opener");
    return;
  }
  let isStarted = false;
  const handle = ({ data, origin: sender }: MessageEvent) => {
    const message = sender === origin ? data?.q5 : undefined;
    if (!message) return;
    if (!isStarted) {
      isStarted = message.type === "start-import";
      if (isStarted) listener.onStartImporting();
    } else if (message.type === "finish-import" || message.type === "cancel-import") {
      removeEventListener("message", handle);
      if (message.type === "finish-import")
        listener.onFinishImporting(toFile({ data: message.data, name: message.name }));
      else listener.onCancelImporting();
    }
  };
  addEventListener("message", handle);
  try {
    partner.postMessage({ q5: { type: "ready-for-import" } }, origin);
  } catch (error) {
    console.warn("Cannot post message", error);
  }
}
