/*
 * Runs whole projects through downloadProject and looks at the archive, the analysis or the error
 * that comes out. Inputs are built in memory, by the shared builders or file by file with pack,
 * and readJson takes the resulting record out again. The network is a replaced global fetch, so a
 * stub has to be in place before a download starts. Some tests also run the resulting record,
 * which shows that its scripts still work once their block ids have been renamed.
 */
import { afterEach, expect, test, vi } from "vitest";
import { joinPieces, openArchive, packArchive } from "#runtime/serialise/index.ts";
import { buildProject, drawingId, get, set } from "#runtime/testing/build.ts";
import { runProject } from "#runtime/testing/run.ts";
import { drawing, projectFile } from "../../testing/project.ts";
import { downloadProject } from "./index.ts";

// A stub left on the global object would answer the requests of the next test.
afterEach(() => void vi.unstubAllGlobals());

/** Lets the asset service have these files. Tells what it was asked for. */
function serve(files: Record<string, string>): string[] {
  // Grows as requests come in, so it has to be read after the download in question.
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    const name = /asset\/(.*)\/get\//.exec(url)![1]!;
    asked.push(name);
    // A name that is not listed gets a 404, which checkAnswer turns into an HTTPError.
    return new Response(files[name] ?? "", { status: name in files ? 200 : 404 });
  });
  return asked;
}

const pack = async (files: Record<string, unknown>): Promise<Uint8Array> =>
  joinPieces(
    await packArchive(
      Object.entries(files).map(([name, content]) => [
        name,
        new TextEncoder().encode(typeof content === "string" ? content : JSON.stringify(content)),
      ]),
    ),
  );

const readJson = async (archive: Uint8Array) =>
  JSON.parse(new TextDecoder().decode((await (await openArchive(archive)).read("project.json"))!));

/**
 * Sets the variable to 2 and says it, so a run that says "2" proves that blocks, inputs and
 * variable still fit together.
 */
const counting = {
  Pip: {
    scripts: [[["event_whenflagclicked"], set("☁ n", 2), ["looks_say", { MESSAGE: get("☁ n") }]]] as any,
  },
};

test("a package has the scripts, and neither history nor notes nor places", async () => {
  const file = await projectFile(counting, (json) => {
    json.targets[0].comments = {
      a: { text: "options // _pqconfig_", blockId: null },
      b: { text: "call me at home", blockId: null },
    };
    const history = { author: "ada@example.com" };
    json.meta = { semver: "3.0.0", agent: "browser", platform: { name: "x", git: history, yqGit: history } };
    json.extensions = ["music"];
  });
  const first = await downloadProject(file);
  const second = await downloadProject(file);
  // Holds because the archive gets a fixed date and ids with equally many uses keep their order.
  expect(second.arrayBuffer).toEqual(first.arrayBuffer);
  const json = await readJson(first.arrayBuffer);
  // Block positions are dropped, and topLevel is written only where it is true.
  expect(JSON.stringify(json)).not.toMatch(/ada@|at home|browser|"x":0|"topLevel":false/);
  // The name's first character alone makes the variable a cloud variable. usesStageFonts starts as
  // true for this kind and is then overwritten by findFonts, which found no font-family in a
  // drawing.
  expect(first.analysis).toMatchObject({
    stageVariables: [{ name: "☁ n", isCloud: true }],
    stageComments: ["options // _pqconfig_"],
    usesMusic: true,
    usesStageFonts: false,
  });
  expect((await runProject(json)).said).toEqual(["2"]);
});

test("missing files are fetched once each, and the record of an old project names them", async () => {
  const asked = serve({ [`${drawingId}.svg`]: drawing, "aa.png": "picture", "bb.wav": "sound" });
  const current = await downloadProject(await projectFile(counting, () => {}, {}));
  expect(asked).toEqual([`${drawingId}.svg`]);
  expect((await openArchive(current.arrayBuffer)).names).toContain(`${drawingId}.svg`);

  // The stage's layer 3 is already there as 3.png. The -1 entries have no number yet: the picture
  // becomes 4.png, and the sound 0.wav, since sounds are counted apart from pictures.
  const old = {
    objName: "Stage",
    costumes: [{ costumeName: "one", baseLayerID: 3, baseLayerMD5: "cc.png" }],
    children: [
      {
        objName: "A",
        costumes: [{ baseLayerID: -1, baseLayerMD5: "aa.png" }],
        sounds: [{ soundID: -1, md5: "bb.wav" }],
      },
      { listName: "no sprite", costumes: [{ baseLayerMD5: "never.png" }] },
    ],
  };
  const { arrayBuffer, type } = await downloadProject(await pack({ "project.json": old, "3.png": "there" }));
  expect(type).toBe("blob");
  expect((await openArchive(arrayBuffer)).names).toEqual(expect.arrayContaining(["3.png", "4.png", "0.wav"]));
  const [sprite] = (await readJson(arrayBuffer)).children;
  expect([sprite.costumes[0].baseLayerID, sprite.sounds[0].soundID]).toEqual([4, 0]);
});

test("a project that has lost a file can be packaged all the same", async () => {
  const asked = serve({});
  const { arrayBuffer } = await downloadProject(await projectFile(counting, () => {}, {}));
  // One entry also means one try: for the library a failed request becomes null at once, and the
  // file is left out.
  expect(asked).toEqual([`${drawingId}.svg`]);
  expect((await openArchive(arrayBuffer)).names).toEqual(["project.json"]);
});

test("faults that the editor mends hinder no package, and notes about code are no code", async () => {
  const file = await projectFile(counting, (json) => {
    const [stage, sprite] = json.targets;
    stage.comments = { note: { text: "#code\nalert()", blockId: null }, gone: null };
    // markCloudVariables and idsOf read into variables and blocks without a null check, so they
    // rely on mendParts having run before processJSON.
    stage.variables.gone = null;
    sprite.sounds = [null];
    const [top] = Object.values<any>(sprite.blocks);
    top.inputs.GONE = null;
    sprite.blocks.gone = null;
    json.monitors = json.extensionURLs = null;
  });
  const { analysis, arrayBuffer } = await downloadProject(file);
  expect(analysis.code).toEqual([]);
  expect((await runProject(await readJson(arrayBuffer))).said).toEqual(["2"]);
});

test.each(["assets", "compress"])("who gives up during %j hears no more of it", async (step) => {
  serve({});
  const controller = new AbortController();
  const reports: string[] = [];
  const report = (kind: string) => {
    reports.push(kind);
    if (kind === step) controller.abort();
  };
  // Bare JSON comes with no files, so the drawing counts as missing and the "assets" step is
  // reached.
  const json = JSON.stringify(buildProject(counting));
  const loading = downloadProject(new TextEncoder().encode(json), report, controller.signal);
  await expect(loading).rejects.toMatchObject({ name: "AbortError", message: "The operation was aborted." });
  // The signal is aborted inside the first report of the step. checkAborted runs again after each
  // awaited fetch or packing and before the next report, so no second one follows.
  expect(reports.filter((kind) => kind === step)).toEqual([step]);
});

test("an old project in an unusual archive is packed anew, since packaged pages read no such archives", async () => {
  const usual = await pack({ "project.json": { objName: "Stage" } });
  const unusual = usual.slice();
  // A mark of the file that says nothing of use.
  unusual[Buffer.from(usual).indexOf("PK\x01\x02") + 8]! |= 0x10;
  // With nothing missing and nothing replaced, the very same array comes back, hence toBe and not
  // toEqual.
  expect((await downloadProject(usual)).arrayBuffer).toBe(usual);
  expect((await downloadProject(unusual)).arrayBuffer).not.toEqual(unusual);
});

// The cases fail at successive stages: moving nested files to the root, where the second
// project.json meets the first, then finding the record, telling its kind, and needing a stage.
test.each([
  [{ "a/project.json": { targets: [] }, "b/project.json": {} }, "Path conflict b/project.json"],
  [{ "readme.txt": "" }, "project.json is missing"],
  [{ "project.json": {} }, "Unknown project type: null"],
  [{ "project.json": { targets: [{ isStage: false, costumes: [], sounds: [] }] } }, "Project does not have stage"],
])("what is no project says why: %j", async (files, message) => {
  await expect(downloadProject(await pack(files))).rejects.toThrow(message);
});

// The leading space keeps the first text from being taken as JSON, which is recognized by "{" as
// the very first byte. The second passes through the download unchanged and is refused by
// openFile.
test.each([
  [" {}", "Cannot parse project"],
  ["ZorbelV02\0\0\0", "oldest project format"],
])("no archive at all: %j", async (text, message) => {
  await expect(downloadProject(new TextEncoder().encode(text))).rejects.toThrow(message);
});

test("a package brings the rare letters of its fonts that its texts have", async () => {
  vi.stubGlobal("fetch", async () => new Response("letters"));
  const written = drawing.replace("</svg>", '<text font-family="Curly">Łódź</text></svg>');
  const speech = { Pip: { scripts: [[["event_whenflagclicked"], ["looks_say", { MESSAGE: "Привет" }]]] as any } };
  const { analysis } = await downloadProject(await projectFile(speech, () => {}, { [`${drawingId}.svg`]: written }));
  expect(analysis.usesStageFonts).toBe(true);
  const address = `data:font/woff2;base64,${btoa("letters")}`;
  // The spoken text needs the bubble font's Cyrillic range. In the drawing, "Ł" (U+0141) and "ź"
  // (U+017A) fall into the second range, while "ó" (U+00F3) lies below it.
  expect(analysis.letters).toEqual([
    { family: "Sans Serif", range: expect.stringContaining("U+0400-045F"), address },
    { family: "Curly", range: expect.stringContaining("U+0100-02BA"), address },
  ]);
});
