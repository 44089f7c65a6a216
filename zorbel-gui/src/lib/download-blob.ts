/** Offers a file to the user as a download. */
export function downloadBlob(fileName: string, blob: Blob): void {
  const link = document.createElement("a");
  const address = URL.createObjectURL(blob);
  link.href = address;
  link.download = fileName;
  link.style.display = "none";
  document.body.append(link);
  link.click();
  // The download may begin a little later than the click.
  setTimeout(() => {
    link.remove();
    URL.revokeObjectURL(address);
  }, 1000);
}
