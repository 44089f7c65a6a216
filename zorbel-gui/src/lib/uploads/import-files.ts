import { TooLargeError } from "#runtime/serialise/index.ts";
import { closeAlertWithId, showAlertWithTimeout, showStandardAlert } from "../../reducers/alerts.ts";
import type { AppStore } from "../../reducers/store.ts";
import { guiLog } from "../log.ts";

export interface ImportedFile {
  data: Uint8Array<ArrayBuffer>;
  /** Its MIME type; empty when the system does not know it. */
  type: string;
  /** The file's name up to its first point. */
  name: string;
}

/** Add-ons may make the files one by one while they are asked for. */
export type GivenFiles = Iterable<File> | AsyncIterable<File>;

/** The alert that stands while files are read. */
export const IMPORTING = "importingAsset";
const FAILURE = "pqImportError";
const TOO_LARGE = "pqImportTooLarge";

/**
 * Reads files one after another and hands each on, under a notice, until another project is opened. Those that fail are
 * named at the end.
 */
export async function importFiles(
  files: GivenFiles,
  { dispatch, getState }: AppStore,
  importFile: (file: ImportedFile) => Promise<void>,
): Promise<void> {
  const isStillOpen = getState().zorbelGui.vm.rememberProject();
  const failed: Record<string, string[]> = { [FAILURE]: [], [TOO_LARGE]: [] };
  // What went wrong last time is not about these files.
  for (const alert of Object.keys(failed)) dispatch(closeAlertWithId(alert));
  dispatch(showStandardAlert(IMPORTING));
  try {
    for await (const file of files) {
      try {
        const data = new Uint8Array(await file.arrayBuffer());
        if (!isStillOpen()) break;
        await importFile({ data, type: file.type, name: file.name.split(".")[0] || file.name });
      } catch (error) {
        guiLog.error("A file could not be imported:", file.name, error);
        failed[error instanceof TooLargeError ? TOO_LARGE : FAILURE]!.push(file.name);
      }
    }
  } finally {
    dispatch(closeAlertWithId(IMPORTING));
  }
  for (const [alert, names] of Object.entries(failed)) {
    if (names.length) showAlertWithTimeout(dispatch, alert, names.join(", "));
  }
}
