/*
 * Builds small projects, changes two of them, packs them with their common base, and checks what
 * mergeProjects gives back: the joined project and the conflicts it told about. makeProject builds
 * anew on each call, so a change to one side leaves the other side and the base as they were.
 * merge takes the way through real archives and finds targets again by id, since names may change.
 * The table covers simple changes; the tests after it set up blocks, ids and names by hand where
 * the two sides depend on each other.
 */
import { expect, it } from "vitest";
import { openArchive } from "#runtime/serialise/archive.ts";
import { joinPieces, packArchive } from "#runtime/serialise/pack.ts";
import type { StoredProject, StoredTarget } from "#runtime/serialise/stored.ts";
import { type Block, buildProject, call, define, get, type Stack, set, variableId } from "#runtime/testing/build.ts";
import { toBytes, toText } from "../objects/bytes.ts";
import type { Conflict } from "./conflicts.ts";
import { mergeProjects } from "./merge-projects.ts";

/**
 * The three members are the same objects as in `targets`, for shorter access. Only `targets` gets
 * packed, so a test that puts a new object there leaves the shortcut behind, and a change to the
 * shortcut no longer counts.
 */
interface Project extends StoredProject {
  stage: StoredTarget;
  cat: StoredTarget;
  dog: StoredTarget;
}

const flag: Block = ["event_whenflagclicked"];
const say = (text: string): Block => ["looks_say", { MESSAGE: text }];

/** A project with some scripts more than all versions have. */
function makeProject(...more: Stack[]): Project {
  const cat = {
    scripts: [[flag, say("hello"), set("score", 1)], [define("jump")], ...more],
    lists: { words: ["ant", "bee", "cow"] },
  };
  const project = buildProject({ Cat: cat, Dog: {} }) as never as Project;
  for (const target of project.targets) {
    // Ids hold the first name for good, so that merge finds a sprite again after a rename.
    target.id = `id of ${target.name}`;
    target.comments = { note: { blockId: null, x: 0, y: 0, width: 9, height: 9, minimized: false, text: "one\ntwo" } };
  }
  const [stage, cat_, dog] = project.targets as [StoredTarget, StoredTarget, StoredTarget];
  // Numbers come first in a record, and the other names are taken in one.
  for (const [i, name] of ["b", "10", "__proto__", "constructor"].entries()) {
    // Each costume gets content of its own: "b" has 32 times the digit 0, "10" has 32 times the
    // digit 1, and so on. Tests read the first digit to tell which picture a costume shows.
    const assetId = String(i).repeat(32);
    cat_.costumes[i] = { name, assetId, dataFormat: "svg", md5ext: `${assetId}.svg` };
  }
  return { ...project, stage, cat: cat_, dog };
}

/**
 * The shortcuts are taken off, or they would be written into project.json as further members.
 */
const pack = async ({ stage: _stage, cat: _cat, dog: _dog, ...project }: Project) =>
  joinPieces(await packArchive([["project.json", toBytes(JSON.stringify(project))]]));

type Change = (project: Project) => unknown;

/**
 * Without a third argument the base is the plain project, so whatever a side was given through
 * `more` counts as new. Null stands for projects that began apart.
 */
async function merge(ours: Project, theirs: Project, old: Project | null = makeProject()) {
  const conflicts: Conflict[] = [];
  const data = { base: old && (await pack(old)), ours: await pack(ours), theirs: await pack(theirs) };
  const merged = await mergeProjects(data, (conflict) => conflicts.push(conflict), "The others");
  const project = JSON.parse(toText((await (await openArchive(merged)).read("project.json"))!)) as StoredProject;
  // For a sprite that is not in the result this gives undefined, in spite of the type. Rows that
  // delete one read the list of targets instead.
  const find = (name: string) => project.targets.find(({ id }) => id === `id of ${name}`)!;
  return {
    project: { ...project, stage: find("Stage"), cat: find("Cat"), dog: find("Dog") },
    told: conflicts.map(({ kind, sprite, name }) => `${sprite ?? "Stage"}: ${kind} ${name}`),
  };
}

const costumes = ({ cat }: Project) => cat.costumes.map(({ name }) => name);
const sprites = ({ targets }: Project) => targets.map(({ name }) => name);
const words = ({ cat }: Project) => cat.lists![variableId("words")]?.[1];
const notes = ({ cat }: Project) => Object.values(cat.comments!).map(({ text }) => text);
/**
 * The builder calls the first block of the first script "Cat 0"; it is the one that carries the
 * place of the script.
 */
const top = ({ cat }: Project) => cat.blocks!["Cat 0"] as { x: number; y: number };
/**
 * Goes by the order of the record, not by the scripts. In a merged project the text stands inside
 * the input as a list, whose second entry is the text itself.
 */
const saidTexts = ({ cat }: Project) =>
  Object.values(cat.blocks!).flatMap((block) =>
    "opcode" in block && block.opcode === "looks_say" ? [(block.inputs!.MESSAGE![1] as unknown[])[1]] : [],
  );
const writeWords = (items: string[]) => (project: Project) => {
  project.cat.lists![variableId("words")]![1] = items;
};
const writeNote = (text: string) => (project: Project) => {
  project.cat.comments!.note!.text = text;
};
/**
 * Before packing, the text is still a block of its own. The first one found belongs to
 * say("hello"), the first block with a text in the project.
 */
const sayInstead = (text: string) => (project: Project) => {
  const block = Object.values(project.cat.blocks!).find((each) => "opcode" in each && each.opcode === "text");
  (block as { fields: object }).fields = { TEXT: [text, null] };
};
const rename = (target: "cat" | "dog", name: string) => (project: Project) => {
  project[target].name = name;
};
/**
 * Compares objects, not names, so it must come before anything that replaces the entry in
 * `targets`.
 */
const remove = (target: "cat" | "dog") => (project: Project) => {
  project.targets = project.targets.filter((each) => each !== project[target]);
};
const keepCostume = (name: string) => (project: Project) => {
  project.cat.costumes = project.cat.costumes.filter((costume) => costume.name === name);
};
/**
 * Changes the picture and leaves the name: after paint("b", "a") the costume "b" has an assetId of
 * 32 times "a".
 */
const paint = (name: string, digit: string) => (project: Project) => {
  const costume = project.cat.costumes.find((each) => each.name === name)!;
  Object.assign(costume, { assetId: digit.repeat(32), md5ext: `${digit.repeat(32)}.svg` });
};
const nothing: Change = () => {};

// A row has the name, what ours and theirs change, what to read from the result, the value
// expected there, and the conflicts told. In "one costume" both sides paint "b", one with "a" and
// one with "c": both pictures stay, the second is called "b2", and "Cat: costume b" is told. In
// "entries of a list" the changed entries are different ones, so "ape" and "dog" come in beside
// "eel" and nothing is told. Where both sides only moved a script, to 5 and to 9, ours wins
// silently.
it.each<
  [name: string, ours: Change, theirs: Change, read: (project: Project) => unknown, expected: unknown, told: string[]]
>([
  ["costumes", nothing, ({ cat }) => cat.costumes.reverse(), costumes, ["constructor", "__proto__", "10", "b"], []],
  [
    "sprites",
    ({ cat }) => cat.sounds,
    (project) => project.targets.push(project.targets.splice(1, 1)[0]!),
    sprites,
    ["Stage", "Dog", "Cat"],
    [],
  ],
  [
    "one costume each",
    paint("b", "a"),
    paint("10", "b"),
    ({ cat }) => cat.costumes.map(({ assetId }) => assetId[0]),
    ["a", "b", "2", "3"],
    [],
  ],
  [
    "one costume",
    paint("b", "a"),
    paint("b", "c"),
    costumes,
    ["b", "b2", "10", "__proto__", "constructor"],
    ["Cat: costume b"],
  ],
  ["costumes that the other side left", keepCostume("b"), keepCostume("10"), costumes, ["b"], []],
  [
    "entries of a list",
    writeWords(["ant", "bee", "cow", "dog"]),
    writeWords(["ape", "bee", "cow", "eel"]),
    words,
    ["ape", "bee", "cow", "dog", "eel"],
    [],
  ],
  [
    "one entry",
    writeWords(["ant", "bat", "cow"]),
    writeWords(["ant", "bug", "cow"]),
    words,
    ["ant", "bat", "bug", "cow"],
    ["Cat: list words"],
  ],
  ["lines of a comment", writeNote("ONE\ntwo"), writeNote("one\ntwo\nthree"), notes, ["ONE\ntwo\nthree"], []],
  ["one line", writeNote("1\ntwo"), writeNote("I\ntwo"), notes, ["1\nI\ntwo"], ["Cat: comment 1\ntwo"]],
  [
    "the place of a script",
    (project) => Object.assign(top(project), { x: 5 }),
    sayInstead("bye"),
    (project) => [top(project).x, saidTexts(project)],
    [5, ["bye"]],
    [],
  ],
  [
    "places alone",
    (project) => Object.assign(top(project), { x: 5 }),
    (project) => Object.assign(top(project), { x: 9 }),
    (project) => top(project).x,
    5,
    [],
  ],
  [
    "a script",
    sayInstead("bye"),
    sayInstead("ciao"),
    (project) => [saidTexts(project), notes(project)],
    [
      ["bye", "ciao"],
      ["one\ntwo", "The others"],
    ],
    ["Cat: script event_whenflagclicked"],
  ],
  ["names", rename("cat", "Tom"), rename("cat", "Kitty"), sprites, ["Stage", "Tom", "Dog"], ["Tom: name Tom"]],
  [
    "a sprite that the other side deleted",
    sayInstead("bye"),
    remove("cat"),
    (project) => [sprites(project), saidTexts(project)],
    [["Stage", "Cat", "Dog"], ["bye"]],
    ["Cat: sprite "],
  ],
  [
    "a sprite that the other side deleted, by a costume's name",
    ({ dog }) => Object.assign(dog.costumes[0]!, { name: "wet" }),
    remove("dog"),
    sprites,
    ["Stage", "Cat", "Dog"],
    ["Dog: sprite "],
  ],
  [
    "how a deleted sprite stands",
    ({ dog }) => Object.assign(dog, { x: 9 }),
    remove("dog"),
    sprites,
    ["Stage", "Cat"],
    [],
  ],
  [
    "what variables hold",
    ({ stage }) => {
      // The second entry of a stored variable is its value. Ours sets 5 and theirs 7; the row
      // expects 5 and no conflict, as a value is not treated like work on a script.
      stage.variables![variableId("score")]![1] = 5;
    },
    ({ stage }) => {
      stage.variables![variableId("score")]![1] = 7;
    },
    ({ stage }) => stage.variables![variableId("score")],
    ["score", 5],
    [],
  ],
])("joins two versions in which both sides changed %s", async (_, ours, theirs, read, expected, told) => {
  // Two separate projects, since the changes write into them directly. merge builds a third one as
  // the base.
  const sides = [makeProject(), makeProject()] as const;
  ours(sides[0]);
  theirs(sides[1]);
  const merged = await merge(...sides);
  // Both are compared at once, so that a failure shows the conflicts together with the wrong
  // result.
  expect({ result: read(merged.project), told: merged.told }).toEqual({ result: expected, told });
});

// Ours gives new names while theirs adds a script that uses the old ones. The merged blocks must
// then have "Rex" and "points", and neither "Dog" nor "score".
it("lets scripts of one side follow the names that the other one gave", async () => {
  const ours = makeProject();
  rename("dog", "Rex")(ours);
  // The first entry is the name. The id in the key stays, which is what still connects the
  // variable with the new script of theirs.
  ours.stage.variables![variableId("score")]![0] = "points";
  const theirs = makeProject([flag, ["motion_pointtowards", { TOWARDS: "Dog" }], say(get("score") as never)]);
  const { project, told } = await merge(ours, theirs);
  const text = JSON.stringify(project.cat.blocks);
  // The quotes make each search match a whole string in the JSON, not a part of a longer one.
  expect([text.includes('"Rex"'), text.includes('"Dog"'), text.includes('"points"'), text.includes('"score"')]).toEqual(
    [true, false, true, false],
  );
  expect(told).toEqual([]);
});

// Ours loses the set block, the definition of "jump" and the variable, while theirs adds a script
// that needs all of this. It must come back without a conflict.
it("keeps variables and custom blocks that one side deleted and the other one has come to use", async () => {
  const ours = makeProject();
  for (const [id, block] of Object.entries(ours.cat.blocks!)) {
    // Deleting inside the loop does no harm, as Object.entries has made its list beforehand.
    if ("opcode" in block && !/^(event|looks|text)/.test(block.opcode)) delete ours.cat.blocks![id];
  }
  // "Cat 1" is the say block; the set block it led to is gone.
  (ours.cat.blocks!["Cat 1"] as { next: null }).next = null;
  ours.stage.variables = {};
  const { project, told } = await merge(ours, makeProject([flag, set("score", 2), call("jump")]));
  expect(project.stage.variables).toEqual({ [variableId("score")]: ["score", 0] });
  expect(JSON.stringify(project.cat.blocks)).toContain("procedures_definition");
  expect(told).toEqual([]);
});

// Both sides add "lives" under ids of their own. In the result there is one such variable, and
// blocks of theirs must use the id of ours.
it("takes variables for one when both sides have made them under the same name", async () => {
  const add = (id: string) => {
    const project = makeProject([flag, set("lives", 3)]);
    // Replacing in the JSON changes the id in the variables and in the blocks that use it alike.
    const renamed = JSON.parse(JSON.stringify(project).replaceAll(variableId("lives"), id)) as Project;
    // Parsing has made the shortcuts into copies, so they are taken from `targets` once more.
    const [stage, cat, dog] = renamed.targets as [StoredTarget, StoredTarget, StoredTarget];
    return { ...renamed, stage, cat, dog };
  };
  const { project } = await merge(add("mine"), add("theirs"));
  expect(Object.values(project.stage.variables!)).toEqual([
    ["score", 0],
    ["lives", 0],
  ]);
  // If a block still had the old id, it would point to a variable that no longer exists.
  expect(JSON.stringify(project)).not.toContain('"theirs"');
});

// The base has the extension "kite", ours is without it, and theirs has a new block "kite_fly".
// The entry and its address must both be there again.
it("keeps an extension with its address that one side deleted and the other one has come to use", async () => {
  const add = (project: Project) =>
    Object.assign(project, { extensions: ["kite"], extensionURLs: { kite: "https://kites.example/kite.js" } });
  const theirs = add(makeProject([flag, ["kite_fly"]]));
  const { project } = await merge(makeProject(), theirs, add(makeProject()));
  expect(project).toMatchObject({ extensions: theirs.extensions, extensionURLs: theirs.extensionURLs });
});

it("takes the sprite that every new project has for one when projects began apart, and others of one name for two", async () => {
  const theirs = makeProject([flag, say("ciao")]);
  // Other ids on every target, so that nothing can be paired by id.
  for (const target of theirs.targets) target.id = `other ${target.id}`;
  paint("b", "a")(theirs);
  // Cat differs in one costume of four, but Dog has no picture in common with the other Dog. So
  // the two cats become one, with "hello" once and "ciao" added, while the dogs stay two and the
  // second is called "Dog2".
  for (const costume of theirs.dog.costumes) Object.assign(costume, { assetId: "d".repeat(32) });
  const { project } = await merge(makeProject(), theirs, null);
  expect([sprites(project), saidTexts(project)]).toEqual([
    ["Stage", "Cat", "Dog", "Dog2"],
    ["hello", "ciao"],
  ]);
});

// Ours changes the text under the definition of "fly". Theirs moves the same say block away,
// behind the set block of the first script, and leaves the definition bare.
it("gives the second version of a custom block a name of its own, also when its parts have gone elsewhere", async () => {
  const [old, theirs] = [makeProject([define("fly"), say("up")]), makeProject([define("fly"), say("up")])];
  const ours = JSON.parse(JSON.stringify(old).replaceAll('"up"', '"down"')) as Project;
  // Takes the last match, since the first say block is the one with "hello".
  const find = (opcode: string) =>
    Object.entries<object>(theirs.cat.blocks!).findLast(([, block]) => "opcode" in block && block.opcode === opcode)!;
  const [, fly] = find("procedures_definition");
  const [up, sayUp] = find("looks_say");
  const [last, set] = find("data_setvariableto");
  // A move needs three changes that fit together: the old neighbour lets go, the new one points to
  // the block, and the block names its new parent.
  Object.assign(fly, { next: null });
  Object.assign(set, { next: up });
  Object.assign(sayUp, { parent: last });
  const { project } = await merge({ ...ours, cat: ours.targets[1]! } as Project, theirs, old);
  const codes = Object.values(project.cat.blocks!).flatMap((block) =>
    "mutation" in block ? block.mutation!.proccode : [],
  );
  // The number follows after a space, as freeCode makes it: "fly" is taken, so the second version
  // becomes "fly 2".
  expect(codes).toEqual(["jump", "fly", "fly 2"]);
});

it("lays new scripts of both sides beside each other", async () => {
  const ours = makeProject([flag, say("bye")]);
  const theirs = makeProject([flag, say("ciao")]);
  // The builder gives both new scripts the same ids. With another id for its first block, the
  // script of theirs counts as a different script and not as a change to that of ours.
  const id = Object.keys(theirs.cat.blocks!).find((each) => !(each in makeProject().cat.blocks!))!;
  const cat = JSON.parse(JSON.stringify(theirs.cat).replaceAll(`"${id}"`, '"new"')) as StoredTarget;
  theirs.targets[1] = cat;
  const { project } = await merge(ours, theirs);
  const tops = Object.values(project.cat.blocks!).filter((block) => "opcode" in block && block.topLevel);
  // Two scripts from the base and one new one from each side. The last has to move over to 400, or
  // it would lie on the other new one.
  expect(tops).toMatchObject([{ x: 0 }, { x: 0 }, { x: 0 }, { x: 400 }]);
});

// Both monitors stand at 5, 5 on their own side. The first keeps its place and the second goes
// below it, to 37.
it("shows new monitors of both sides, which each had put at the first open place", async () => {
  const add = (name: string) => {
    const project = makeProject();
    // The variable must exist too, as mergeMonitors drops a monitor whose variable its owner does
    // not have.
    project.stage.variables![variableId(name)] = [name, 0];
    const params = { VARIABLE: name };
    const monitor = { id: variableId(name), opcode: "data_variable", params, spriteName: null, width: 0, height: 0 };
    return Object.assign(project, { monitors: [{ ...monitor, x: 5, y: 5, visible: true }] });
  };
  const { project } = await merge(add("lives"), add("level"));
  expect(project.monitors).toMatchObject([{ y: 5 }, { x: 5, y: 37 }]);
});

// `make` puts "lives" either into Cat under the id "own" or into the stage under "shared", and
// lets the blocks of Cat use that id.
it("gives a sprite's own variable another name when the other side made one for all sprites", async () => {
  const make = (isOwn: boolean) => {
    const project = makeProject([flag, set("lives", 3)]);
    delete project.stage.variables![variableId("lives")];
    project[isOwn ? "cat" : "stage"].variables![isOwn ? "own" : "shared"] = ["lives", 0];
    // Cat gets its variable before this copy is made, so the copy has it as well.
    const text = JSON.stringify(project.cat).replaceAll(`"${variableId("lives")}"`, isOwn ? '"own"' : '"shared"');
    project.targets[1] = JSON.parse(text) as StoredTarget;
    return project;
  };
  const namesOf = ({ project }: Awaited<ReturnType<typeof merge>>) =>
    [project.stage, project.cat].map(({ variables }) => Object.values(variables!).map(([name]) => name));
  // A sprite sees the variables of the stage too, so the two may not share a name: the one of Cat
  // becomes "lives2". In the second case ours has deleted the shared one from the base, and Cat
  // can keep "lives".
  expect(namesOf(await merge(make(false), make(true)))).toEqual([["score", "lives"], ["lives2"]]);
  // The one for all sprites is deleted.
  expect(namesOf(await merge(make(true), make(false), make(false)))).toEqual([["score"], ["lives"]]);
});

// From the same script one side pulls the say block out to stand alone at 9, 9, and the other
// hangs it behind the set block. Both places are kept, so "up" is there twice, and one conflict is
// told.
it("tells about blocks that each side has moved to another place", async () => {
  const make = () => makeProject([flag, say("up")]);
  const [pulledOut, moved] = [make(), make()];
  const find = ({ cat }: Project, opcode: string) =>
    Object.entries<object>(cat.blocks!).findLast(([, block]) => "opcode" in block && block.opcode === opcode)!;
  for (const project of [pulledOut, moved]) Object.assign(find(project, "event_whenflagclicked")[1], { next: null });
  Object.assign(find(pulledOut, "looks_say")[1], { parent: null, topLevel: true, x: 9, y: 9 });
  const [last, set] = find(moved, "data_setvariableto");
  const [up, sayUp] = find(moved, "looks_say");
  Object.assign(set, { next: up });
  Object.assign(sayUp, { parent: last });
  const { project, told } = await merge(pulledOut, moved, make());
  expect([saidTexts(project), told]).toEqual([["hello", "up", "up"], ["Cat: script looks_say"]]);
});
