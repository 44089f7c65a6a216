/** Offers a file to the user as a download. */
export function downloadBlob(fileName: string, blob: Blob): void {
  const link = document.createElement("a");
  const address = URL.createObjectURL(blob);
  link.href = address;
  link.download = fileName;
  link.type = blob.type;
  link.style.display = "none";
  document.body.append(link);
  link.click();
  // The download may begin a little later than the click.
  setTimeout(() => {
    link.remove();
    URL.revokeObjectURL(address);
  }, 1000);
}

export type DownloadOutcome = "saved" | "cancelled";

let watchNextDownload: (() => Promise<DownloadOutcome>) | null = null;

/** A host that can tell how the next download of this page ends says so here. */
export function setDownloadWatcher(watch: typeof watchNextDownload): void {
  watchNextDownload = watch;
}

/** Offers a file and waits until the user has it. A browser does not tell: there every offer counts as saved. */
export async function deliverBlob(fileName: string, blob: Blob): Promise<DownloadOutcome> {
  const outcome = watchNextDownload?.() ?? "saved";
  downloadBlob(fileName, blob);
  return outcome;
}
