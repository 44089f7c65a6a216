/*
 * Starts three instances at once on a socket file that nobody answers: one has to get the lock,
 * the others hand over their command lines.
 */
import fs from "node:fs";
import net from "node:net";
import os from "node:os";
import path from "node:path";
import { expect, it } from "vitest";
import { lockInstance } from "./instance-lock.ts";

it.skipIf(process.platform === "win32")("lets one of several starts go on after a crash", async () => {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "lock-"));
  const crashed = net.createServer();
  await new Promise<void>((resolve) => crashed.listen(path.join(folder, "crashed"), resolve));
  // Closing a server removes the socket at the path it listened on; under its new name the file
  // stays, as after a crash.
  fs.renameSync(path.join(folder, "crashed"), path.join(folder, "instance.sock"));
  await new Promise((resolve) => crashed.close(resolve));

  const taken: string[] = [];
  // push returns the new length, so this accepts every command line.
  const start = (name: string) => lockInstance(folder, [name], "/", ([other]) => taken.push(other!) > 0);
  const locks = await Promise.all(["one", "two", "three"].map(start));
  expect(locks.filter(Boolean)).toHaveLength(1);
  expect(taken).toHaveLength(2);
  locks.find(Boolean)!();
  expect(fs.readdirSync(folder)).toEqual([]);
  fs.rmdirSync(folder);
});
