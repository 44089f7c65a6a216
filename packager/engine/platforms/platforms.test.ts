/*
 * Packages one small project for many targets and checks the result, from the places of files to
 * programs that really run. `build` does the packaging for the tests and lets each change the
 * options just before it starts. The start script and the command line program are written to a
 * temporary folder and executed, while the Electron main script runs against a fake shell that
 * records what it is asked to do. The setup has to finish first, because packaging takes its
 * scripts, archives and the extension from there.
 */
import "#distribution/testing/addresses.ts";
import { execFileSync, spawnSync } from "node:child_process";
import { EventEmitter } from "node:events";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import * as url from "node:url";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { packedFilesOf, unpackFile } from "#runtime/serialise/index.ts";
import { get, set } from "#runtime/testing/build.ts";
import { buildPackaged } from "../../../scripts/build-packaged.mjs";
import { installTestAdapter } from "../../testing/adapter.ts";
import { projectFile } from "../../testing/project.ts";
import { provideStandInArchives } from "../../testing/runtime-archives.ts";
import type { Target } from "../options.ts";
import { Packager } from "../packager.ts";
import { downloadProject } from "../project/index.ts";
import { androidId } from "./cordova-android.ts";

/**
 * Shared by the whole run: the built scripts, the start script with its program, and the `cli`
 * folder all land here, so their names must not clash.
 */
const folder = fs.mkdtempSync(path.join(os.tmpdir(), "platforms-"));

// `wordsAddress` and `words` are declared further down, which works because this callback runs
// only after the whole module has been evaluated.
beforeAll(async () => {
  installTestAdapter({ [wordsAddress]: words });
  const scripts = path.join(folder, "scripts");
  await buildPackaged(path.join(import.meta.dirname, "../../.."), scripts);
  // The command line test executes `zorbel-vm.js`, so that has to be the built script. No test
  // here runs the page, so any text will do for its runtime.
  globalThis.__ASSETS__ = {
    "scaffolding/scaffolding-min.js": "the runtime",
    "scaffolding/zorbel-vm.js": fs.readFileSync(path.join(scripts, "zorbel-vm.js"), "utf8"),
  };
  await provideStandInArchives();
});

afterAll(() => fs.rmSync(folder, { recursive: true, force: true }));

const wordsAddress = "https://extensions.example/words.js";
/**
 * With the mode `fail` the block still returns its value, and the rejection is left without a
 * handler. The error therefore reaches the program outside of any block, as it would from work
 * that an extension left running.
 */
const words = `Zorbel.extensions.register({
  getInfo: () => ({ id: "words", blocks: [{ opcode: "mode", blockType: "reporter", text: "mode" }] }),
  mode() {
    if (cli.getArg("mode") === "fail") Promise.reject(new Error("too late"));
    return cli.getArg("mode");
  },
});`;

/**
 * Both scripts start together and share one answer. The first copies it into `name` before it
 * speaks, so that `Ada` is still there when the second question gets its own answer.
 */
const project = {
  Pip: {
    scripts: [
      [
        ["event_whenflagclicked"],
        ["sensing_askandwait", { QUESTION: "Name?" }],
        set("name", ["sensing_answer"]),
        ["looks_say", { MESSAGE: get("name") }],
        ["looks_think", { MESSAGE: ["words_mode"] }],
      ],
      [
        ["event_whenflagclicked"],
        ["sensing_askandwait", { QUESTION: "Age?" }],
        ["looks_say", { MESSAGE: ["sensing_answer"] }],
      ],
    ] as any,
  },
};

/**
 * `change` runs after the defaults are set and right before packaging, so it can override the
 * package name or the target.
 */
async function build(target: Target, change: (packager: Packager) => void = () => {}) {
  const packager = new Packager();
  const extensions = { extensions: ["words"], extensionURLs: { words: wordsAddress } };
  // The project names its extension by id and by address. The analysis then finds the address, and
  // the next line passes it on to the options, without which the packager would not learn of it.
  packager.project = await downloadProject(await projectFile(project, (json) => Object.assign(json, extensions)));
  packager.options.extensions = packager.project.analysis.extensions;
  packager.options.target = target;
  packager.options.app.packageName = "my game";
  change(packager);
  const files = await packedFilesOf((await packager.package()).data);
  // A name that is not in the package makes this reject, so a misplaced file fails the test that
  // reads it.
  const read = async (name: string) => new TextDecoder().decode(await unpackFile(files.get(name)!));
  return { files, read };
}

/**
 * These files belong to the page itself. Each row below gives the folder in which its target has
 * to hold them.
 */
const page = ["index.html", "script.js", "assets/project.json"];

// A row has the target, the prefix of the page's files, further files that must exist, and files
// that must not. The last list covers files of the runtime that should be dropped or renamed, and
// files that belong to other targets.
test.each<[Target, string, string[], string[]]>([
  ["zip", "", [], []],
  ["nwjs-win64", "my game/", ["my game/my game.exe", "my game/main.js", "my game/credits.html"], ["my game/start.sh"]],
  ["nwjs-linux-x64", "my game/", ["my game/my game", "my game/start.sh", "my game/icon.png"], []],
  [
    "nwjs-mac",
    "my game/my game.app/Contents/Resources/app.nw/",
    ["my game/How to run my game.txt", "my game/my game.app/Contents/Resources/app.icns"],
    [],
  ],
  [
    "electron-win64",
    "my game/resources/app/",
    ["my game/my game.exe", "my game/README.txt", "my game/licenses.html", "my game/resources/app/electron-main.js"],
    ["my game/LICENSES.chromium.html", "my game/version", "my game/resources/default_app.asar"],
  ],
  ["electron-linux64", "my game/resources/app/", ["my game/my game", "my game/start.sh"], ["my game/LICENSE"]],
  [
    "electron-mac",
    "my game.app/Contents/Resources/app/",
    ["my game.app/Contents/MacOS/my game", "How to run my game.txt", "my game.app/Contents/Resources/electron.icns"],
    ["LICENSE"],
  ],
  [
    "webview-mac",
    "my game.app/Contents/Resources/",
    ["my game.app/Contents/MacOS/my game", "my game.app/Contents/Resources/application_config.json"],
    ["my game.app/Contents/Resources/Assets.car"],
  ],
  [
    "cordova-android",
    "www/",
    ["config.xml", "package.json", "cdv-gradle-config.json", "gradle.properties"],
    ["icon.png"],
  ],
])("%s has its files where they belong", async (target, folder, present, absent) => {
  const { files } = await build(target);
  // Other files may be in the package too, so a runtime can bring more than the row lists.
  expect([...files.keys()]).toEqual(expect.arrayContaining([...page.map((name) => folder + name), ...present]));
  for (const name of absent) expect(files.has(name)).toBe(false);
});

test("programs can be started, links stay links, and property lists name the application", async () => {
  const { files, read } = await build("electron-mac");
  // The upper digits of a Unix mode give the kind of file: `0o100` is a regular file and `0o120` a
  // symbolic link. The lower three are the permissions, so `755` lets everyone start the program.
  expect(files.get("my game.app/Contents/MacOS/my game")!.mode).toBe(0o100755);
  expect(files.get("my game.app/Contents/Frameworks/Some.framework/Some")!.mode).toBe(0o120777);
  // `Kept` is not among the changed properties. Finding it behind the new name shows that updating
  // a list leaves its other entries alone.
  expect(await read("my game.app/Contents/Info.plist")).toContain(
    "<key>CFBundleExecutable</key><string>my game</string><key>Kept</key><array><true/></array>",
  );
  const helper = await read("my game.app/Contents/Frameworks/Electron Helper (GPU).app/Contents/Info.plist");
  expect(helper).toContain("<string>my game Helper (GPU)</string>");
  expect(helper).toContain("<string>org.pellora.packager.userland.my game.helper</string>");
});

test("whatever a package is called, its start script starts only the program", async () => {
  // Holds quotes of both kinds, a command substitution in both notations, a semicolon and an
  // ampersand, yet none of the characters that package names may not have. If the shell
  // interpreted any part of it, `touch` could leave a file named `broken`.
  const name = `it's $(touch broken); "touch" broken & \`touch broken\``;
  const { files } = await build("electron-linux64", ({ options }) => {
    options.app.packageName = name;
  });
  for (const file of [name, "start.sh"]) {
    const { mode } = files.get(`${name}/${file}`)!;
    // Only the permissions are passed on, since the packed mode also holds the kind of file:
    // `0o100755 & 0o777` is `0o755`.
    fs.writeFileSync(path.join(folder, file), await unpackFile(files.get(`${name}/${file}`)!), { mode: mode! & 0o777 });
  }
  // Comparing the whole output also catches anything else that the shell might print.
  expect(execFileSync(path.join(folder, "start.sh"), { encoding: "utf8" })).toBe("started\n");
  expect(fs.existsSync(path.join(folder, "broken"))).toBe(false);
});

test.each(["", ".", "..", "a/b", "a:b", "a|b"])(
  "the package name %j is refused before anything is fetched",
  async (name) => {
    // The spy sits on the prototype because `build` creates its own packager, and has to be in
    // place before that happens.
    const fetchAsset = vi.spyOn(Packager.prototype, "fetchLargeAsset");
    const attempt = build("electron-linux64", ({ options }) => {
      options.app.packageName = name;
    });
    // The first three names fail for having nothing but dots or no characters at all, the others
    // for a forbidden mark. The message starts alike for both.
    await expect(attempt).rejects.toThrow(`Invalid package name: ${name}.`);
    expect(fetchAsset).not.toHaveBeenCalled();
    fetchAsset.mockRestore();
  },
);

/** Runs a main script with a shell that only takes notes. */
function runMainScript(text: string) {
  // All the fakes write into this one list, so it also shows the order in which things happened.
  const notes: string[] = [];
  const app = Object.assign(new EventEmitter(), { whenReady: async () => {}, quit: () => notes.push("quit") });
  // Refuses every address until the script registers its request filter, so a script that
  // registers none fails the test.
  let isAllowed = (_url: string): boolean => false;
  // `open` starts as a dummy and is replaced by the handler that the script sets. Tests call it
  // the way the shell would when a page wants a new window.
  const contents = Object.assign(new EventEmitter(), {
    open: (_: { url: string }) => ({ action: "" }),
    setWindowOpenHandler(handler: any) {
      contents.open = handler;
    },
  });
  // `fromWebContents` makes a new object each time, so whether the window is full screen is kept
  // on the class. Otherwise the state would be lost between two key presses.
  class BrowserWindow {
    static fromWebContents = () => new BrowserWindow();
    static getAllWindows = () => [];
    static isFullScreen = false;
    constructor(options?: { width: number; height: number }) {
      // Only windows made with options are noted, which leaves out the objects from
      // `fromWebContents`.
      if (options) notes.push(`window ${options.width} x ${options.height}`);
    }
    getSize = () => [480, 408];
    setPosition = (x: number, y: number) => notes.push(`at ${x}, ${y}`);
    loadURL = (url: string) => notes.push(`load ${url}`);
    show() {}
    isFullScreen = () => BrowserWindow.isFullScreen;
    setFullScreen(isFull: boolean) {
      BrowserWindow.isFullScreen = isFull;
      notes.push(isFull ? "full screen" : "no full screen");
    }
    close = () => notes.push("close");
  }
  // Holds just the parts of Electron that the main script touches under the options used here. A
  // script that needs more will fail on the missing member.
  const electron = {
    app,
    BrowserWindow,
    Menu: { setApplicationMenu() {} },
    dialog: { showMessageBox: (...values: any[]) => notes.push(values.at(-1).message.split("\n")[0]) },
    ipcMain: { on: () => {}, handle: () => {} },
    screen: {
      getCursorScreenPoint: () => ({}),
      getDisplayNearestPoint: () => ({ workArea: { x: 100, y: 0, width: 1000, height: 808 } }),
    },
    session: {
      defaultSession: {
        webRequest: {
          onBeforeRequest(_filter: unknown, ask: (details: { url: string }, answer: (value: any) => void) => void) {
            // Turns the callback style of the filter into a plain result. The answer has to come
            // synchronously, otherwise the address counts as refused.
            isAllowed = (url) => {
              let allowed = false;
              ask({ url }, ({ cancel }) => {
                allowed = !cancel;
              });
              return allowed;
            };
          },
        },
      },
    },
    shell: { openExternal: (url: string) => notes.push(`outside ${url}`) },
  };
  const modules: Record<string, unknown> = { electron, path, url };
  // Modules other than the three known ones get an `init` that throws, which is how the failing
  // start of Steamworks is brought about.
  const load = (name: string) =>
    modules[name] ?? {
      init: () => {
        throw new Error("no Steam");
      },
    };
  // Gives the text the two names that a CommonJS module would find, `require` and `__dirname`. The
  // file addresses expected below follow from `/apps/game`.
  new Function("require", "__dirname", text)(load, "/apps/game");
  // The script attaches its handlers to the contents in this event, so it must come after the
  // script has run and before a test uses `contents`.
  app.emit("web-contents-created", {}, contents);
  // An immediate runs after the promise callbacks that are already waiting, such as those behind
  // `whenReady`.
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  // `isAllowed` is wrapped because the variable is reassigned when the filter is registered.
  // Returning its present value could hand out the function that refuses everything.
  return { app, contents, notes, settle, isAllowed: (url: string) => isAllowed(url) };
}

test("the shell's main script opens the project and lets only addresses of the web out", async () => {
  const { read } = await build("electron-linux64", ({ options, project }) => {
    options.controls.greenFlag.enabled = true;
    options.app.escapeBehavior = "unfullscreen-or-exit";
    project!.analysis.usesSteamworks = true;
  });
  const { app, contents, isAllowed, notes, settle } = runMainScript(
    await read("my game/resources/app/electron-main.js"),
  );
  await settle();
  // The window is centred in the work area: 100 + (1000 - 480) / 2 is 360, and (808 - 408) / 2 is
  // 200. `splice(0)` also empties the list, so each later check sees only new notes.
  expect(notes.splice(0)).toEqual([
    "window 480 x 408",
    "at 360, 200",
    "load file:///apps/game/index.html",
    "Error initializing Steamworks: Error: no Steam",
  ]);
  expect(isAllowed("file:///apps/game/assets/a.png")).toBe(true);
  // The same folder, written in another way.
  expect(isAllowed("file:///apps/%67ame/assets/a.png")).toBe(true);
  expect(isAllowed("file:///etc/passwd")).toBe(false);

  // Every attempt to open a window is denied, but only the address with `https` is passed on to
  // the system, as the single note for these four shows.
  for (const url of ["https://example.com/", "file:///etc/passwd", "steam://run/1", "no address"]) {
    expect(contents.open({ url })).toEqual({ action: "deny" });
    await settle();
  }
  const event = { preventDefault: () => notes.push("stopped") };
  contents.emit("will-navigate", event, "mailto:ada@example.com");
  expect(notes.splice(0)).toEqual(["outside https://example.com/", "stopped", "outside mailto:ada@example.com"]);

  // F11 enters full screen and is kept from the page. The first Escape leaves full screen, the
  // repeated one from a held key does nothing, and the next fresh press closes the window.
  for (const [key, isAutoRepeat] of [["F11"], ["Escape"], ["Escape", true], ["Escape"]]) {
    contents.emit("before-input-event", event, { type: "keyDown", key, isAutoRepeat });
  }
  expect(notes.splice(0)).toEqual(["stopped", "full screen", "no full screen", "close"]);
  app.emit("child-process-gone", {}, { type: "GPU", reason: "oom", exitCode: 5 });
  expect(notes).toEqual(["GPU child process crashed: oom (5)"]);
});

test("a program for the command line asks, says, brings its extensions and ends by itself", async () => {
  const { files } = await build("node-cli-linux64");
  const place = path.join(folder, "cli");
  fs.mkdirSync(place);
  for (const [name, file] of files) fs.writeFileSync(path.join(place, name), await unpackFile(file));
  // The time limit is what tests that the program ends by itself: if it kept running, it would be
  // killed and `status` would be null instead of 0.
  const run = (input: string, mode = "test") => {
    const options = { cwd: place, input, encoding: "utf8", timeout: 20_000 } as const;
    const { status, stderr, stdout } = spawnSync(process.execPath, ["main.js", "--mode", mode], options);
    return { status, stderr, stdout };
  };
  // `Age?` comes before `Ada` because the second question is asked while the first answer is being
  // delivered, before the first script goes on. Input is not echoed, and what is thought is
  // printed like what is said.
  expect(run("Ada\n7\n")).toEqual({ status: 0, stderr: "", stdout: "Name?\nAge?\nAda\ntest\n7\n" });
  expect(run("")).toMatchObject({ status: 1, stderr: expect.stringContaining("the input has ended") });
  // Anchored at the start, so it also fails if Node prints lines of code ahead of the error.
  const failure = /^\[CLI ERROR\] Execution failed: Error: too late/;
  expect(run("Ada\n7\n", "fail")).toMatchObject({ status: 1, stderr: expect.stringMatching(failure) });
});

// A name without a dot gets a prefix, and an empty one becomes a fixed name. A space turns into
// `_`, a part that starts with a digit gets an `a` in front, and a reserved word such as `switch`
// gets a `_` at its end.
test.each([
  ["packaged-project", "org.pellora.packaged_project"],
  ["com.example.game", "com.example.game"],
  ["", "org.pellora.packaged"],
  ["2 fast.4u", "a2_fast.a4u"],
  ["switch", "org.pellora.switch_"],
  ["a.Class.game", "a_.Class_.game"],
])("Android knows %j as %s", (name, id) => expect(androidId(name)).toBe(id));
