import fs from "node:fs";
import path from "node:path";
import { expect, it } from "vitest";
import type { EditorHost } from "#bridge/types.ts";
import { newFolder } from "./driver.ts";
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
    const { data } = await pqHost.getFile((await pqHost.getInitialFile())!);
    JSON.stringify = stringify;
    for (const name of names) delete (Object.prototype as Record<PropertyKey, unknown>)[name];
    return [data.byteLength, seen.filter((one) => /secret|message/.test(stringify(one) ?? ""))];
  });
  expect(found).toEqual(["no project".length, []]);
});
