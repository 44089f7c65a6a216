/*
 * Keeps one window for each data: address, so that asking again for an address already on show
 * brings up its window, whose page then fetches the address through the bridge rather than from
 * the window's own address.
 */
import type { DataPreviewOperations } from "#bridge/types.ts";
import { AppWindow, answers } from "./app-window.ts";

/** Shows what a data: address holds, in a frame that runs no script. */
export class DataPreviewWindow extends AppWindow {
  private constructor(private readonly dataAddress: string) {
    super({ kind: "data-preview", address: "pq-data-preview://./", size: { width: 480, height: 360 } });
  }

  static async showAddress(dataAddress: string): Promise<void> {
    const existing = AppWindow.list(DataPreviewWindow).find((window) => window.dataAddress === dataAddress);
    await (existing ?? new DataPreviewWindow(dataAddress)).show();
  }

  protected operations() {
    return answers<DataPreviewOperations>({ getAddress: () => this.dataAddress });
  }
}
