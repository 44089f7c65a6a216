/*
 * Opens the about page in a small window and answers its one call with the application's version
 * and distribution, the system, and the program that shows the windows.
 */
import os from "node:os";
import type { AboutOperations } from "#bridge/types.ts";
import { distribution } from "../command-line.ts";
import { version } from "../paths.ts";
import { answers } from "./app-window.ts";
import { SmallWindow } from "./small-window.ts";

export class AboutWindow extends SmallWindow {
  constructor() {
    super("about");
  }

  protected override operations() {
    return answers<AboutOperations>({
      getInfo: () => ({
        version,
        distribution,
        platform: `${os.type()} ${os.release()} (${process.arch})`,
        browser: this.shell.description,
      }),
    });
  }
}
