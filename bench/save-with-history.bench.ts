import { randomBytes } from "node:crypto";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Page } from "playwright-core";
import { buildProject } from "#runtime/testing/build.ts";
import { type App, startApp } from "../e2e/driver.ts";
import { projectShown } from "../e2e/editor.ts";
import { compare } from "./run.ts";

interface Sizes {
  /** Megabytes of sounds. */
  sounds: number;
  /** Megabytes in the git folder, which become a third more as text. */
  history: number;
}

const apps: App[] = [];

/** A window whose project has a file, as if it had been worked on for long. */
async function openProject(folder: string, { sounds, history }: Sizes): Promise<Page> {
  const entries = Array.from({ length: history * 32 }, (_, i) => ({
    path: `.git/objects/${i}`,
    encoding: "base64",
    data: randomBytes(32 * 1024).toString("base64"),
  }));
  const git = history > 0 ? { version: 1, repoDir: "/repo", entries } : undefined;
  const file = path.join(folder, `${sounds} and ${history}.zb3`);
  const meta = { semver: "3.0.0", platform: { name: "Kelvra Desktop", git } };
  fs.writeFileSync(file, JSON.stringify({ ...buildProject({ Pip: {} }), meta }));
  const app = await startApp({ args: [file] });
  apps.push(app);
  const page = await app.window("pq-editor://./editor");
  await projectShown(page);
  await page.evaluate((count) => {
    const list: object[] = vm.runtime.targets[1].getSounds();
    for (let i = 0; i < count; i++) {
      const data = new Uint8Array(1 << 20);
      for (let start = 0; start < data.length; start += 65536)
        crypto.getRandomValues(data.subarray(start, start + 65536));
      const assetId = String(i);
      list.push({ name: assetId, assetId, md5ext: `${i}.mp3`, dataFormat: "mp3", asset: { assetId, data } });
    }
  }, sounds);
  return page;
}

async function save(page: Page): Promise<void> {
  await page.evaluate(() => vm.runtime.emitProjectChanged());
  await page.keyboard.press("Control+s");
  await page.waitForFunction(() => !AppStateStore.getState().zorbelGui.projectChanged);
}

/** Saving in the real application, with histories that are small and large beside the project. */
export default async function run(): Promise<void> {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-bench-"));
  try {
    const plain = await openProject(folder, { sounds: 100, history: 0 });
    for (const sizes of [
      { sounds: 100, history: 10 },
      { sounds: 25, history: 56 },
    ]) {
      const page = await openProject(folder, sizes);
      await compare(`saving ${sizes.sounds} MB with a history of ${sizes.history} MB, against 100 MB without`, {
        ours: () => save(page),
        reference: () => save(plain),
        goal: 1.2,
      });
    }
  } finally {
    for (const app of apps) await app.stop();
    fs.rmSync(folder, { recursive: true });
  }
}
