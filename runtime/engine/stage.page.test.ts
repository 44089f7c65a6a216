import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { drawingId } from "../testing/build.ts";
import { openBrowser, openStagePage } from "../testing/page.ts";
import type {} from "../testing/page-entry.ts";

let browser: Browser;
let page: Page;

beforeAll(async () => {
  browser = await openBrowser();
  page = await openStagePage(browser);
});
afterAll(() => browser?.close());

test("another renderer shows all that the last one did, the grid in front of the backdrop", async () => {
  const { first, second, axis } = await page.evaluate(async (drawingId) => {
    const { buildProject, renderer, runtime } = stageModules;
    const attach = () => {
      const stage = new renderer.Renderer(document.createElement("canvas"), -240, 240, -180, 180);
      vm.attachRenderer(stage);
      return stage;
    };
    const picture = async (stage: InstanceType<typeof renderer.Renderer>) => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      vm.runtime._step();
      const address = new Promise<string>((resolve) => stage.requestSnapshot(resolve));
      stage.draw();
      return address;
    };
    const vm = new runtime.VirtualMachine();
    const storage = new runtime.ZorbelStorage();
    const svg =
      '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"><path fill="#fb0" d="M0 0h400v300H0z"/></svg>';
    storage.createAsset(storage.AssetType.ImageVector, "svg", svg, drawingId);
    vm.attachStorage(storage);
    const stage = attach();
    vm.triggerCoordinate(true);
    await vm.loadProject(buildProject({ Pip: {} }));
    vm.postSpriteInfo({ x: 120, y: -60, size: 20, direction: 120 });
    vm.runtime.bubbles.say(vm.editingTarget!, "say", "Hello!");
    const frame = new OffscreenCanvas(60, 40);
    frame.getContext("2d")!.fillRect(0, 0, 60, 40);
    vm.setVideoProvider({ enableVideo: async () => {}, disableVideo() {}, getFrame: () => frame });
    await vm.runtime.ioDevices.video.enableVideo();
    const first = await picture(stage);
    const { r, g, b } = stage.extractColor(460, 180, 1).color;
    return { first, second: await picture(attach()), axis: [r, g, b] };
  }, drawingId);
  expect(axis).toEqual([216, 216, 217]);
  expect(second).toBe(first);
});

test("a costume that turns out to be damaged when there is a renderer does not hide the others", async () => {
  const seen = await page.evaluate(async (drawingId) => {
    const { buildProject, renderer, runtime } = stageModules;
    const vm = new runtime.VirtualMachine();
    const storage = new runtime.ZorbelStorage();
    const svg =
      '<svg xmlns="http://www.w3.org/2000/svg" width="99" height="99"><path fill="#fb0" d="M0 0h99v99H0z"/></svg>';
    storage.createAsset(storage.AssetType.ImageVector, "svg", svg, drawingId);
    vm.attachStorage(storage);
    await vm.loadProject(buildProject({ Pip: {} }));
    const asset = storage.createAsset(storage.AssetType.ImageBitmap, "png", "no picture");
    await vm.addCostume(`${asset.assetId}.png`, { name: "damaged" });
    vm.editingTarget!.setCostume(0);
    const stage = new renderer.Renderer(document.createElement("canvas"), -240, 240, -180, 180);
    vm.attachRenderer(stage);
    await new Promise((resolve) => setTimeout(resolve, 300));
    return vm.runtime.targets.map(({ drawableID }) => stage.touchesPoint(drawableID!, 50, -50));
  }, drawingId);
  expect(seen).toEqual([true, true]);
});
