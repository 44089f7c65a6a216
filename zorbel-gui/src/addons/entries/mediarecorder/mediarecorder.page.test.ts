/*
 * Runs the recorder in an editor page and checks the videos it makes and the microphones it gives
 * back. Wrapped browser functions put each blob and each microphone stream into a global of the
 * page, where the tests count and decode them. The second test walks through its cases in one
 * editor, so the video counts build on each other, from 0 after the wait that was given up to 3
 * after the motionless stage.
 */
import { expect, test } from "vitest";
import type { AudioEngine } from "#runtime/audio/index.ts";
import { type OpenedEditor, openEditor } from "../../testing/open-editor.ts";

interface Kept {
  videos: Blob[];
  microphones: MediaStream[];
}
declare const kept: Kept;

/** Keeps what is offered as a download, and the microphones that were opened. */
async function open(look = {}) {
  const opened = await openEditor({ mediarecorder: {} }, look);
  await opened.page.evaluate(() => {
    const made: Kept = { videos: [], microphones: [] };
    Object.assign(globalThis, { kept: made });
    const { createObjectURL } = URL;
    URL.createObjectURL = (video: Blob) => {
      made.videos.push(video);
      return createObjectURL(video);
    };
    const devices = navigator.mediaDevices;
    // Bound, as getUserMedia fails when it is called without its MediaDevices object.
    const ask = devices.getUserMedia.bind(devices);
    devices.getUserMedia = async (wish) => {
      const stream = await ask(wish);
      made.microphones.push(stream);
      return stream;
    };
  });
  return { ...opened, item: opened.page.locator(".za-record") };
}

/**
 * A track's readyState is "live" while the microphone is open and "ended" once it was stopped.
 */
const state = ({ page }: OpenedEditor) =>
  page.evaluate(() => ({
    videos: kept.videos.length,
    microphones: kept.microphones.map((stream) => stream.getTracks()[0]!.readyState),
  }));

test.each([{}, { windows: false, locale: "ar", theme: "dark" }])(
  "records the stage with sounds and microphone, and frees them, %j",
  async (look) => {
    const opened = await open(look);
    const { editor, errors, item, page } = opened;
    // Remembered instead of written out, since the second look has another language.
    const idle = await item.textContent();
    await item.click();
    await page.locator("#recordOptionSecondsInput").fill("2");
    await page.locator("#recordOptionMicInput").check();
    await page.locator('.mediaRecorderPopup button[class*="ok-button"]').click();
    // The button has a title only while it waits for the flag. A flag clicked earlier would be
    // missed, and the recording would not start.
    await expect.poll(() => item.getAttribute("title")).not.toBe("");
    await editor.evaluate(({ vm }) => vm.greenFlag());
    await expect.poll(() => state(opened), { timeout: 10_000 }).toEqual({ videos: 1, microphones: ["ended"] });
    expect(await item.textContent()).toBe(idle);
    const { duration, sound, width } = await page.evaluate(async () => {
      const video = document.createElement("video");
      // This goes through the wrapper as well and adds the same blob to the list once more, so the
      // videos have to be counted before.
      video.src = URL.createObjectURL(kept.videos[0]!);
      await new Promise((resolve) => video.addEventListener("loadeddata", resolve));
      // Serves for decoding alone: the decoded buffer is as long as the sound, not as this
      // context's single sample.
      const context = new OfflineAudioContext(1, 1, 48000);
      const samples = await context.decodeAudioData(await kept.videos[0]!.arrayBuffer());
      return { duration: video.duration, sound: samples.duration, width: video.videoWidth };
    });
    expect(duration).toBeGreaterThan(1.8);
    expect(duration).toBeLessThan(3);
    expect(sound).toBeGreaterThan(1.5);
    expect(width).toBeGreaterThan(0);
    expect(errors).toEqual([]);
  },
);

test("a wait can be given up, and the project's stop ends a recording", async () => {
  const opened = await open();
  const { editor, errors, item, page } = opened;
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
  await item.click();
  await press("Cancel");
  await item.click();
  await page.locator("#recordOptionMicInput").check();
  await press("Start");
  await page.getByText("Waiting...").click();
  await expect.poll(() => item.textContent()).toBe("Record");
  // The microphone is opened before the wait for the flag, so giving up has to close it although
  // no video was made.
  expect(await state(opened)).toEqual({ videos: 0, microphones: ["ended"] });

  await item.click();
  await press("Start");
  await page.getByText("Waiting...").waitFor();
  await editor.evaluate(({ vm }) => vm.greenFlag());
  await page.getByText("Stop Recording").waitFor();
  // The tone enters at the engine's input node, which the recorder taps. If the project's sound
  // were missing from the video, the loudest sample would be near 0.
  await editor.evaluate(({ vm }) => {
    const { audioContext, inputNode } = vm.runtime.audioEngine as AudioEngine;
    const tone = new OscillatorNode(audioContext);
    tone.connect(inputNode);
    tone.start();
  });
  await page.waitForTimeout(500);
  await editor.evaluate(({ vm }) => vm.stopAll());
  await expect.poll(async () => (await state(opened)).videos).toBe(1);
  const loudest = await page.evaluate(async () => {
    const context = new OfflineAudioContext(1, 1, 48000);
    const samples = await context.decodeAudioData(await kept.videos[0]!.arrayBuffer());
    return samples.getChannelData(0).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  });
  expect(loudest).toBeGreaterThan(0.3);

  await item.click();
  await page.locator("#recordOptionFlagInput").uncheck();
  expect(await page.locator("#recordOptionStopInput").isDisabled()).toBe(true);
  await page.locator("#recordOptionDelayInput").fill("1");
  await press("Start");
  // Nothing can be stopped yet.
  await page.getByText("Starting in 1...").click();
  await page.getByText("Stop Recording").waitFor();
  // Without the flag option the stop option does not count, so this must leave the recording
  // running; the click below is what ends it.
  await editor.evaluate(({ vm }) => vm.stopAll());
  await page.waitForTimeout(300);
  await item.click();
  await expect.poll(async () => (await state(opened)).videos).toBe(2);

  // A stage on which nothing moves.
  await item.click();
  await page.locator("#recordOptionFlagInput").uncheck();
  await page.locator("#recordOptionSecondsInput").fill("1");
  await press("Start");
  await expect.poll(async () => (await state(opened)).videos).toBe(3);
  expect(await page.evaluate(() => kept.videos[2]!.size)).toBeGreaterThan(0);

  // Nobody could end a countdown of hours.
  await item.click();
  await page.locator("#recordOptionFlagInput").uncheck();
  // The field's maximum of 600 does not hold back what is filled in; record cuts the delay to 600
  // before it counts down.
  await page.locator("#recordOptionDelayInput").fill("9999");
  await press("Start");
  await page.getByText("Starting in 600...").waitFor();
  expect(errors).toEqual([]);
});
