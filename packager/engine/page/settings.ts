/*
 * Builds the settings object that a packaged page starts with. The colours are settled first, each
 * checked and replaced by the default where it is none; accent and foreground then go into the
 * settings, while the full set also serves the style sheet and the window scripts. Options are
 * copied by a list of names, so the rest of the packaging options do not travel along wholesale.
 */
import { addresses } from "#distribution/product.ts";
import { makePageOptions, type PageOptions, type PageSettings } from "#runtime/packaged/settings.ts";
import { isColour } from "../colours.ts";
import { DEFAULT_OPTIONS, type PackagingOptions } from "../options.ts";
import type { PageContent } from "./page.ts";

/** The colours of the options; one that is none gives way to the usual one. */
export function coloursOf(options: PackagingOptions) {
  const usual = DEFAULT_OPTIONS();
  const pick = <Name extends string>(chosen: Record<Name, string>, fallback: Record<Name, string>, name: Name) =>
    isColour(chosen[name]) ? chosen[name] : fallback[name];
  return {
    background: pick(options.appearance, usual.appearance, "background"),
    foreground: pick(options.appearance, usual.appearance, "foreground"),
    accent: pick(options.appearance, usual.appearance, "accent"),
    variable: pick(options.monitors, usual.monitors, "variableColor"),
    list: pick(options.monitors, usual.monitors, "listColor"),
  };
}

/** What the extra script of the page may do. */
export const getAddonOptions = ({ chunks, cloudVariables, controls }: PackagingOptions) => ({
  gamepad: chunks.gamepad,
  pointerlock: chunks.pointerlock,
  specialCloudBehaviors: cloudVariables.specialCloudBehaviors,
  unsafeCloudBehaviors: cloudVariables.unsafeCloudBehaviors,
  pause: controls.pause.enabled,
});

/**
 * The keys of a freshly made default object decide what pageSettings copies, so an option reaches
 * the page's `options` only once makePageOptions knows it.
 */
const pageOptionNames = Object.keys(makePageOptions()) as (keyof PageOptions)[];

export function pageSettings(
  options: PackagingOptions,
  { allowedCode, extensions, place: project }: Pick<PageContent, "allowedCode" | "extensions" | "place">,
): PageSettings {
  const { accent, foreground } = coloursOf(options);
  // The first built-in server stands for the whole list: choosing it hands over all of
  // `addresses.cloudServers`, while another host goes through alone.
  const { cloudHost } = options.cloudVariables;
  return {
    options: Object.fromEntries(pageOptionNames.map((name) => [name, options[name]])) as PageOptions,
    colours: { accent, foreground },
    cloudHosts: cloudHost === addresses.cloudServers[0] ? addresses.cloudServers : cloudHost,
    addons: getAddonOptions(options),
    extensions: extensions.urls,
    extensionScripts: extensions.scripts,
    allowedCode,
    customScript: options.custom.js,
    project,
  };
}
