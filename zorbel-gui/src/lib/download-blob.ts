/** Offers a file to the user as a download. */
export function downloadBlob(fileName: string, blob: Blob): void {
  download(fileName, blob, URL.createObjectURL(blob));
}

function download(fileName: string, blob: Blob, address: string): void {
  const link = document.createElement("a");
  // The browser puts "_" for joiners, as in Persian names and the emoji of families. Hosts find the whole name here.
  link.href = `${address}#${encodeURIComponent(fileName)}`;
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

let nextDownload: ((address: string) => Promise<DownloadOutcome>) | null = null;

/** A host that can tell how the download of an address ends, which is about to begin, says so here. */
export function setDownloadWatcher(watch: typeof nextDownload): void {
  nextDownload = watch;
}

/** Offers a file and waits until the user has it. A browser does not tell: there every offer counts as saved. */
export async function deliverBlob(fileName: string, blob: Blob): Promise<DownloadOutcome> {
  const address = URL.createObjectURL(blob);
  const outcome = nextDownload?.(address) ?? "saved";
  download(fileName, blob, address);
  return outcome;
}
