// @vitest-environment fresh-jsdom
import "fake-indexeddb/auto";
import { get } from "svelte/store";
import { afterEach, expect, test, vi } from "vitest";
import { LocalDatabase } from "#packager/engine/assets/local-database.ts";
import type { ProjectAnalysis } from "#packager/engine/project/index.ts";
import { rewordText } from "#packager/fixed-text.ts";
import { fileStore } from "./file-store.ts";
import { findSettings, listenForImport } from "./import-project.ts";
import { OptionsState } from "./options.ts";
import { errorStore, progressStore } from "./stores.ts";
import { PackagerTask } from "./task.ts";

afterEach(() => void vi.restoreAllMocks());

/**
 * Builds the state as if the project had just been opened; of the project itself only the analysis
 * is given. A second call with the same `uniqueId` stands for the next visit or another window,
 * since both find the same entry in `localStorage`.
 */
function open(uniqueId: string, analysis: Partial<ProjectAnalysis> = {}, title = "My Game.zb3"): OptionsState {
  const none = { stageVariables: [], stageComments: [], extensions: [], usesMusic: false, usesSteamworks: false };
  const project = { analysis: { ...none, usesStageFonts: false, ...analysis } } as any;
  return new OptionsState({ projectId: null, uniqueId, title, project });
}

/**
 * The content is 7 bytes long, which the test of the settings file counts on.
 */
const icon = (name = "icon.png") => new File(["picture"], name, { type: "image/png" });

test("settings are there again the next time, also those of an older version", () => {
  const wins = { name: "☁ wins", isCloud: true };
  // One cloud variable listed twice and one that is not in the cloud: just a single "☁ wins" may
  // come out.
  const clouds = { stageVariables: [wins, { name: "turns", isCloud: false }, wins] };
  const first = open("@a", clouds);
  expect(first.cloudVariableNames).toEqual(["☁ wins"]);
  // "zip-one-asset" is among `otherTargets`, not `usualTargets`, so `startsWithOtherTargets` has
  // to be true when the project is opened again.
  first.options.update((options) => ({ ...options, framerate: 60, target: "zip-one-asset" }));
  const stored = JSON.parse(localStorage.getItem("PackagerOptions.@a")!);
  // From here the stored entry is aged by hand: a field is missing, another is null, and
  // extensions are partly objects with a `url` instead of plain addresses.
  delete stored.bakeExtensions;
  Object.assign(stored, { extensionsPrivateZorbelContext: null, extensions: [{ url: "https://a" }, "https://b", {}] });
  stored.compiler.obfuscateCompiledProjectLevel = "";
  expect(stored.cloudVariables.custom).toEqual({ "☁ wins": stored.cloudVariables.mode });
  stored.cloudVariables.custom["☁ wins"] = "";
  localStorage.setItem("PackagerOptions.@a", JSON.stringify(stored));
  // Another project of the same name, without such variables.
  open("@a");

  // The opening in between knew no cloud variables. That the entry for "☁ wins" is still found
  // here shows that it was not thrown away then.
  const again = open("@a", clouds);
  expect(get(again.options)).toMatchObject({
    framerate: 60,
    projectId: "q5-@a",
    bakeExtensions: true,
    extensionsPrivateZorbelContext: false,
    extensions: ["https://a", "https://b", ""],
    compiler: { obfuscateCompiledProjectLevel: "balanced" },
    cloudVariables: { custom: { "☁ wins": "" } },
    app: { packageName: "my-game", windowTitle: "My Game" },
  });
  expect([again.startsAdvanced, again.startsWithOtherTargets]).toEqual([true, true]);
  expect(open("@b").startsAdvanced).toBe(false);
  // Not everything after the last dot is an ending: "Level 1.5" must not become "Level 1".
  expect(get(open("$c", {}, "Level 1.5").options).app.windowTitle).toBe("Level 1.5");
  // It got an extension meanwhile.
  expect(get(open("@b", { extensions: ["https://c"] }).options).extensions).toEqual(["https://c"]);
});

test("two windows of one project leave each other's settings alone", () => {
  // Both read the settings before either writes, so from here on each holds values that the other
  // has made stale.
  const [one, other] = [open("@w"), open("@w")];
  // Changes the nested objects in place and returns the same one. The change can be found only by
  // comparing with a copy made earlier, not with the object itself.
  one.options.update((options) => {
    options.app.windowTitle = "Maze";
    options.compiler.warpTimer = true;
    return options;
  });
  // This window still has "My Game" as its title and hands over the whole `app`. Just `framerate`
  // and `packageName` differ from what it had before, so "Maze" has to survive.
  other.options.update((options) => ({ ...options, framerate: 60, app: { ...options.app, packageName: "maze" } }));
  expect(get(open("@w").options)).toMatchObject({
    framerate: 60,
    app: { packageName: "maze", windowTitle: "Maze" },
    compiler: { warpTimer: true },
  });
  // A reset is written like any other change: the title goes back to "My Game", but "maze" from
  // the other window stays. The next update there must not bring "Maze" back either.
  one.resetToDefaults(["app.windowTitle"]);
  other.options.update((options) => ({ ...options, framerate: 20 }));
  expect(get(open("@w").options)).toMatchObject({
    framerate: 20,
    app: { packageName: "maze", windowTitle: "My Game" },
  });
});

test("a project keeps its settings when it is renamed and saved, and its names follow", async () => {
  // Goes the way of a real import: the importer hands over a file, `findSettings` finds the id
  // that its settings are kept under, and the project is opened with that. `unsavedId` stays the
  // same in all calls, while name and `hasFile` vary.
  const openFrom = async (name: string, hasFile: boolean) => {
    globalThis.GlobalPackagerImporter = async () => ({ name, data: "", unsavedId: "1-a", hasFile });
    const file = await new Promise<File>((resolve, reject) =>
      listenForImport({ onStartImporting() {}, onFinishImporting: resolve, onCancelImporting: reject }),
    );
    // It is global, and a later test calls `listenForImport` to hear from an opener instead.
    globalThis.GlobalPackagerImporter = undefined;
    return open(await findSettings(file), {}, name);
  };
  const first = await openFrom("Project.zb3", false);
  first.options.update((options) => ({ ...options, framerate: 60 }));
  first.icon.set(icon("own.png"));
  // It is written some time after it was chosen.
  await vi.waitFor(async () => {
    // A store opened too early may have read before the icon was written. So the inner wait gives
    // up after 100 ms, and the outer one opens the project anew.
    const { icon: kept } = await openFrom("Project.zb3", false);
    await vi.waitFor(() => expect(get(kept)?.name).toBe("own.png"), 100);
  });
  // Renamed while unsaved, then saved under another name, then opened once more from its file. The
  // settings have to come along at each step.
  for (const [name, hasFile] of [
    ["Maze.zb3", false],
    ["Big Maze.zb3", true],
    ["Big Maze.zb3", true],
  ] as const) {
    const { icon: kept, options, startsAdvanced } = await openFrom(name, hasFile);
    expect(get(options)).toMatchObject({ framerate: 60, app: { windowTitle: name.slice(0, -4) } });
    await vi.waitFor(() => expect(get(kept)?.name).toBe("own.png"));
    // A changed `framerate` and an own icon are not enough to make it true.
    expect(startsAdvanced).toBe(false);
  }

  // The window from before the first save is still open.
  first.options.update((options) => ({ ...options, turbo: true }));
  // `turbo` was set through the state opened as "Project.zb3", yet it must arrive where the saved
  // project looks for its settings. The icon below has to take the same way.
  const last = await openFrom("Big Maze.zb3", true);
  expect(get(last.options)).toMatchObject({ framerate: 60, turbo: true });
  await vi.waitFor(() => expect(get(last.icon)?.name).toBe("own.png"));
  first.icon.set(icon("new.png"));
  await vi.waitFor(async () => {
    const { icon: kept } = await openFrom("Big Maze.zb3", true);
    await vi.waitFor(() => expect(get(kept)?.name).toBe("new.png"), 100);
  });
});

test("a settings file brings everything back, pictures too, and asks before it runs anything", async () => {
  const state = open("@c");
  state.icon.set(icon());
  state.options.update((options) => ({ ...options, turbo: true, custom: { css: "", js: "alert()" } }));
  const file = new Blob([await state.export()]);
  // Without this the values checked after the import could simply be those from before.
  state.resetAll();
  expect(get(state.options)).toMatchObject({ turbo: false, custom: { js: "" }, app: { icon: null } });

  // The settings hold a script, so the callback is asked. Its no leaves everything as it was after
  // the reset.
  expect(await state.import(file, () => false)).toBe(false);
  expect(get(state.options).turbo).toBe(false);
  expect(await state.import(file, () => true)).toBe(true);
  expect(get(state.options)).toMatchObject({ turbo: true, custom: { js: "alert()" } });
  expect(get(state.icon)).toMatchObject({ name: "icon.png", type: "image/png", size: 7 });

  // Valid JSON, but not an object with settings.
  await expect(state.import(new Blob(["null"]), () => true)).rejects.toThrow();
  // One that cannot be made without its archive, and one that this version does not know.
  for (const target of ["nwjs-mac", "nwjs-linux-ia32"]) {
    // Values of a wrong type give way to defaults, not to what was set before: `turbo` was true
    // until now and ends as false. The fitting `framerate` of 25 is taken from the same file.
    const odd = {
      turbo: "yes",
      framerate: 25,
      unknown: 1,
      app: { icon: 5 },
      target,
      extensions: [{ url: "https://a" }],
    };
    await state.import(new Blob([JSON.stringify(odd)]), () => true);
    expect(get(state.options)).toMatchObject({ turbo: false, framerate: 25, app: { icon: null }, target: "html" });
  }
  expect(get(state.options).extensions).toEqual(["https://a"]);
  expect(get(state.options)).not.toHaveProperty("unknown");
});

/** Waits until the database holds this file. */
const keptAs = (id: string, name: string) =>
  expect
    .poll(async () => {
      // Asks the database itself, because a `fileStore` would also show a file that is only in
      // memory.
      const entry: any = await new LocalDatabase("q5-local-settings", 1, "blobs").run("readonly", (all) => all.get(id));
      return entry?.name;
    })
    .toBe(name);

test("a file chosen before the kept one was read counts, and is kept", async () => {
  fileStore("slot").set(icon("old.png"));
  await keptAs("slot", "old.png");
  const store = fileStore("slot");
  // Set in the same turn in which the store was made, so its read of "old.png" cannot have
  // finished. When that arrives it must not replace the newer choice.
  store.set(icon("new.png"));
  await keptAs("slot", "new.png");
  expect(get(store)?.name).toBe("new.png");
  const again = fileStore("slot");
  await expect.poll(() => get(again)?.name).toBe("new.png");
});

test("after a read that failed the user's choice is kept all the same", async () => {
  // Only the first call fails, the read of the new store. The write after it and the reads of
  // `keptAs` reach the database.
  vi.spyOn(LocalDatabase.prototype, "run").mockRejectedValueOnce(new Error("no database"));
  fileStore("broken").set(icon());
  await keptAs("broken", "icon.png");
});

test("a new job ends the one before, which shows no error", async () => {
  const first = new PackagerTask();
  // This work never settles, so the rejection awaited below can come only from the abort.
  const work = first.do(new Promise(() => {}));
  const second = new PackagerTask();
  await expect(work).rejects.toMatchObject({ name: "AbortError" });
  // An aborted task may go on reporting; the progress must stay at the 0 of the second one.
  first.setProgress(0.9);
  expect([get(errorStore), get(progressStore)]).toEqual([null, { progress: 0, visible: true, text: "" }]);
  await expect(second.do(Promise.reject(new Error("broken")))).rejects.toThrow("broken");
  expect([String(get(errorStore)), get(progressStore).visible]).toEqual(["Error: broken", false]);
});

test("another window may hand over one project, in order and from its own address", () => {
  history.replaceState(null, "", "/?import_from=https://partner.example");
  const heard: string[] = [];
  vi.stubGlobal("opener", {
    postMessage: (message: any, origin: string) => heard.push(`${message.q5.type} ${origin}`),
  });
  listenForImport({
    onStartImporting: () => heard.push("start"),
    onFinishImporting: ({ name, size }) => heard.push(`${name} ${size}`),
    onCancelImporting: () => heard.push("cancel"),
  });
  // `dispatchEvent` calls the listeners before it returns, so `heard` is complete without any
  // waiting.
  const send = (q5: object, origin = "https://partner.example") =>
    dispatchEvent(new MessageEvent("message", { data: { q5 }, origin }));
  const project = { type: "finish-import", data: "abc", name: "" };
  // Of the five messages two count. This one comes before the start, the next from a foreign
  // origin, and the last repeats a finished import. The 3 in the expected list is the length of
  // "abc".
  send(project);
  send({ type: "start-import" }, "https://other.example");
  send({ type: "start-import" });
  send(project);
  send(project);
  expect(heard).toEqual(["ready-for-import https://partner.example", "start", "Untitled 3"]);
});

test("the log of the code host is in English for who reads no Chinese", () => {
  const text = "开始上传打包文件 a.zip 到仓库 ada/x ...";
  // File name and repository stand inside the sentence and have to be carried over. A text without
  // a translation stays as it is.
  expect(rewordText("en", text)).toBe("Uploading the package a.zip to the repository ada/x ...");
  expect(rewordText("zh-cn", text)).toBe(text);
  expect(rewordText("de", "Aborted")).toBe("Aborted");
});
