/**
 * Empties `folder`, writes the scripts there and resolves to their hash.
 */
export function buildPackaged(root: string, folder: string): Promise<string>;
