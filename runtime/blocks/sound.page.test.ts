import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import type { Stack } from "../testing/build.ts";
import { openStagePage } from "../testing/page.ts";

let page: Page;

beforeAll(async () => {
  page = await openStagePage();
});

/**
 * Runs a script of a sprite with the sounds "low" (200 Hz) and "high" (500 Hz), 1.6 seconds each, and tells what is
 * heard at those times: the pitch, and how loud it is left and right in tenths. A pause of 1.5 seconds does not count.
 */
function hear(script: Stack, times: number[], pauseAt: number) {
  return page.evaluate(
    async ({ script, times, pauseAt }) => {
      const { audio, buildProject, runtime, sound } = stageModules;
      const vm = new runtime.VirtualMachine();
      const engine = new audio.AudioEngine();
      vm.attachStorage(new runtime.ZorbelStorage());
      vm.attachAudioEngine(engine);
      const project = buildProject({ Pip: { scripts: [[["event_whenflagclicked"], ...script]] } });
      for (const target of project.targets as { costumes: unknown[] }[]) target.costumes = [];
      await vm.loadProject({ ...project, extensions: ["music"] });
      const { storage } = vm.runtime;
      vm.setEditingTarget(vm.runtime.getSpriteTargetByName("Pip")!.id);
      for (const [name, frequency] of [["low", 200] as const, ["high", 500] as const]) {
        const data = sound.makeSound(1.6, sound.tone(frequency));
        const asset = storage!.createAsset(storage!.AssetType.Sound, "wav", data, null, true);
        await vm.addSound({ name, asset, dataFormat: "wav", format: "" });
      }
      const ears = sound.listen(engine);
      vm.start();
      vm.greenFlag();
      const heard: string[] = [];
      let now = 0;
      for (const time of times) {
        await sound.wait(time - now);
        now = time;
        const { left, right } = ears.read(100);
        const sides = [left, right].map((side) => Math.round(sound.loudest(side) * 10));
        const frequency = sound.frequencyOf(sides[0]! > 0 ? left : right, engine.audioContext.sampleRate);
        heard.push(Math.max(...sides) > 0 ? `${Math.round(frequency)} Hz ${sides}` : "silence");
        if (time === pauseAt) {
          vm.runtime.pauseControl.setPaused(true);
          await sound.wait(1500);
          vm.runtime.pauseControl.setPaused(false);
        }
      }
      vm.quit();
      engine.dispose();
      return heard;
    },
    { script, times, pauseAt },
  );
}

test.each<[string, Stack, Record<number, string>, number?]>([
  [
    "pitch, waiting and volume",
    [
      ["sound_seteffectto", { EFFECT: "PITCH", VALUE: 120 }],
      ["sound_playuntildone", { SOUND_MENU: "low" }],
      ["sound_cleareffects"],
      ["sound_play", { SOUND_MENU: "high" }],
      ["sound_setvolumeto", { VOLUME: 20 }],
    ],
    { 500: "400 Hz 5,5", 1400: "500 Hz 1,1" },
  ],
  [
    "a pause of the project",
    [
      ["sound_playuntildone", { SOUND_MENU: "low" }],
      ["sound_play", { SOUND_MENU: "high" }],
      ["control_wait", { DURATION: 0.9 }],
      ["sound_stopallsounds"],
    ],
    { 600: "200 Hz 5,5", 1200: "200 Hz 5,5", 2100: "500 Hz 5,5", 3000: "silence" },
    600,
  ],
  [
    "notes of a clarinet",
    [
      ["music_setInstrument", { INSTRUMENT: 12 }],
      ["sound_seteffectto", { EFFECT: "PAN", VALUE: 100 }],
      ["music_playNoteForBeats", { NOTE: 69, BEATS: 0.9 }],
      ["sound_seteffectto", { EFFECT: "PAN", VALUE: -100 }],
      ["music_playNoteForBeats", { NOTE: 81, BEATS: 0.9 }],
    ],
    { 500: "440 Hz 0,2", 1400: "880 Hz 2,0", 2500: "silence" },
  ],
])("%s", async (_, script, expected, pauseAt = -1) => {
  expect(await hear(script, Object.keys(expected).map(Number), pauseAt)).toEqual(Object.values(expected));
});

test("notes that went by in a page that was still silent do not sound all at once", async () => {
  const loudest = await page.evaluate(async () => {
    const { audio, buildProject, runtime, sound } = stageModules;
    const vm = new runtime.VirtualMachine();
    const engine = new audio.AudioEngine();
    vm.attachStorage(new runtime.ZorbelStorage());
    vm.attachAudioEngine(engine);
    const note: Stack = [["music_playNoteForBeats", { NOTE: 60, BEATS: 0.15 }]];
    const forever: Stack = [["event_whenflagclicked"], ["control_forever", { SUBSTACK: note }]];
    const project = buildProject({ Pip: { scripts: [forever] } });
    for (const target of project.targets as { costumes: unknown[] }[]) target.costumes = [];
    await vm.loadProject({ ...project, extensions: ["music"] });
    const ears = sound.listen(engine);
    await engine.audioContext.suspend();
    vm.start();
    vm.greenFlag();
    await sound.wait(3000);
    await engine.audioContext.resume();
    await sound.wait(300);
    const { left } = ears.read();
    vm.quit();
    engine.dispose();
    return sound.loudest(left);
  });
  expect(loudest).toBeGreaterThan(0.2);
  expect(loudest).toBeLessThan(1);
});

test("the microphone goes with the project that listened to it", async () => {
  const states = await page.evaluate(async () => {
    const { audio, buildProject, runtime, sound } = stageModules;
    const vm = new runtime.VirtualMachine();
    const engine = new audio.AudioEngine();
    vm.attachStorage(new runtime.ZorbelStorage());
    vm.attachAudioEngine(engine);
    const project = buildProject({});
    for (const target of project.targets as { costumes: unknown[] }[]) target.costumes = [];
    const tracks: MediaStreamTrack[] = [];
    // Browsers keep whatever listens to a microphone until its context closes.
    const contexts: BaseAudioContext[] = [];
    const { MediaStreamAudioSourceNode } = globalThis;
    globalThis.MediaStreamAudioSourceNode = class extends MediaStreamAudioSourceNode {
      constructor(context: AudioContext, options: MediaStreamAudioSourceOptions) {
        super(context, options);
        contexts.push(context);
      }
    };
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wish) => {
      const stream = await ask(wish);
      tracks.push(...stream.getTracks());
      return stream;
    };
    for (let i = 0; i < 2; i++) {
      await vm.loadProject(structuredClone(project));
      while (vm.runtime.ioDevices.microphone.getLoudness() < 0) await sound.wait(20);
    }
    const seen = [tracks.map(({ readyState }) => readyState), contexts.map(({ state }) => state === "closed")];
    engine.dispose();
    return seen;
  });
  expect(states).toEqual([
    ["ended", "live"],
    [true, false],
  ]);
});
