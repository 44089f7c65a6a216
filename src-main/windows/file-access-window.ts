import type { FileAccessOperations } from "#bridge/types.ts";
import { distribution } from "../command-line.ts";
import { answers } from "./app-window.ts";
import { SmallWindow } from "./small-window.ts";

/** Says which file the system would not let the application read. */
export class FileAccessWindow extends SmallWindow {
  constructor(private readonly path: string) {
    super("file-access");
  }

  protected override operations() {
    return answers<FileAccessOperations>({ getInfo: () => ({ path: this.path, distribution }) });
  }
}
