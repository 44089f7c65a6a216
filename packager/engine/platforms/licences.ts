import { escapeXml } from "#runtime/util/xml.ts";
import { APP_NAME, COPYRIGHT_NOTICE, WEBSITE } from "../../brand.ts";

export interface LicenceEntry {
  title: string;
  homepage: string | null;
  license: string;
}

export const packagerLicence: LicenceEntry = { title: APP_NAME, homepage: WEBSITE, license: COPYRIGHT_NOTICE };

/** Goes at the end of the page in which a desktop runtime lists its own licences, and looks like it. */
export function buildLicensePage(entries: readonly LicenceEntry[]): string {
  const blocks = entries.map(
    ({ homepage, license, title }, i) => `
<div class="product">
<span class="title">${escapeXml(title)}</span>
${homepage ? `<span class="homepage"><a href="${escapeXml(homepage)}">homepage</a></span>` : ""}
<input type="checkbox" hidden id="q5-${i}">
<label class="show" for="q5-${i}" tabindex="0"></label>
<div class="licence">
<pre>${escapeXml(license)}</pre>
</div>
</div>
`,
  );
  return `<style>body { font-family: sans-serif; }</style><h2>The following entries were added by the ${escapeXml(APP_NAME)}</h2>${blocks.join("\n")}`;
}
