/*
 * Lets the settings page read and change two user settings, open the data folder and restart the
 * application, checking each change against a fixed table of values before it is stored.
 */
import type { DesktopSettingsOperations, UserSettings } from "#bridge/types.ts";
import { addresses } from "#distribution/product.ts";
import { openFolder } from "../external.ts";
import { dataFolder } from "../paths.ts";
import { settings } from "../settings.ts";
import { answers } from "./app-window.ts";
import { SmallWindow } from "./small-window.ts";

/** What each user setting may be set to. */
const choices: { [Name in keyof UserSettings]: UserSettings[Name][] } = {
  graphicsAcceleration: [true, false],
  updateChecker: ["stable", "unstable", "security", "never"],
};

export class DesktopSettingsWindow extends SmallWindow {
  /** Ends the application and starts it again, if every window lets go. */
  static restart: () => unknown = () => {};

  constructor() {
    super("desktop-settings");
  }

  protected override operations() {
    return answers<DesktopSettingsOperations>({
      getSettings: () => ({
        graphicsAcceleration: settings.get("graphicsAcceleration"),
        updateChecker: settings.get("updateChecker"),
        hasUpdates: addresses.versions !== null,
      }),
      setSetting: async (name, value) => {
        // The types do not bind a page at run time. `hasOwn` keeps out inherited names such as
        // "toString", and `includes` compares strictly, so the text "true" is refused where the
        // boolean would pass.
        if (!Object.hasOwn(choices, name) || !(choices[name] as unknown[]).includes(value)) {
          throw new Error(`No such setting: ${name}`);
        }
        await settings.set(name, value as never);
      },
      openDataFolder: () => openFolder(dataFolder),
      // Looks the function up at each call, so one assigned to the class later is the one that
      // runs.
      restart: () => void DesktopSettingsWindow.restart(),
    });
  }
}
