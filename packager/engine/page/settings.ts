import { addresses } from "#distribution/product.ts";
import type { PageSettings, ProjectPlace } from "#runtime/packaged/settings.ts";
import { isColour } from "../colours.ts";
import { DEFAULT_OPTIONS, type PackagingOptions } from "../options.ts";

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

/** The options as the page reads them. */
export function pageSettings(options: PackagingOptions, extensions: string[], project: ProjectPlace): PageSettings {
  const { accent, foreground } = coloursOf(options);
  const { cloudVariables, compiler, controls } = options;
  const { cloudHost, custom, mode } = cloudVariables;
  return {
    stage: { width: options.stageWidth, height: options.stageHeight, resizeMode: options.resizeMode },
    editableLists: options.monitors.editableLists,
    packagedRuntime: options.packagedRuntime,
    username: options.username,
    colours: { accent, foreground },
    cloud: {
      mode,
      hosts: cloudHost === addresses.cloudServers[0] ? addresses.cloudServers : cloudHost,
      projectId: options.projectId,
      custom: mode === "custom" ? custom : {},
    },
    controls: {
      greenFlag: controls.greenFlag.enabled,
      pause: controls.pause.enabled,
      stopAll: controls.stopAll.enabled,
      fullscreen: controls.fullscreen.enabled,
    },
    turbo: options.turbo,
    interpolation: options.interpolation,
    framerate: options.framerate,
    highQualityPen: options.highQualityPen,
    maxTextureDimension: options.maxTextureDimension,
    runtimeOptions: { fencing: options.fencing, miscLimits: options.miscLimits, maxClones: options.maxClones },
    compilerOptions: { enabled: compiler.enabled, warpTimer: compiler.warpTimer },
    addons: getAddonOptions(options),
    extensions,
    isPrivate: options.extensionsPrivateZorbelContext,
    closeWhenStopped: options.closeWhenStopped,
    autoplay: options.autoplay,
    customScript: options.custom.js,
    project,
  };
}
