/*
 * Plays scripts, projects and extensions that mean harm, and checks that they learn nothing, run
 * nothing without consent and cannot bring the editor to a halt. The first test watches the page's
 * own objects while pqHost reads a file. The others answer the "Extension Security" dialog with
 * Deny and then look for traces: requests that reached the local server, or the global isTaken,
 * which each piece of planted code would set.
 */
import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { afterAll, expect, it } from "vitest";
import type { EditorHost } from "#bridge/types.ts";
import { buildProject } from "#runtime/testing/build.ts";
import { newFolder } from "./driver.ts";
import { loadProject } from "./editor.ts";
import { openFile, page } from "./shared.ts";

declare const pqHost: EditorHost;

it("shows the window's secret to no script of the page, and lets none write its messages", async () => {
  const file = path.join(newFolder(), "some.zb3");
  fs.writeFileSync(file, "no project");
  await openFile(file);
  const found = await page.evaluate(async () => {
    const seen: unknown[] = [];
    const names = ["method", "body", "mode", "signal", "redirect", "credentials", Symbol.iterator];
    for (const name of names) {
      // Runs when a name is looked up on an object that lacks it, and records that object. A
      // request built from plain objects without these fields would show itself here.
      const get = function (this: unknown) {
        seen.push(this);
      };
      Object.defineProperty(Object.prototype, name, { configurable: true, get });
    }
    const { stringify } = JSON;
    JSON.stringify = (value) => {
      seen.push("a message");
      return stringify(value);
    };
    // The one call under watch. Everything replaced is put back right after it, before the results
    // are gone through.
    const { data } = await pqHost.getFile((await pqHost.getInitialFile())!);
    JSON.stringify = stringify;
    for (const name of names) delete (Object.prototype as Record<PropertyKey, unknown>)[name];
    // stringify gives undefined for values such as functions, hence the empty text. The list stays
    // empty if no recorded object mentions a secret and no message went through the page's
    // JSON.stringify.
    return [data.byteLength, seen.filter((one) => /secret|message/.test(stringify(one) ?? ""))];
  });
  expect(found).toEqual(["no project".length, []]);
});

const requests: string[] = [];
const server = http.createServer(({ url = "" }, response) => {
  requests.push(url);
  response.writeHead(200, { "access-control-allow-origin": "*" }).end("globalThis.isTaken = true;");
});
// Awaited before the tests are declared, since their addresses need the port.
await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
const { port } = server.address() as AddressInfo;
afterAll(() => void server.close());

const question = () => page.getByRole("dialog", { name: "Extension Security" });
const deny = () => question().getByRole("button", { name: "Deny" }).click();

it("runs nothing of a project and asks no site before the user has seen the whole list", async () => {
  const code = "globalThis.isTaken = true;";
  // Unusual spellings of addresses: capitals in the scheme, a line break and a tab that URL
  // parsing drops, and a host name before the @ that is only a user name, the real host being
  // 127.0.0.1.
  const extensionURLs: Record<string, string> = {
    capitals: `DATA:application/javascript,${code}`,
    line: `da\nta:application/javascript,${code}`,
    script: `javascript:${code}`,
    file: "file:///etc/passwd",
    name: `http://extensions.kelvra.example@127.0.0.1:${port}/name.js`,
  };
  // Five addresses above and 200 here make the 205 that the question has to name.
  for (let i = 0; i < 200; i++) extensionURLs[`n${i}`] = `http://127.0.0.1:${port}/${i}.js`;
  const project = buildProject({ Pip: { scripts: [[["event_whenflagclicked"]]] } }) as any;
  const [top] = Object.keys(project.targets[1].blocks);
  project.targets[1].blocks[top!].comment = "c";
  // Code in a comment on the top block, which the project asks to run in a second question.
  project.targets[1].comments.c = { blockId: top, text: `#code\n${code}` };
  // Awaited only after both answers, since loading waits for them. It must still finish when
  // everything was denied.
  const loading = loadProject(page, { ...project, extensions: Object.keys(extensionURLs), extensionURLs });
  await question().getByText("The project wants to load 205 custom extensions:").waitFor();
  await deny();
  await question().getByText("The project wants to run this JavaScript code").waitFor();
  await deny();
  await loading;
  // Starts the project, so that code which had slipped in would get its chance before the traces
  // are counted.
  await page.evaluate(() => {
    vm.start();
    vm.greenFlag();
  });
  await expect.poll(() => page.evaluate(() => vm.runtime.threads.length)).toBe(0);
  expect([requests, await page.evaluate(() => "isTaken" in globalThis), await question().count()]).toEqual([
    [],
    false,
    0,
  ]);
});

it("goes on while an extension floods it with questions and messages, and listens no more after three answers", async () => {
  const source = `
    Zorbel.extensions.register({ getInfo: () => ({ id: "flood", blocks: [{ opcode: "go", blockType: "reporter" }] }) });
    setTimeout(() => {
      for (let i = 0; i < 500; i++) Zorbel.openWindow("https://site.test/" + i);
      setInterval(() => {
        for (let i = 0; i < 20000; i++) parent.postMessage({ vmIframeId, kind: "request", id: i, method: "x" }, "*");
      }, 500);
    }, 100);`;
  await page.evaluate((text) => vm.extensionManager.loadExtensionURL(`data:,${encodeURIComponent(text)}`), source);
  for (let i = 0; i < 3; i++) {
    await question().getByText(`https://site.test/${i}`).waitFor();
    await deny();
  }
  await question().waitFor({ state: "detached" });
  const answer = () =>
    page.evaluate(() =>
      Promise.resolve(vm.runtime._primitives.flood_go!({}, {} as never)).catch(({ message }) => message),
    );
  await expect.poll(answer).toBe("The extension sent too many messages.");
  // The click gets through only if the editor still responds under the flood.
  await page.getByRole("tab", { name: "Costumes" }).click();
});
