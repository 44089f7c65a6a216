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

/** The extensions that the page loads at its start; those from the net are put into it. */
export async function generateExtensionURLs(
  { bakeExtensions, extensions, extensionsPrivateZorbelContext: isPrivate }: PackagingOptions,
  report: (progress: number) => void,
): Promise<string[]> {
  const isEmbedded = (url: string) => (bakeExtensions || isPrivate) && isRemote(url);
  const urls = extensions.filter((url) => !isEmbedded(url));
  const embedded = extensions.filter(isEmbedded);
  for (const [i, url] of embedded.entries()) {
    report(i / embedded.length);
    try {
      const source = await getAdapter().fetchExtensionScript(url, { wrap: !isPrivate });
      urls.push(`data:text/javascript;,${encodeURIComponent(source)}`);
    } catch (error) {
      if (isPrivate) {
        throw new Error(`Private Zorbel context mode could not embed extension source: ${url}`, { cause: error });
      }
      console.warn("Could not bake extension", url, error);
      urls.push(url);
    }
  }
  if (embedded.length > 0) report(1);
  return urls;
}
