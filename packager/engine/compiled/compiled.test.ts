import { beforeAll, expect, test } from "vitest";
import { joinPieces, openArchive, packArchive } from "#runtime/serialise/index.ts";
import { call, define, get, type SpriteSource, set } from "#runtime/testing/build.ts";
import { openProject } from "#runtime/testing/run.ts";
import { installTestAdapter } from "../../testing/adapter.ts";
import { drawing, projectFile } from "../../testing/project.ts";
import { Packager } from "../packager.ts";
import { downloadProject } from "../project/index.ts";

beforeAll(() => {
  installTestAdapter();
  globalThis.__ASSETS__ = { "scaffolding/scaffolding-min.js": "", "scaffolding/scaffolding-full.js": "" };
});

/** A custom block, a list, a clone, a message, and a sprite that another one asks. */
const sprites: Record<string, SpriteSource> = {
  Secretive: {
    variables: { hidden: 3 },
    scripts: [
      [define("double %s", ["n"]), set("hidden", ["operator_multiply", { NUM1: get("hidden"), NUM2: 2 }])],
      [
        ["event_whenflagclicked"],
        ["data_showvariable", { VARIABLE: "seen" }],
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
        set("seen", ["data_itemoflist", { LIST: "notes", INDEX: 1 }]),
        [
          "looks_say",
          {
            MESSAGE: [
              "operator_join",
              { STRING1: get("seen"), STRING2: ["sensing_of", { OBJECT: "Secretive", PROPERTY: "hidden" }] },
            ],
          },
        ],
      ],
    ],
  },
};

test("projects of the second generation keep their pictures and go on drawing", async () => {
  const costume = (id: number) => ({ costumeName: "c", baseLayerID: id, baseLayerMD5: `${id}${id}.svg` });
  const script = [0, 0, [["whenGreenFlag"], ["putPenDown"], ["say:", "meow"]]];
  const json = {
    objName: "Stage",
    costumes: [costume(0)],
    children: [{ objName: "Cat", scripts: [script], costumes: [costume(1)] }],
  };
  const files = { "project.json": JSON.stringify(json), "0.svg": "<svg/>", "1.svg": drawing };
  const encoded = Object.entries(files).map(([name, text]) => [name, new TextEncoder().encode(text)] as const);
  const packager = new Packager();
  packager.project = await downloadProject(joinPieces(await packArchive(encoded)));
  Object.assign(packager.options, { target: "zip" });
  Object.assign(packager.options.compiler, { compiledProject: true, obfuscateCompiledProject: true });
  const archive = await openArchive((await packager.package()).data);

  const run = await openProject(await archive.read("project.zip"), { compiled: true });
  const compiled = new TextDecoder().decode((await archive.read("compiled-project.json"))!);
  run.vm.runtime.installCompiledProjectData(JSON.parse(compiled));
  expect(run.vm.runtime.targets[1]!.getCostumes()[0]!.asset!.decodeText()).toBe(drawing);
  expect(run.vm.extensionManager.isExtensionLoaded("pen")).toBe(true);
  run.vm.greenFlag();
  await run.step();
  expect(run.said).toEqual(["meow"]);
});

test("a script under a hat of an extension that fails is not left out in silence", async () => {
  const packager = new Packager();
  const scripts = [[["pump_whenFull"], ["looks_say", { MESSAGE: "full" }]]] satisfies SpriteSource["scripts"];
  const file = await projectFile({ Pip: { scripts } }, (json) => {
    json.extensionURLs = { pump: "data:application/javascript,throw 1" };
  });
  packager.project = await downloadProject(file);
  packager.options.compiler.compiledProject = true;
  await expect(packager.package()).rejects.toThrow("Error in unsandboxed script");
});

test.each(["", "light", "balanced", "strong"] as const)(
  "scripts that were compiled ahead do the same: %s",
  async (level) => {
    const packager = new Packager();
    const steps: number[] = [];
    packager.addEventListener("obfuscating-compiled-project", (event) =>
      steps.push((event as CustomEvent).detail.current),
    );
    packager.project = await downloadProject(await projectFile(sprites));
    packager.options.target = "zip";
    packager.options.compiler.compiledProject = true;
    if (level) {
      packager.options.compiler.obfuscateCompiledProject = true;
      packager.options.compiler.obfuscateCompiledProjectLevel = level;
    }
    const archive = await openArchive((await packager.package()).data);
    expect(archive.names).toEqual(["project.zip", "compiled-project.json", "index.html", "script.js"]);
    const compiled = new TextDecoder().decode((await archive.read("compiled-project.json"))!);
    const inner = await openArchive((await archive.read("project.zip"))!);
    const project = new TextDecoder().decode((await inner.read("project.json"))!);

    const run = await openProject(project, { compiled: true });
    run.vm.runtime.installCompiledProjectData(JSON.parse(compiled));
    run.vm.greenFlag();
    for (let frame = 0; frame < 10; frame++) await run.step();
    expect({ said: run.said, errors: run.errors }).toEqual({ said: ["66"], errors: [] });

    expect(steps).toEqual(level ? [0, 1, 2, 3, 4] : []);
    // Players see one of the names.
    for (const name of ["Secretive", "hidden", "notes"]) expect((compiled + project).includes(name)).toBe(level === "");
    expect(project).toContain("seen");
  },
);
