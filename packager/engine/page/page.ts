import type { ProjectPlace } from "#runtime/packaged/settings.ts";
import { escapeXml } from "#runtime/util/xml.ts";
import { APP_NAME, WEBSITE } from "../../brand.ts";
import { getAdapter } from "../adapter.ts";
import type { PackagingOptions } from "../options.ts";
import { projectChunks, scriptJson } from "./embed.ts";
import type { PageExtensions } from "./extension-urls.ts";
import { coloursOf, pageSettings } from "./settings.ts";
import { pageStyles } from "./styles.ts";

const SECURITY_POLICY = "default-src * 'self' 'unsafe-inline' 'unsafe-eval' data: blob:";

const flag =
  '<svg viewBox="0 0 16 16" xmlns="http://www.w3.org/2000/svg"><path d="M3 2c4-2 6 2 11 0v7c-5 2-7-2-11 0z" fill="#4cbf56" stroke="#45993d" stroke-linejoin="round"/><path d="M3 1v14" stroke="#45993d" stroke-width="2" stroke-linecap="round"/></svg>';

async function generateFavicon({ app }: PackagingOptions): Promise<string> {
  if (!app.icon) return "";
  return `<link rel="icon" href="${escapeXml(await getAdapter().readAsURL(app.icon, "app icon"))}">`;
}

async function loadingScreen({ loadingScreen: { image, imageMode, progressBar, text } }: PackagingOptions) {
  const parts = ["<noscript>Enable JavaScript</noscript>"];
  if (text) parts.push(`<h1 class="loading-text">${escapeXml(text)}</h1>`);
  if (image && imageMode === "normal") {
    const url = await getAdapter().readAsURL(image, "loading-screen");
    parts.push(`<div class="loading-image"><img src="${escapeXml(url)}" alt=""></div>`);
  }
  if (progressBar) {
    parts.push('<div class="progress-bar-outer"><div class="progress-bar-inner" id="loading-inner"></div></div>');
  }
  return parts.join("\n");
}

export interface PageContent {
  extensions: PageExtensions;
  /** Code in the project's comments that may run. */
  allowedCode: readonly string[];
  place: ProjectPlace;
  /** The runtime, when the page is to hold it itself. */
  script: string | null;
  /** The project's file, likewise. */
  project: Uint8Array | null;
  compiled: unknown;
}

/**
 * The page in pieces, so that a large project never is one large text. `report` hears how much of it is in, from 0 to 1.
 */
export async function* renderPage(
  options: PackagingOptions,
  content: PageContent,
  report: (progress: number) => void,
): AsyncGenerator<string | Uint8Array> {
  const { compiled, project, script } = content;
  yield `<!DOCTYPE html>
<!-- Created with ${WEBSITE ?? APP_NAME} -->
<html>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=1.0, user-scalable=no">
<meta http-equiv="Content-Security-Policy" content="${SECURITY_POLICY}">
<title>${escapeXml(options.app.windowTitle)}</title>
<style>${await pageStyles(options)}</style>
<meta name="theme-color" content="${coloursOf(options).background}">
${await generateFavicon(options)}
</head>
<body>
<div id="app"></div>
<div id="launch" class="screen" role="button" tabindex="0" title="Click to start" hidden><div class="green-flag">${flag}</div></div>
<div id="loading" class="screen">
${await loadingScreen(options)}
</div>
<div id="error" class="screen" hidden><h1>Error</h1><details><summary id="error-message"></summary><p id="error-stack"></p></details></div>
`;
  yield script === null ? '<script src="script.js"></script>\n' : `<script>${script}</script>\n`;
  if (compiled) yield `<script type="application/json" id="compiled-project">${scriptJson(compiled)}</script>\n`;
  // The project comes last, so that the page is at work while it arrives.
  yield `<script>Scaffolding.boot(${scriptJson(pageSettings(options, content))});</script>\n`;
  if (project) yield* projectChunks(project, report);
  yield `</body>
</html>
`;
}
