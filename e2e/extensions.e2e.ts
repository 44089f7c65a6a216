import http from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, expect, it } from "vitest";
import { buildProject } from "#runtime/testing/build.ts";
import { loadProject } from "./editor.ts";
import { page } from "./shared.ts";

/** Serves what the tests put into `files`. */
const files: Record<string, string> = {};
const requests: string[] = [];
const server = http.createServer(({ url = "" }, response) => {
  requests.push(url);
  response.writeHead(url in files ? 200 : 404, { "access-control-allow-origin": "*" }).end(files[url]);
});
await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
const site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
afterAll(() => void server.close());

const dataAddress = (source: string) => `data:application/javascript,${encodeURIComponent(source)}`;
const category = (id: string) => page.locator(`[data-category-id="${id}"]`);
const dialog = (title: string) => page.getByRole("dialog", { name: title });

/** An extension with a block that reads an address. */
const reader = `Zorbel.extensions.register({
  getInfo: () => ({ id: "reader", name: "Reader", blocks: [{ opcode: "read", blockType: "reporter", text: "read [URL]" }] }),
  read: async ({ URL }) => (await Zorbel.fetch(URL)).text(),
});`;

it("asks before an extension of a project runs, and before it reaches a site for the first time", async () => {
  const project = {
    ...buildProject({ Pip: { scripts: [[["reader_read"]]] } }),
    extensions: ["reader"],
    extensionURLs: { reader: dataAddress(reader) },
  };
  const prompt = dialog("Extension Security");
  const load = async (answer: "Allow" | "Deny") => {
    const loading = loadProject(page, project);
    await prompt.getByText("The project wants to load a custom extension with the code:").waitFor();
    expect(await prompt.locator("textarea").inputValue()).toBe(reader);
    await prompt.getByRole("button", { name: answer }).click();
    await loading;
  };
  await load("Deny");
  expect(await page.evaluate(() => vm.extensionManager.isExtensionLoaded("reader"))).toBe(false);
  await load("Allow");
  await category("reader").waitFor();

  files["/a"] = "first";
  files["/b"] = "second";
  const read = (path: string) =>
    page.evaluate((URL) => vm.runtime._primitives.reader_read!({ URL }, {} as never), site + path);
  const first = read("/a");
  await prompt.getByText(`${site}/a`).waitFor();
  expect(requests).toEqual([]);
  await prompt.getByRole("button", { name: "Allow" }).click();
  expect([await first, await read("/b")]).toEqual(["first", "second"]);
});
