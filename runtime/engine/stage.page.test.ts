/*
 * Drives the renderer and the camera in a real browser page that is opened once for the file. The
 * set-up puts two helpers on the page's global object: one makes a machine with a stored drawing,
 * the other attaches a renderer to it. A test body runs inside the page and hands back plain
 * values, which are checked out here. Whether the renderer is attached before or after the project
 * is loaded matters, since some tests are about exactly that order.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import type { VirtualMachine } from "../index.ts";
import type { Renderer } from "../renderer/index.ts";
import { drawingId } from "../testing/build.ts";
import { openStagePage } from "../testing/page.ts";

/**
 * Shared by the tests, so a global that one of them replaces in the page stays replaced for the
 * next unless it is put back.
 */
let page: Page;

declare global {
  /** A machine whose sprites wear an orange square. */
  var makeMachine: () => VirtualMachine;
  /** Attaches a new renderer and waits until it shows all costumes. */
  var showStage: (vm: VirtualMachine) => Promise<Renderer>;
}

beforeAll(async () => {
  page = await openStagePage();
  // The function is sent to the page as text and cannot see this module's variables, so the id
  // goes along as an argument.
  await page.evaluate((drawingId) => {
    const { renderer, runtime } = stageModules;
    globalThis.makeMachine = () => {
      const vm = new runtime.VirtualMachine();
      const storage = new runtime.ZorbelStorage();
      const square = `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="300"><path fill="#fb0" d="M0 0h300v300H0z"/></svg>`;
      storage.createAsset(storage.AssetType.ImageVector, "svg", square, drawingId);
      vm.attachStorage(storage);
      return vm;
    };
    globalThis.showStage = async (vm) => {
      const stage = new renderer.Renderer(document.createElement("canvas"), -240, 240, -180, 180);
      vm.attachRenderer(stage);
      const isEmpty = (id: number) => stage.getBounds(id).left === stage.getBounds(id).right;
      // Gives up after five seconds and returns the stage anyway, so that a check fails instead of
      // this loop hanging. Without targets it ends at once, as when the project is loaded later.
      for (const end = performance.now() + 5000; performance.now() < end; ) {
        if (!vm.runtime.targets.some(({ drawableID }) => isEmpty(drawableID!))) break;
        await new Promise((resolve) => setTimeout(resolve, 10));
      }
      return stage;
    };
  }, drawingId);
});

test("another renderer shows all that the last one did, the grid in front of the backdrop", async () => {
  const { first, second, axis } = await page.evaluate(async () => {
    const vm = makeMachine();
    const picture = (stage: Renderer) => {
      vm.runtime._step();
      // A promise runs its function immediately, so the request is in place before the drawing
      // that follows.
      const address = new Promise<string>((resolve) => stage.requestSnapshot(resolve));
      stage.draw();
      return address;
    };
    const stage = await showStage(vm);
    vm.triggerCoordinate(true);
    await vm.loadProject(stageModules.buildProject({ Pip: {} }));
    vm.postSpriteInfo({ x: 120, y: -60, size: 20, direction: 120 });
    vm.runtime.bubbles.say(vm.editingTarget!, "say", "Hello!");
    const frame = new OffscreenCanvas(60, 40);
    frame.getContext("2d")!.fillRect(0, 0, 60, 40);
    vm.setVideoProvider({ enableVideo: async () => {}, disableVideo() {}, getFrame: () => frame });
    await vm.runtime.ioDevices.video.enableVideo();
    const first = await picture(stage);
    // At one pixel per stage unit this is x = 460 - 240 = 220 and y = 180 - 180 = 0: on the
    // horizontal axis, away from the sprite.
    const { r, g, b } = stage.extractColor(460, 180, 1).color;
    return { first, second: await picture(await showStage(vm)), axis: [r, g, b] };
  });
  expect(axis).toEqual([216, 216, 217]);
  expect(second).toBe(first);
});

test("a costume that turns out to be damaged when there is a renderer does not hide the others", async () => {
  const seen = await page.evaluate(async () => {
    const vm = makeMachine();
    await vm.loadProject(stageModules.buildProject({ Pip: {} }));
    const { storage } = vm.runtime;
    // Plain text under a PNG type: it cannot be decoded, which only shows once a renderer is
    // attached below.
    const asset = storage!.createAsset(storage!.AssetType.ImageBitmap, "png", "no picture");
    await vm.addCostume(`${asset.assetId}.png`, { name: "damaged" });
    vm.editingTarget!.setCostume(0);
    const stage = await showStage(vm);
    return vm.runtime.targets.map(({ drawableID }) => stage.touchesPoint(drawableID!, 50, -50));
  });
  expect(seen).toEqual([true, true]);
});

test("a picture that was cut short shows as far as it goes, and one that cannot be drawn stays in the project", async () => {
  const { size, kept } = await page.evaluate(async () => {
    const vm = makeMachine();
    await showStage(vm);
    await vm.loadProject(stageModules.buildProject({ Pip: {} }));
    const canvas = new OffscreenCanvas(20, 30);
    // 20 × 30 pixels of 4 bytes make 2400. Noise hardly compresses, so half of the file really
    // lacks part of the picture, while the size at the start of a PNG survives.
    canvas.getContext("2d")!.putImageData(new ImageData(crypto.getRandomValues(new Uint8ClampedArray(2400)), 20), 0, 0);
    const whole = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
    const files = { cut: whole.slice(0, whole.length / 2), foreign: new TextEncoder().encode("no picture") };
    const { storage } = vm.runtime;
    for (const [name, data] of Object.entries(files)) {
      await vm.addCostume(`${name}.png`, {
        name,
        asset: storage!.createAsset(storage!.AssetType.ImageBitmap, "png", data, name),
      });
    }
    // A stroke on what stands in for it, and undo.
    const index = vm.editingTarget!.getCostumes().findIndex(({ name }) => name === "foreign");
    // A copy, so that it keeps the old values even if the costume is altered in place.
    const before = { ...vm.editingTarget!.getCostumes()[index]! };
    await vm.updateBitmap(index, new ImageData(9, 9), 4, 4);
    await vm.putCostume(index, before);
    const saved = vm.saveProjectZb3DontZip();
    const cut = vm.editingTarget!.getCostumes().find(({ name }) => name === "cut");
    return {
      size: cut!.size,
      kept: Object.entries(files).map(([name, data]) => String(saved[`${name}.png`]) === String(data)),
    };
  });
  expect(size).toEqual([20, 30]);
  expect(kept).toEqual([true, true]);
});

test("a PNG costume shows its colours also when the browser has no room for more blobs", async () => {
  const [seen, drawn] = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(300, 300);
    const context = canvas.getContext("2d")!;
    context.fillStyle = "rgb(10 200 90 / 50%)";
    context.fillRect(0, 0, 300, 300);
    const file = await (await canvas.convertToBlob()).arrayBuffer();
    const vm = makeMachine();
    const stage = await showStage(vm);
    await vm.loadProject(stageModules.buildProject({ Pip: {} }));
    const { storage } = vm.runtime;
    const asset = storage!.createAsset(storage!.AssetType.ImageBitmap, "png", file);
    const { createImageBitmap } = window;
    // Refuses blobs only; other sources reach the browser's own function, which was kept above.
    window.createImageBitmap = async (source: ImageBitmapSource) => {
      if (source instanceof Blob) throw new DOMException("The source image could not be decoded.", "InvalidStateError");
      return createImageBitmap(source);
    };
    // Put back even when adding the costume fails, because later tests use the same page.
    await vm
      .addCostume(`${asset.assetId}.png`, { name: "half" })
      .finally(() => Object.assign(window, { createImageBitmap }));
    const { drawableID } = vm.editingTarget!;
    const { data, width, height } = stage.extractDrawableScreenSpace(drawableID!).imageData;
    // Four bytes per pixel, row by row: a picture of 300 × 300 gives 4 × (300 × 150 + 150) =
    // 180600.
    const middle = 4 * (width * (height >> 1) + (width >> 1));
    return [data.slice(middle, middle + 4), context.getImageData(9, 9, 1, 1).data].map((color) => [...color]);
  });
  expect(seen).toEqual(drawn);
});

test("the camera is back after the system has taken it away", async () => {
  const state = await page.evaluate(async () => {
    const streams: MediaStream[] = [];
    // Bound, because the browser's method throws when it is called without its object.
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await ask(wanted);
      streams.push(stream);
      return stream;
    };
    const camera = new stageModules.camera.VideoProvider();
    await camera.enableVideo();
    const [track] = streams[0]!.getVideoTracks();
    track!.stop();
    // Stopping a track from a script fires no such event, so it is sent by hand, as if the system
    // had ended the track.
    track!.dispatchEvent(new Event("ended"));
    while (streams.length < 2) await new Promise((resolve) => setTimeout(resolve, 50));
    // Read before the camera is turned off, which could end this track too.
    const { readyState } = streams[1]!.getVideoTracks()[0]!;
    camera.disableVideo();
    return readyState;
  });
  expect(state).toBe("live");
});
