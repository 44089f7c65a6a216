/*
 * Tells the user of a newer version and offers to fetch it, skip it or wait, closing the window
 * after each choice.
 */
import type { UpdateOperations } from "#bridge/types.ts";
import { addresses } from "#distribution/product.ts";
import { openExternal } from "../external.ts";
import { version } from "../paths.ts";
import { settings } from "../settings.ts";
import { answers } from "./app-window.ts";
import { SmallWindow } from "./small-window.ts";

export interface Update {
  latest: string;
  /** The running version has a known security problem. */
  unsafe: boolean;
}

export class UpdateWindow extends SmallWindow {
  constructor(private readonly update: Update) {
    super("update");
  }

  protected override operations() {
    return answers<UpdateOperations>({
      getInfo: () => ({ current: version, ...this.update }),
      download: async () => {
        // Without a download address the button merely closes the window.
        if (addresses.download) openExternal(addresses.download);
        await this.close();
      },
      ignore: async () => {
        // Stores the version and not just a flag, so the choice is tied to this one release. It is
        // written before the window closes.
        await settings.set("ignoredUpdate", this.update.latest);
        await this.close();
      },
      // Keeps nothing, unlike `ignore`.
      later: async () => void (await this.close()),
    });
  }
}
