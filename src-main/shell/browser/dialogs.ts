import type { MessageBoxOptions, SaveDialogOptions, ShellOptions, ShellWindow } from "../types.ts";
import type { BrowserShell } from "./index.ts";

export class Dialogs {
  constructor(
    private readonly shell: BrowserShell,
    private readonly options: ShellOptions,
  ) {}
  async showMessageBox(_options: MessageBoxOptions): Promise<number> {
    return 0;
  }
  async showOpenDialog(_options: { over: ShellWindow; extensions: string[] }): Promise<string | null> {
    return null;
  }
  async showSaveDialog(_options: SaveDialogOptions): Promise<string | null> {
    return null;
  }
}
