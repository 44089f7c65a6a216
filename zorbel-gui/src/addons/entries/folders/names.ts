const SEPARATOR = "//";

/** "Animals//Cat" is the item "Cat" in the folder "Animals". */
export function getFolderFromName(name: string): string | null {
  const end = name.indexOf(SEPARATOR);
  return end > 0 ? name.slice(0, end) : null;
}

export function getNameWithoutFolder(name: string): string {
  const end = name.indexOf(SEPARATOR);
  return end > 0 ? name.slice(end + SEPARATOR.length) : name;
}

/** Without a folder, or with an empty text for it, the item is in none. */
export function setFolderOfName(name: string, folder: string | null): string {
  const ownName = getNameWithoutFolder(name);
  return folder ? folder + SEPARATOR + ownName : ownName;
}

/** "a/" would be read again as "a". */
export const isValidFolderName = (text: string): boolean => !text.includes(SEPARATOR) && !text.endsWith("/");
