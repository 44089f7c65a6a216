/** Offers the file to the user, who is asked for a place. The address may be given up right afterwards. */
export function downloadURL(name: string, url: string): void {
  const link = document.createElement("a");
  Object.assign(link, { href: url, download: name });
  document.body.append(link);
  link.click();
  link.remove();
}
