/*
 * Starts the page of add-on settings. Language, direction, title and colours are set on the
 * document first, then the app is rendered into the element "app". Exported settings leave the
 * page through the host, as JSON text.
 */
import { createRoot } from "react-dom/client";
import type { AddonsHost } from "#bridge/types.ts";
import { APP_NAME } from "#distribution/product.ts";
import { AddonSettingsApp } from "#gui/addons/settings/addon-settings-app.tsx";
import { settingsPageLocale, text } from "#gui/addons/settings/texts.ts";
import { isRtlLocale } from "#gui/lib/locales/locale-names.ts";
import { detectTheme } from "#gui/lib/themes/detect.ts";
import { applyGuiColors } from "#gui/lib/themes/gui-helpers.ts";
import { submitOpenFields } from "#widgets/fields/index.ts";
import { ErrorContainerHOC } from "./error-container-hoc.tsx";
import { prompt } from "./prompt/prompt.ts";

/**
 * The cast by way of `unknown` turns off type checks: the compiler won't notice if `pqHost` lacks
 * `exportSettings`.
 */
const host = window.pqHost as unknown as AddonsHost;
const Page = ErrorContainerHOC(AddonSettingsApp);

document.documentElement.lang = settingsPageLocale;
document.documentElement.dir = isRtlLocale(settingsPageLocale) ? "rtl" : "ltr";
document.title = `${text("title")} - ${APP_NAME}`;
/**
 * Detected once, so that the document's colours and the app start from the same theme.
 */
const theme = detectTheme();
applyGuiColors(theme);
// As in the editor: the page's own prompt blocks the whole window.
window.prompt = prompt as unknown as typeof window.prompt;
document.body.classList.add("pq-loaded");
// Whoever has typed a value may close the window right away.
window.addEventListener("beforeunload", submitOpenFields);
createRoot(document.getElementById("app")!).render(
  <Page theme={theme} onExportSettings={(settings) => host.exportSettings(JSON.stringify(settings))} />,
);
