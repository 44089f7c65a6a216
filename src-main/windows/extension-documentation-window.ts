import { AppWindow } from "./app-window.ts";

/** Documentation that comes with the application. One window shows all of it, one page at a time. */
export class ExtensionDocumentationWindow extends AppWindow {
  private constructor(file: string) {
    super({ kind: "documentation", address: `pq-extensions://./${file}`, size: { width: 650, height: 700 } });
  }

  static async showPage(file: string): Promise<void> {
    for (const window of AppWindow.list(ExtensionDocumentationWindow)) {
      await window.shellWindow.showPage(`pq-extensions://./${file}`);
      return window.show();
    }
    await new ExtensionDocumentationWindow(file).open();
  }

  protected operations() {
    return {};
  }
}
