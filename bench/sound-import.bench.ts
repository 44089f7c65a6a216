import fs from "node:fs";
import path from "node:path";
import type { Page } from "playwright-core";
import { newFolder } from "../e2e/driver.ts";
import { openEditor } from "../e2e/editor.ts";
import { report } from "./run.ts";

const SECONDS = 600;

/** Silence in stereo: unpacked it is as large as music. */
function longMp3(): Buffer {
  const frame = Buffer.alloc(417);
  frame.set([0xff, 0xfb, 0x90, 0x64]);
  return Buffer.concat(Array(Math.ceil((SECONDS * 44_100) / 1152)).fill(frame));
}

/** How long the window stands still at worst while a long MP3 file is imported and opens in the sound editor. */
export default async function run(): Promise<void> {
  const { app, page } = await openEditor();
  try {
    // A file of the disk: the page would have to unpack one that the test hands over.
    const file = path.join(newFolder(), "long.mp3");
    fs.writeFileSync(file, longMp3());
    await page.getByRole("tab", { name: "Sounds" }).click();
    await page.getByText("0.00 / ").waitFor();
    const input = page.locator('[class*="selector_wrapper"] input[type=file]');
    const ours = await longestPause(page, async () => {
      await input.setInputFiles(file);
      await page.getByText("/ 10:0").waitFor();
      // The waveform follows.
      await page.waitForTimeout(2000);
    });
    const reference = await longestPause(page, () =>
      page.evaluate(async () => {
        const { data } = vm.editingTarget!.getSounds().at(-1)!.asset!;
        await new AudioContext().decodeAudioData(data.slice().buffer as ArrayBuffer);
      }),
    );
    report("the longest pause in importing ten minutes of MP3, against the browser's own", {
      ours,
      reference,
      goal: 2,
    });
  } finally {
    await app.stop();
  }
}

async function longestPause(page: Page, act: () => Promise<unknown>): Promise<number> {
  const watch = await page.evaluateHandle(() => {
    const pauses = { longest: 0 };
    let last = performance.now();
    const timer = setInterval(() => {
      const now = performance.now();
      pauses.longest = Math.max(pauses.longest, now - last);
      last = now;
    }, 4);
    return { pauses, timer };
  });
  await act();
  return watch.evaluate(({ pauses, timer }) => {
    clearInterval(timer);
    return pauses.longest;
  });
}
