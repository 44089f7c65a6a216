import { getAdapter } from "../adapter.ts";
import type { PackagingOptions } from "../options.ts";

const isRemote = (url: string): boolean => /^https?:$/.test(protocolOf(url));

function protocolOf(url: string): string {
  try {
    return new URL(url).protocol;
  } catch {
    return "";
  }
}

export interface PageExtensions {
  /** Addresses of all that the page loads at its start. */
  urls: string[];
  /** Scripts that the page holds itself, by their address. */
  scripts: Record<string, string>;
  /** Addresses of those whose scripts were to be in the page and could not be read; it asks for them when it starts. */
  leftOut: string[];
}

/** The extensions that the page loads at its start; scripts from the net are put into it. */
export async function generateExtensionURLs(
  { bakeExtensions, extensions, extensionsPrivateZorbelContext: isPrivate }: PackagingOptions,
  report: (progress: number) => void,
): Promise<PageExtensions> {
  const isEmbedded = (url: string) => (bakeExtensions || isPrivate) && isRemote(url);
  const embedded = extensions.filter(isEmbedded);
  const scripts: [string, string][] = [];
  const leftOut: string[] = [];
  for (const [i, url] of embedded.entries()) {
    report(i / embedded.length);
    try {
      scripts.push([url, await getAdapter().fetchExtensionScript(url, { wrap: !isPrivate })]);
    } catch (error) {
      if (isPrivate) {
        throw new Error(`Private Zorbel context mode could not embed extension source: ${url}`, { cause: error });
      }
      console.warn("Could not bake extension", url, error);
      leftOut.push(url);
    }
  }
  if (embedded.length > 0) report(1);
  const urls = [...extensions.filter((url) => !isEmbedded(url)), ...embedded];
  return { urls, scripts: Object.fromEntries(scripts), leftOut };
}
