/*
 * Checks which addresses openExternal hands to the system and in what form, with spawn replaced so
 * that no program starts.
 */
import { spawn } from "node:child_process";
import { expect, test, vi } from "vitest";
import { openExternal } from "./external.ts";

// Vitest moves this above the imports, so external.ts already gets the fake. The returned child
// has just the two methods that are called on it.
vi.mock("node:child_process", () => ({ spawn: vi.fn(() => ({ on() {}, unref() {} })) }));

test.each([
  ["https://site.example/a b", "https://site.example/a%20b"],
  ["HTTP://site.example", "http://site.example/"],
  ["mailto:me@site.example", "mailto:me@site.example"],
  // What else a system opens runs programs or reads files.
  ["file:///bin/sh", null],
  ["smb://site.example/share/run.exe", null],
  ["javascript:alert(1)", null],
  ["/bin/sh", null],
  ["--version", null],
])("%s goes to the system as %j", (url, handedOver) => {
  // The rows share one mock, so calls of the row before would be counted too.
  vi.mocked(spawn).mockClear();
  expect(openExternal(url)).toBe(handedOver !== null);
  // The target is the last argument on every platform, so the check does not depend on the system
  // it runs on. An empty list proves that a refused address started nothing.
  expect(vi.mocked(spawn).mock.calls.map(([, args]) => args.at(-1))).toEqual(handedOver === null ? [] : [handedOver]);
});
