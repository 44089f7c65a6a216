import { randomBytes } from "node:crypto";
import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import os from "node:os";
import path from "node:path";
import { chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, inject, test } from "vitest";
import { openArchive } from "#runtime/serialise/index.ts";
import { call, define, drawingId, get, type SpriteSource, set } from "#runtime/testing/build.ts";
import { makeSound, tone } from "#runtime/testing/sound.ts";
import { plugIn } from "#testing/controller.ts";
import type {} from "#testing/page.ts";
import { installTestAdapter } from "../testing/adapter.ts";
import { provideBuiltScripts } from "../testing/assets.ts";
import { drawing, projectFile } from "../testing/project.ts";
import { type PackageResult, Packager } from "./packager.ts";
import { downloadProject } from "./project/index.ts";

const folder = fs.mkdtempSync(path.join(os.tmpdir(), "packaged-"));
let page: Page;
const errors: string[] = [];

beforeAll(async () => {
  provideBuiltScripts();
  installTestAdapter();
  const browser = await chromium.connect(inject("browser"));
  // Small, since the picture is drawn without a graphics card.
  page = await browser.newPage({ viewport: { width: 480, height: 360 } });
  page.on("pageerror", (error) => errors.push(String(error)));
  // Desktop shells are older than this browser.
  await page.addInitScript(() => {
    for (const name of ["toReversed", "toSorted", "toSpliced", "with"]) delete (Array.prototype as any)[name];
    delete (URL as any).canParse;
  });
});

beforeEach(() => {
  errors.length = 0;
});

afterAll(async () => {
  await page.close();
  fs.rmSync(folder, { recursive: true, force: true });
});

async function build(file: Uint8Array, change: (options: Packager["options"]) => void): Promise<PackageResult> {
  const packager = new Packager();
  packager.project = await downloadProject(file);
  change(packager.options);
  return packager.package();
}

async function openFromDisk(name: string, content: Uint8Array): Promise<void> {
  const file = path.join(folder, name);
  fs.writeFileSync(file, content);
  await page.goto(`file://${file}`);
}

const start = () => page.getByTitle("Click to start").click();
const monitor = (label: string) =>
  page.locator(".sc-monitor-root", { hasText: label }).locator(".sc-monitor-value-color");

const showVariable = (name: string) => ["data_showvariable", { VARIABLE: name }] as [string, Record<string, string>];

/** Two sprites that need each other, a custom block, a clone, a list and a question. */
const game: Record<string, SpriteSource> = {
  Secretive: {
    variables: { hidden: 3 },
    scripts: [
      [define("double %s", ["n"]), set("hidden", ["operator_multiply", { NUM1: get("hidden"), NUM2: 2 }])],
      [
        ["event_whenflagclicked"],
        showVariable("result"),
        call("double %s", 1),
        ["data_addtolist", { LIST: "notes", ITEM: get("hidden") }],
        ["event_broadcast", { BROADCAST_INPUT: "go" }],
      ],
    ],
  },
  Other: {
    scripts: [
      [
        ["event_whenbroadcastreceived", { BROADCAST_OPTION: "go" }],
        ["control_create_clone_of", { CLONE_OPTION: "_myself_" }],
      ],
      [
        ["control_start_as_clone"],
        ["looks_hide"],
        ["sensing_askandwait", { QUESTION: `Name?\n${"And why? ".repeat(300)}` }],
        [
          "data_setvariableto",
          {
            VARIABLE: "result",
            VALUE: [
              "operator_join",
              {
                STRING1: ["sensing_answer"],
                STRING2: ["sensing_of", { OBJECT: "Secretive", PROPERTY: "hidden" }],
              },
            ],
          },
        ],
      ],
    ],
  },
};

test.each([false, true])(
  "a page opened from disk plays its project; compiled and obfuscated: %s",
  async (isCompiled) => {
    const { data } = await build(await projectFile(game), ({ compiler, controls }) => {
      controls.greenFlag.enabled = true;
      compiler.compiledProject = compiler.obfuscateCompiledProject = isCompiled;
      compiler.obfuscateCompiledProjectLevel = "strong";
    });
    await openFromDisk("game.html", data);
    await start();
    await page.locator(".sc-question-input").fill("Ada ");
    // However long it is, it begins on the stage.
    const question = page.locator(".sc-question-text");
    expect((await question.boundingBox())!.y).toBeGreaterThan(0);
    expect(await question.innerText()).toMatch(/^Name\?\nAnd/);
    await page.keyboard.press("Enter");
    await expect.poll(() => monitor("result").textContent()).toBe("Ada 6");
    expect(errors).toEqual([]);
  },
);

test.each([
  [false, undefined],
  [true, undefined],
  [true, { axes: [], buttons: [{ type: "key", high: "b" }] }],
])("controllers press the keys that the project uses or names; compiled: %s, named: %j", async (isCompiled, named) => {
  const scripts = ["space", "b"].map((key) => [
    ["event_whenflagclicked"],
    showVariable(`${key} key`),
    ["control_forever", { SUBSTACK: [set(`${key} key`, ["sensing_keypressed", { KEY_OPTION: key }])] }],
  ]);
  const file = await projectFile({ Pip: { scripts: scripts as any } }, ({ targets }) => {
    if (named) targets[0].comments.keys = { blockId: null, text: `${JSON.stringify(named)} // _gamepad_` };
  });
  const { data } = await build(file, ({ chunks, compiler }) => {
    chunks.gamepad = true;
    compiler.compiledProject = isCompiled;
  });
  await openFromDisk("controller.html", data);
  await start();
  const pad = await plugIn(page);
  const state = () => Promise.all(["space key", "b key"].map((name) => monitor(name).textContent()));
  await pad.press(0);
  await expect.poll(state).toEqual(named ? ["false", "true"] : ["true", "false"]);
  await pad.push(2, 1);
  if (!named) {
    const cursor = page.locator(".za-gamepad-cursor");
    await expect.poll(async () => (await cursor.boundingBox())?.x).toBe(477);
  }
  await pad.unplug();
  await expect.poll(state).toEqual(["false", "false"]);
  expect(errors).toEqual([]);
});

test("cloud variables stay in the browser, and whatever options hold is only text", async () => {
  const evil = `</title></style></script><script>globalThis.isBroken = true</script>'"&`;
  const file = await projectFile(
    {
      Pip: {
        scripts: [
          [
            ["event_whenflagclicked"],
            showVariable("☁ wins"),
            ["data_changevariableby", { VARIABLE: "☁ wins", VALUE: 1 }],
          ],
        ],
      },
    },
    ({ targets }) => {
      targets[0].variables.evil = [`☁ ${evil}`, 0, true];
    },
  );
  const { data, filename } = await build(file, (options) => {
    options.app.windowTitle = evil;
    options.loadingScreen.text = evil;
    options.username = evil;
    options.projectId = evil;
    options.appearance.background = options.monitors.listColor = evil;
    options.custom.css = `body::after { content: "</style><script>globalThis.isBroken = true</script>" }`;
    options.custom.js = `const scaffolding = { vm }; globalThis.fromAuthor = ["</script>", typeof vm]; // The end`;
    options.cloudVariables.mode = "custom";
    options.cloudVariables.custom = { "☁ wins": "local", [`☁ ${evil}`]: "" };
  });
  expect(filename).toBe(`${evil}.html`);
  for (const wins of ["1", "2"]) {
    await openFromDisk("evil.html", data);
    await start();
    await expect.poll(() => monitor("wins").textContent()).toBe(wins);
  }
  expect(await page.title()).toBe(evil);
  expect(await page.evaluate(() => [(globalThis as any).isBroken, (globalThis as any).fromAuthor])).toEqual([
    undefined,
    ["</script>", "object"],
  ]);
  expect(errors).toEqual([]);
});

test("clicks leave the keys to the project, and players change lists that they may change", async () => {
  const count = ["data_changevariableby", { VARIABLE: "presses", VALUE: 1 }] as any;
  const file = await projectFile(
    { Pip: { scripts: [[["event_whenkeypressed", { KEY_OPTION: "space" }], count]] } },
    (json) => {
      json.targets[0].lists.notes = ["notes", ["a", "b"]];
      json.targets[0].comments.size = { text: '{"width":640,"height":320} // _pqconfig_', blockId: null };
      const params = { LIST: "notes" };
      json.monitors.push({
        id: "notes",
        opcode: "data_listcontents",
        mode: "list",
        params,
        visible: true,
        // Hangs over the edge.
        x: 560,
        y: 5,
      });
    },
  );
  const { data } = await build(file, ({ controls, monitors }) => {
    controls.greenFlag.enabled = true;
    Object.assign(monitors, { editableLists: true, listColor: "#00aa00" });
  });
  await openFromDisk("keys.html", data);
  await start();
  const stage = page.locator(".sc-canvas");
  const place = (await stage.boundingBox())!;
  // The project's own size.
  expect(place.width / place.height).toBeCloseTo(2);
  const go = page.getByTitle("Go");
  const clicks = [
    () => stage.click(),
    () => go.click(),
    () => go.press("Enter"),
    () => go.press("Space"),
    () => page.getByText("length 2").click(),
  ];
  const read = (name: string) =>
    page.evaluate((wanted) => {
      const { variables } = (globalThis as any).vm.runtime.getTargetForStage();
      return Object.values<any>(variables).find((variable) => variable.name === wanted).value;
    }, name);
  for (const [i, click] of clicks.entries()) {
    await click();
    await page.keyboard.press("Space");
    await expect.poll(() => read("presses")).toBe(i + 1);
  }

  const second = page.locator(".sc-monitor-row-value-outer", { hasText: "b" });
  expect(await second.evaluate((element) => getComputedStyle(element).backgroundColor)).toBe("rgb(0, 170, 0)");
  await second.click();
  await page.keyboard.type("two");
  await page.keyboard.press("Enter");
  await page.keyboard.type("three");
  expect(await stage.boundingBox()).toEqual(place);
  await stage.click();
  await expect.poll(() => read("notes")).toEqual(["a", "two", "three"]);
});

test("extensions that came with the page stay, one that is silent holds nobody up, and only allowed code runs", async () => {
  const gone = "https://gone.example";
  const teller = `Zorbel.extensions.register({
    getInfo: () => ({ id: "teller", blocks: [{ opcode: "tell", blockType: "reporter", text: "tell" }] }),
    tell: () => (Zorbel.videoProvider ? "from the page" : "from nowhere"),
  });`;
  const extensions = { [`${gone}/teller.js`]: teller, [`${gone}/silent.js`]: "" };
  installTestAdapter(extensions, {
    mayRunCode: async (codes) => codes.length === 1 && codes[0]!.includes("asked here"),
  });
  const script = [["event_whenflagclicked"], showVariable("heard"), set("heard", ["teller_tell"])] as any;
  const file = await projectFile({ Pip: { scripts: [script, script, script] } }, (json) => {
    Object.assign(json, { extensions: ["teller", "silent"], extensionURLs: { teller: `${gone}/teller.js` } });
    json.extensionURLs.silent = `${gone}/silent.js`;
    const { blocks, comments } = json.targets[1];
    const tops = Object.keys(blocks).filter((id) => blocks[id].topLevel);
    for (const [i, name] of ["refused", "asked here"].entries()) {
      blocks[tops[i]!].comment = name;
      comments[name] = { blockId: tops[i], text: `#code\n(globalThis.ran ??= []).push("${name}");` };
    }
  });
  const packager = new Packager();
  packager.project = await downloadProject(file);
  packager.project.judgedCode = [[packager.project.analysis.code[0]!, false]];
  packager.options.extensions = packager.project.analysis.extensions;
  const requests: string[] = [];
  page.on("request", (request) => requests.push(request.url()));
  await openFromDisk("extensions.html", (await packager.package()).data);
  installTestAdapter();
  await page.getByTitle("Click to start").click({ timeout: 20_000 });
  await expect.poll(() => monitor("heard").textContent()).toBe("from the page");
  expect(await page.evaluate(() => (globalThis as any).ran)).toEqual(["asked here"]);
  expect(requests.filter((url) => url.startsWith(gone))).toEqual([]);
});

test("a game that starts by itself goes on while the browser keeps it silent, and lets its files go", async () => {
  const id = "b".repeat(32);
  const script = [
    ["event_whenflagclicked"],
    showVariable("state"),
    ["sound_playuntildone", { SOUND_MENU: "tune" }],
    set("state", "played"),
  ] as any;
  const files = { [`${drawingId}.svg`]: drawing, [`${id}.wav`]: makeSound(0.5, tone(300)) };
  const sound = { name: "tune", assetId: id, md5ext: `${id}.wav`, dataFormat: "wav", format: "" };
  const file = await projectFile({ Pip: { scripts: [script] } }, ({ targets }) => (targets[1].sounds = [sound]), files);
  const { data } = await build(file, (options) => {
    options.autoplay = true;
  });
  const silent = await page.context().browser()!.newPage();
  // As browsers do before the first click.
  await silent.addInitScript(() => {
    globalThis.AudioContext = class extends AudioContext {
      constructor() {
        super();
        void this.suspend();
      }
    };
  });
  fs.writeFileSync(path.join(folder, "silent.html"), data);
  await silent.goto(`file://${folder}/silent.html`);
  await silent.locator(".sc-monitor-value-color", { hasText: "played" }).waitFor();
  const kept = await silent.evaluate(() => {
    const [stage, pip] = (globalThis as any).vm.runtime.targets;
    return [...stage.getCostumes(), ...pip.getCostumes(), ...pip.getSounds()].filter(({ asset }) => asset);
  });
  expect(kept).toEqual([]);
  await silent.close();
});

test("the stage follows its window as far as stages go, and full screen keeps the page's colour", async () => {
  const { data } = await build(await projectFile(game), (options) => {
    options.resizeMode = "dynamic-resize";
    options.autoplay = options.controls.fullscreen.enabled = true;
    options.appearance.background = "#123456";
  });
  const heard: string[] = [];
  const wide = await page
    .context()
    .browser()!
    .newPage({ viewport: { width: 5000, height: 100 } });
  wide.on("console", (message) => message.type() === "error" && heard.push(message.text()));
  fs.writeFileSync(path.join(folder, "wide.html"), data);
  await wide.goto(`file://${folder}/wide.html`);
  await wide.locator(".sc-question-input").waitFor();
  const size = () =>
    wide.evaluate(() => (({ vm }: any) => [vm.runtime.stageWidth, vm.runtime.stageHeight])(globalThis));
  expect([await size(), heard]).toEqual([[4096, 100], []]);
  await wide.setViewportSize({ width: 300, height: 200 });
  await expect.poll(size).toEqual([300, 200]);
  await wide.getByTitle("Full screen").click();
  const colour = () => wide.evaluate(() => getComputedStyle(document.body, "::backdrop").backgroundColor);
  await expect.poll(colour).toBe("rgb(18, 52, 86)");
  await wide.close();
});

test("a custom script that fails is shown, and the project plays on below", async () => {
  const { data } = await build(await projectFile(game), ({ custom }) => {
    custom.js = "this is no script";
  });
  await openFromDisk("failing.html", data);
  await page.locator("#error-message", { hasText: "SyntaxError" }).waitFor();
  await page.getByTitle("Click to start").waitFor({ state: "attached" });
});

test("a page that closes with its project outlasts a pause, but not a stop in it", async () => {
  const { data } = await build(await projectFile(game), (options) => {
    const { controls, custom } = options;
    options.closeWhenStopped = true;
    controls.pause.enabled = controls.stopAll.enabled = true;
    custom.js = "globalThis.closings = 0; window.close = () => closings++;";
  });
  await openFromDisk("closing.html", data);
  await start();
  const closings = () => page.evaluate(() => (globalThis as any).closings);
  await page.locator(".sc-question-input").waitFor();
  await page.getByTitle("Pause").click();
  await page.getByTitle("Resume").click();
  await page.getByTitle("Pause").click();
  expect(await closings()).toBe(0);
  await page.getByTitle("Stop").click();
  expect(await closings()).toBe(1);
});

test("a page reads its project while it is still arriving, and tells when it never arrives whole", async () => {
  const files = { [`${drawingId}.svg`]: drawing, "large.mp3": randomBytes(400_000) };
  const { data } = await build(await projectFile(game, undefined, files), () => {});
  let send: (isAll: boolean) => void = () => {};
  const server = http.createServer((_request, answer) => {
    const middle = data.length - 200_000;
    answer.writeHead(200, { "Content-Type": "text/html" });
    answer.write(data.subarray(0, middle));
    send = (isAll) => answer.end(isAll ? data.subarray(middle) : "");
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  try {
    for (const isAll of [true, false]) {
      await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, { waitUntil: "commit" });
      const width = () => page.evaluate(() => document.getElementById("loading-inner")?.style.width ?? "");
      await expect.poll(async () => Number.parseFloat(await width())).toBeGreaterThan(30);
      send(isAll);
      if (isAll) await start();
      else await page.locator("#error-message", { hasText: "did not arrive whole" }).waitFor();
    }
  } finally {
    server.closeAllConnections();
    server.close();
  }
});

test("an archive plays from a server, and explains itself on disk", async () => {
  const { data } = await build(await projectFile(game), (options) => {
    options.target = "zip";
    options.autoplay = true;
  });
  const archive = await openArchive(data);
  const server = http.createServer(async ({ url }, answer) => {
    const name = url === "/" ? "index.html" : url!.slice(1).split("?")[0]!;
    const content = archive.names.includes(name) ? await archive.read(name) : null;
    answer.writeHead(content ? 200 : 404, { "Content-Type": name.endsWith(".html") ? "text/html" : "text/javascript" });
    answer.end(content ?? "");
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  try {
    await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    await page.locator(".sc-question-input").waitFor();
  } finally {
    server.closeAllConnections();
    server.close();
  }
  for (const name of ["index.html", "script.js"])
    fs.writeFileSync(path.join(folder, name), (await archive.read(name))!);
  await page.goto(`file://${folder}/index.html`);
  await page.locator("#error-message", { hasText: 'use the "Plain HTML" environment' }).waitFor();
});
