/*
 * Opens the add-ons page, if wanted with a search already in it, and saves the settings that the
 * page hands over as text to a file the user chooses. `show` is the way in, since the constructor
 * is private, and it leaves the one-window rule to `showOnly`.
 */
import os from "node:os";
import path from "node:path";
import type { AddonsOperations } from "#bridge/types.ts";
import { APP_NAME } from "#distribution/product.ts";
import { writeFileAtomic } from "../atomic-write.ts";
import { translate } from "../l10n/index.ts";
import { settings } from "../settings.ts";
import { explainWriteError } from "../write-problems.ts";
import { AppWindow, answers } from "./app-window.ts";

/** The page that lists the add-ons, with their switches and settings. */
export class AddonsWindow extends AppWindow {
  private constructor(search: string | null) {
    // The locale goes into the query and the search into the fragment, encoded so that a "#" or
    // "&" in it stays part of the search.
    const query = new URLSearchParams({ locale: settings.get("locale") });
    super({
      kind: "addons",
      address: `pq-editor://./addons?${query}${search === null ? "" : `#${encodeURIComponent(search)}`}`,
      size: { width: 700, height: 650 },
      title: `${translate("addon-settings.title")} - ${APP_NAME}`,
      fixedTitle: true,
      background: "#111111",
    });
  }

  /** A search begins in a window of its own, which takes the place of those before. */
  static async show(search: string | null): Promise<void> {
    const former = search === null ? [] : AppWindow.list(AddonsWindow);
    // Waits for the former windows, because `showOnly` would bring forward one that is still
    // listed and never create the window with the new search.
    await Promise.all(former.map((window) => window.close()));
    await AppWindow.showOnly(AddonsWindow, () => new AddonsWindow(search));
  }

  protected operations() {
    return answers<AddonsOperations>({
      exportSettings: async (text) => {
        const place = await this.shell.showSaveDialog({
          over: this.shellWindow,
          title: translate("addon-settings.title"),
          folder: path.join(os.homedir(), "Downloads"),
          fileName: "pellora-addon-settings.json",
          fileType: { name: "JSON", extension: "json" },
        });
        // Null means that no place was chosen: nothing is written and the call ends without an
        // error.
        if (place === null) return;
        // The page shows the reason.
        await writeFileAtomic(place, String(text)).catch((error) => {
          throw explainWriteError(error);
        });
      },
    });
  }
}
