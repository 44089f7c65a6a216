/*
 * Runs a small second-generation project from packed archive to finished scripts and checks what
 * arrives in the virtual machine. The project is packed with its one picture, loaded, started by
 * the green flag and stepped by hand. Both tests build a machine of their own from the same
 * constants, so neither sees what the other left behind. The first looks at the results of the
 * scripts and the state of the targets, the second at comments, assets, monitors and a block with
 * an unknown command.
 */
import { expect, test } from "vitest";
import { AssetType, md5, ZorbelStorage } from "../../storage/index.ts";
import { fromBase64 } from "../../util/base64.ts";
import { VirtualMachine } from "../../vm.ts";
import { joinPieces, packArchive } from "../pack.ts";

const picture = fromBase64(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNkYAAAAAYAAjCB0C8AAAAASUVORK5CYII=",
);
const pictureId = md5(picture);

/**
 * Stage and sprite share this costume. Its baseLayerID 0 and the ending of baseLayerMD5 together
 * give 0.png, the picture's name in the archive.
 */
const costumes = [
  {
    costumeName: "dot",
    baseLayerID: 0,
    baseLayerMD5: `${pictureId}.png`,
    bitmapResolution: 1,
    rotationCenterX: 1,
    rotationCenterY: 0,
  },
];

/**
 * The loop adds the three list items to sum, and only a sum above 5 lets the custom block run, so
 * a wrong list, loop or comparison shows in the two variables.
 */
const project = {
  objName: "Stage",
  variables: [{ name: "sum", value: 0, isPersistent: false }],
  lists: [
    {
      listName: "numbers",
      contents: [1, "2", 3],
      isPersistent: false,
      x: 5,
      y: 6,
      width: 90,
      height: 80,
      visible: true,
    },
  ],
  costumes,
  currentCostumeIndex: 0,
  tempoBPM: 90,
  videoAlpha: 0.25,
  info: { videoOn: false },
  children: [
    {
      objName: "Runner",
      variables: [{ name: "report", value: "", isPersistent: false }],
      costumes,
      sounds: [],
      anyX: 12,
      anyY: -7,
      scale: 0.5,
      direction: -90,
      rotationStyle: "leftRight",
      isDraggable: true,
      visible: true,
      scripts: [
        [
          10,
          20,
          [
            ["whenGreenFlag"],
            [
              "doForLoop",
              "i",
              ["lineCountOfList:", "numbers"],
              [["changeVar:by:", "sum", ["getLine:ofList:", ["readVariable", "i"], "numbers"]]],
            ],
            [
              "doIfElse",
              [">", ["readVariable", "sum"], "5"],
              [["call", "note %s twice %b", "big", ["=", "a", "A"]]],
              null,
            ],
            ["wizardry", 7],
          ],
        ],
        [
          10,
          300,
          [
            ["procDef", "note %s twice %b", ["word", "flag"], ["", false], true],
            [
              "doIf",
              ["getParam", "flag", "b"],
              [["setVar:to:", "report", ["concatenate:with:", ["getParam", "word", "r"], ["getParam", "word", "r"]]]],
            ],
          ],
        ],
      ],
      scriptComments: [
        [1, 2, 100, 50, true, 2, "adds up"],
        [3, 4, 100, 50, false, -1, "free"],
      ],
    },
    { target: "Runner", cmd: "getVar:", param: "report", mode: 2, x: 1, y: 2, visible: true, isDiscrete: true },
    { target: "Runner", cmd: "xpos", param: null, mode: 1, x: 1, y: 30, visible: false },
  ],
};

async function runOldProject(): Promise<VirtualMachine> {
  const json = new TextEncoder().encode(JSON.stringify(project));
  const vm = new VirtualMachine();
  vm.attachStorage(new ZorbelStorage());
  await vm.loadProject(
    joinPieces(
      await packArchive([
        ["project.json", json],
        ["0.png", picture],
      ]),
    ),
  );
  vm.greenFlag();
  // No timer drives the runtime here; twenty steps leave room for three rounds of the loop and the
  // call after it.
  for (let i = 0; i < 20; i++) vm.runtime._step();
  return vm;
}

test("a project of the second generation runs like its current form", async () => {
  const vm = await runOldProject();
  const [stage, runner] = vm.runtime.targets;
  // The items are 1, "2" and 3, and the text counts as a number: 1 + 2 + 3.
  expect(stage!.lookupVariableByNameAndType("sum")?.value).toBe(6);
  // "a" equals "A" without regard to case, so flag is true and word is joined to itself.
  expect(runner!.lookupVariableByNameAndType("report")?.value).toBe("bigbig");
  // A videoAlpha of 0.25 becomes 100 - 100 * 0.25 = 75.
  expect(stage).toMatchObject({ tempo: 90, videoTransparency: 75, videoState: "off" });
  expect(runner).toMatchObject({
    x: 12,
    y: -7,
    size: 50,
    direction: -90,
    rotationStyle: "left-right",
    draggable: true,
  });
});

test("its comments, assets, monitors and unknown blocks come along", async () => {
  const vm = await runOldProject();
  const runner = vm.runtime.targets[1]!;
  const [attached, free] = Object.values(runner.comments);
  // The comment names the third block in reading order: the hat, the loop, the length of the list.
  expect(runner.blocks.getBlock(attached!.blockId!)?.opcode).toBe("data_lengthoflist");
  // The place -1 names no block, which leaves the comment free, and its false fifth member folds
  // it.
  expect(free).toMatchObject({ blockId: null, minimized: true, text: "free" });
  expect(runner.getCostumes()[0]).toMatchObject({ assetId: pictureId, md5ext: `${pictureId}.png`, rotationCenterX: 1 });
  // The archive had the picture under a number; from here on it is found by its hash.
  expect(await vm.storage!.load(AssetType.ImageBitmap, pictureId, "png")).toMatchObject({ data: picture });
  expect(Object.values(runner.blocks._blocks).map(({ opcode }) => opcode)).toContain("wizardry");
  const monitors = [...vm.runtime.getMonitorState().values()].map(({ opcode, mode, visible, spriteName }) => [
    opcode,
    mode,
    visible,
    spriteName,
  ]);
  // Watchers come first, in the order of the children, and lists after them. The old modes 2 and 1
  // turn into large and default.
  expect(monitors).toEqual([
    ["data_variable", "large", true, "Runner"],
    ["motion_xposition", "default", false, "Runner"],
    ["data_listcontents", "list", true, null],
  ]);
});
