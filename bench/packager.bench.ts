import { randomBytes } from "node:crypto";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { chromium } from "playwright-core";
import { type PackageResult, Packager } from "#packager/engine/packager.ts";
import { downloadProject } from "#packager/engine/project/index.ts";
import { installTestAdapter } from "#packager/testing/adapter.ts";
import { provideBuiltScripts } from "#packager/testing/assets.ts";
import { drawing, projectFile } from "#packager/testing/project.ts";
import { joinPieces, packArchive } from "#runtime/serialise/index.ts";
import { drawingId } from "#runtime/testing/build.ts";
import { compare, median } from "./run.ts";

async function build(file: Uint8Array, target: Packager["options"]["target"] = "html"): Promise<PackageResult> {
  const packager = new Packager();
  packager.project = await downloadProject(file);
  packager.options.target = target;
  return packager.package();
}

/** Ten sounds of 4 MB that hardly shrink, and ten of 1 MB that do. */
function largeFiles(): Record<string, Uint8Array> {
  const files: Record<string, Uint8Array> = { [`${drawingId}.svg`]: new TextEncoder().encode(drawing) };
  for (let i = 0; i < 10; i++) {
    files[`${i}.mp3`] = randomBytes(4 << 20);
    files[`${i}.wav`] = Uint8Array.from({ length: 1 << 20 }, (_, at) => (at % 97) * (i + 1) + ((at * 7919) % 5));
  }
  return files;
}

/** Packaging a large project against putting its files into an archive, and how soon a packaged page plays. */
export default async function run(): Promise<void> {
  provideBuiltScripts();
  installTestAdapter();
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-bench-"));
  try {
    const small = await build(await projectFile({ Pip: {} }));
    console.log(`an empty project as a page: ${Math.round(small.data.length / 1000)} kB, goal 700`);
    const files = largeFiles();
    const file = await projectFile({ Pip: {} }, undefined, files);
    for (const target of ["html", "zip"] as const) {
      await compare(`packaging 50 MB as ${target}, against copying them into an archive`, {
        ours: () => build(file, target),
        // Copies, since what is known about the bytes of a file is kept with them.
        reference: async () =>
          joinPieces(await packArchive(Object.entries(files).map(([name, data]) => [name, data.slice()]))),
        goal: 3,
      });
    }

    const page = path.join(folder, "small.html");
    fs.writeFileSync(page, small.data);
    const browser = await chromium.launch({
      executablePath: process.env.PQ_BROWSER ?? "/usr/bin/chromium",
      args: ["--no-sandbox"],
    });
    const times: number[] = [];
    for (let i = 0; i < 7; i++) {
      const tab = await browser.newPage();
      await tab.goto(pathToFileURL(page).href);
      // Nothing has content before the stage does: the loading screen has but a bar. Until then only this runs beside the
      // page; the search for an element would bring a large script along.
      times.push(
        await tab.evaluate(
          () =>
            new Promise<number>((resolve) => {
              const find = (list: PerformanceObserverEntryList) => {
                const [first] = list.getEntriesByName("first-contentful-paint");
                if (first) resolve(first.startTime);
              };
              new PerformanceObserver(find).observe({ type: "paint", buffered: true });
            }),
        ),
      );
      await tab.close();
    }
    await browser.close();
    console.log(`first frame of a packaged page: ${Math.round(median(times))} ms, goal 500`);
  } finally {
    fs.rmSync(folder, { recursive: true });
  }
}
