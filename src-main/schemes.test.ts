/*
 * Runs `handleScheme` against a real temporary folder, with a secret file lying next to the served
 * one and a link that points to it, and compares the status codes.
 */
import fs from "node:fs/promises";
import os from "node:os";
import path from "node:path";
import { expect, test } from "vitest";
import { handleScheme, schemes } from "./schemes.ts";

test("a scheme serves the files of its folder and nothing beside it", async () => {
  const root = await fs.mkdtemp(path.join(os.tmpdir(), "scheme-"));
  await fs.mkdir(path.join(root, "pages"));
  await fs.writeFile(path.join(root, "secret.txt"), "secret");
  await fs.writeFile(path.join(root, "pages/editor.html"), "page");
  await fs.symlink("../secret.txt", path.join(root, "pages/link.txt"));
  // The handler looks schemes up at each request, so an entry added here is served like the
  // built-in ones.
  schemes["pq-try"] = { folder: path.join(root, "pages"), policy: "default-src 'none'" };
  const status = async (url: string) =>
    (await handleScheme("pq-try", { url: `pq-try://.${url}`, method: "GET", headers: {} })).status;

  for (const url of ["/editor", "/editor.html", "/editor?project_url=/../secret.txt", "/editor#/secret.txt"]) {
    // The address is compared along with the status, so a failure shows which one it was.
    expect([url, await status(url)]).toEqual([url, 200]);
  }
  // These fail at different points: `/%` cannot be decoded, `%00` becomes a null character, `/`
  // asks for an `index.html` that was not made, and the link resolves to a file outside `pages`.
  const others = ["/../secret.txt", "/%2e%2e%2fsecret.txt", "/..%5csecret.txt", "/link.txt", "/", "/%", "/a%00.html"];
  for (const url of others) expect([url, await status(url)]).toEqual([url, 404]);
});
