/*
 * Imitates the host and the message listener to check that a preview closed early answers a late
 * hello exactly once, with isUnwanted.
 */
import { expect, test, vi } from "vitest";

test("a preview that is given up before its page is there goes as soon as that comes", async () => {
  let hear: (event: object) => void = () => {};
  vi.stubGlobal("addEventListener", (_type: string, listener: typeof hear) => (hear = listener));
  const opened = { close() {}, postMessage: vi.fn() };
  vi.stubGlobal("window", { pqHost: { openPreview: () => opened } });
  // Imported only after the stubs, because the module registers its message listener while it
  // loads.
  const { PreviewWindow } = await import("./preview-window.ts");
  const preview = new PreviewWindow();
  const hello = { data: { preview: "hello" }, source: opened };
  hear(hello);
  expect(opened.postMessage).not.toHaveBeenCalled();
  preview.close();
  hear(hello);
  expect(opened.postMessage).toHaveBeenCalledExactlyOnceWith({ isUnwanted: true }, "*");
});
