/*
 * Works the sound editor with clicks and keys and reads the outcome from the `vm` in the page:
 * names, assets, lengths and samples. Every test but the one that records uploads ramps, whose
 * values tell which part of a sound ended up where. An asset that differs shows that an edit has
 * arrived, and one that is the same again shows that undo or redo gave it back. Edits take time,
 * so the tests poll or wait for `vm.settleEdits`, and some click on purpose before the page can
 * answer. The hook below removes the sound that is there already, so uploads start at index 0.
 */
import { beforeEach, expect, it } from "vitest";
import { encodeWav } from "#runtime/audio/wav.ts";
import { app, dispatch, page, part } from "./shared.ts";

/**
 * Samples per second, so a place in a sound is its time multiplied by this. In `ramp(0, 0.8)`
 * sample 2205 is at 0.1 seconds and holds 0.08, and sample 11,025 is in the middle and holds 0.4.
 */
const RATE = 22_050;

/** A sound whose samples all differ, so that each can be told from the others. */
const ramp = (from: number, to: number, seconds = 1): Float32Array =>
  Float32Array.from({ length: RATE * seconds }, (_, i) => from + ((to - from) * i) / RATE / seconds);
const wavFile = (name: string, ...channels: Float32Array[]) => ({
  name,
  mimeType: "audio/wav",
  buffer: Buffer.from(encodeWav(RATE, channels)),
});

// The default project has a sound of its own.
beforeEach(() => page.evaluate(() => void vm.deleteSound(0)));

async function upload(...files: { name: string; mimeType: string; buffer: Buffer }[]) {
  await page.getByRole("tab", { name: "Sounds" }).click();
  // Returns once the files are handed over, not once they are imported. What follows has to wait
  // for a sign of the sounds themselves.
  await part("selector_wrapper").locator("input[type=file]").setInputFiles(files);
}
/** The name, the asset and some samples, in thousandths, of each sound. */
const sounds = (...places: number[]) =>
  page.evaluate(
    (indices) =>
      vm.editingTarget!.getSounds().map(({ name, assetId }, i) => {
        const buffer = vm.getSoundBuffer(i)!;
        // Reads the first channel only, which matters for the file whose sound is all in the
        // second.
        const samples = buffer.getChannelData(0);
        // Rounding to thousandths keeps small losses of encoding out of the comparison. A place
        // behind the end gives NaN, which equals none of the expected numbers.
        return { name, assetId, length: buffer.length, at: indices.map((place) => Math.round(samples[place]! * 1000)) };
      }),
    places,
  );
const assetOf = async (index: number) => (await sounds())[index]!.assetId;

/**
 * Drags over the waveform. Start and end are fractions of its width, so 0.5 to 1 is the second
 * half. The steps in between give the page several moves to follow, as a hand would.
 */
async function selectPart(start: number, end: number) {
  const { x, y, width } = (await part("sound-editor_waveform-container").boundingBox())!;
  await page.mouse.move(x + width * start, y + 60);
  await page.mouse.down();
  await page.mouse.move(x + width * end, y + 60, { steps: 4 });
  await page.mouse.up();
}

it("changes the selected half alone, and undo and redo give the same bytes again", async () => {
  await upload(wavFile("ramp.wav", ramp(0, 0.8)), wavFile("none.wav", new Float32Array(0)));
  // A file without samples is refused by name, while the good one beside it is still imported.
  await page.getByText("Could not import: none.wav").waitFor();
  await selectPart(0.5, 1);
  // Collects the asset after each step, four in the end: the file as uploaded and one for each
  // effect. The walks back and forth below compare against this list.
  const states = [await assetOf(0)];
  for (const effect of ["Reverse", "Faster", "Robot"]) {
    await page.getByRole("button", { name: effect }).click();
    await expect.poll(() => assetOf(0)).not.toBe(states.at(-1));
    states.push(await assetOf(0));
    // Samples at 0.1 and 0.4 seconds, both before the selected half. Their values from the ramp,
    // 80 and 320 thousandths, must survive all three effects.
    const [sound] = await sounds(2205, 8820);
    expect(sound!.at).toEqual([80, 320]);
  }
  // Whoever looks at his scripts in between loses none of it.
  const lookElsewhere = async () => {
    for (const name of ["Code", "Sounds"]) await page.getByRole("tab", { name }).click();
  };
  await lookElsewhere();
  // Three undos, from the last but one state back to the first. The redos further down go the same
  // way forward, from the second to the last.
  for (const state of states.slice(0, -1).reverse()) {
    await page.getByTitle("Undo").click();
    await expect.poll(() => assetOf(0)).toBe(state);
  }
  await lookElsewhere();
  for (const state of states.slice(1)) {
    await page.keyboard.press("Control+y");
    await expect.poll(() => assetOf(0)).toBe(state);
  }
});

it.each(["Faster", "Slower"])("makes the selected part %s and leaves each sample around it", async (effect) => {
  await upload(wavFile("ramp.wav", ramp(0.1, 0.8)));
  // The time appears once the sound is loaded and its waveform can be dragged over.
  await page.getByText("0.00 / 00:01.00").waitFor();
  const file = await assetOf(0);
  const samples = () => page.evaluate(() => [...vm.getSoundBuffer(0)!.getChannelData(0)]);
  const before = await samples();
  await selectPart(0.25, 0.5);
  await page.getByRole("button", { name: effect }).click();
  await expect.poll(() => assetOf(0)).not.toBe(file);
  const after = await samples();
  expect(after.length < before.length).toBe(effect === "Faster");
  // The selection runs from 0.25 to 0.5 seconds. The first 0.2 and the last 0.45 seconds are
  // compared, which leaves 0.05 on either side for the inexact edges of a mouse drag. The end is
  // counted from behind, because the sound's length has changed.
  expect(after.slice(0, RATE * 0.2)).toEqual(before.slice(0, RATE * 0.2));
  expect(after.slice(-RATE * 0.45)).toEqual(before.slice(-RATE * 0.45));
});

it("hears all channels of a sound, and undo gives its own file back", async () => {
  // The left channel is silent and the right one carries the ramp. Whatever looks at the first
  // channel alone would find nothing.
  await upload(wavFile("right.wav", new Float32Array(RATE), ramp(0, 0.8)));
  await page.getByText("0.00 / 00:01.00").waitFor();
  const file = await assetOf(0);
  await page.getByRole("button", { name: "Copy to New" }).click();
  // Copying with nothing selected takes the whole sound, down to the same asset, and does not mix
  // its channels.
  await expect.poll(() => assetOf(1)).toBe(file);
  // What makes a new sound can be pasted, too.
  expect(await page.getByRole("button", { name: "Paste" }).isEnabled()).toBe(true);
  await part("selector_list-item").first().click();
  await page.getByRole("button", { name: "Reverse" }).click();
  // Reversed, the sound begins with its former end: 0 on the left and 0.8 on the right. Mixed into
  // one, that is their mean of 0.4, hence 400.
  await expect.poll(async () => (await sounds(0))[0]!.at).toEqual([400]);
  await page.getByTitle("Undo").click();
  await expect.poll(() => assetOf(0)).toBe(file);
  // Two channels again, so undo brought back the file itself and not a mixed version of it.
  expect(await page.evaluate(() => vm.getSoundBuffer(0)!.numberOfChannels)).toBe(2);
  await page.getByTitle("Redo").click();
  await expect.poll(async () => (await sounds(0))[0]!.at).toEqual([400]);
});

it("is edited with the keyboard, and keeps what was copied for another sprite", async () => {
  const editor = part("sound-editor_editor-container");
  await upload(wavFile("ramp.wav", ramp(0, 0.8, 20)));
  await page.getByText("0.00 / 00:20.00").waitFor();
  await page.keyboard.press("Space");
  await editor.getByTitle("Stop").waitFor();
  await page.keyboard.press("Space");
  await editor.getByTitle("Play").waitFor();
  // Whoever has clicked the stage plays the project.
  await part("stage_stage").locator("canvas").first().click();
  await page.keyboard.press("Space");
  expect(await editor.getByTitle("Play").isVisible()).toBe(true);
  // With the focus on a button, Space presses that button and does not start the sound. Nothing is
  // selected yet, so this copies all 20 seconds.
  await editor.getByRole("button", { name: "Copy", exact: true }).press("Space");
  expect(await editor.getByRole("button", { name: "Paste" }).isEnabled()).toBe(true);
  // Text that is selected in a field is no longer meant once that is left.
  await editor.getByRole("textbox").dblclick();
  await selectPart(0.5, 1);
  // Has to copy the selected 10 seconds of sound and not the word in the name field. The paste at
  // the end tells the difference.
  await page.keyboard.press("Control+c");
  // An impatient hand takes out no more than what is selected.
  await page.evaluate(() => {
    // Both keys arrive before the page can finish the first deletion. The second must not go on to
    // take something from the 10 seconds that are left.
    for (let i = 0; i < 2; i++) document.dispatchEvent(new KeyboardEvent("keydown", { key: "Backspace" }));
  });
  const lengths = async () => (await sounds()).map(({ length }) => Math.round(length / RATE));
  // Waits for edits that are still being worked out, so the length read next is final and a second
  // deletion could not slip in after it.
  await page.evaluate(() => vm.settleEdits());
  expect(await lengths()).toEqual([10]);
  // The stage has no sounds, and with them no editor.
  const [sprite, stage] = await page.evaluate(() => [vm.editingTarget!.id, vm.runtime.targets[0]!.id]);
  // Goes to the stage and back, which takes the sound editor away and makes a new one. What was
  // copied has to outlive that.
  await page.evaluate((id) => vm.setEditingTarget(id), stage!);
  await editor.waitFor({ state: "detached" });
  await page.evaluate((id) => vm.setEditingTarget(id), sprite!);
  await editor.waitFor();
  await page.keyboard.press("Control+v");
  // The 10 seconds that were left and the 10 that were copied last. Had the first copy of the
  // whole sound still been there, it would be 30.
  await expect.poll(lengths).toEqual([20]);
});

it("delivers an effect to the sound that it was meant for, whatever is chosen meanwhile", async () => {
  await upload(wavFile("up.wav", ramp(0, 0.8)), wavFile("down.wav", ramp(0.8, 0)));
  await part("selector_list-item").filter({ hasText: "up" }).click();
  await page.getByText("0.00 / 00:01.00").waitFor();
  await page.evaluate(() => {
    const button = (text: string) =>
      [...document.querySelectorAll("[role=button]")].find((one) => one.textContent === text);
    // Both clicks happen within one call, so the other sound is chosen while the effect on "up" is
    // still being worked out.
    (button("Reverse") as HTMLElement).click();
    const tiles = [...document.querySelectorAll<HTMLElement>('[class*="selector_list-item"]')];
    tiles.find((tile) => tile.textContent!.includes("down"))!.click();
  });
  // As whoever saves does.
  await page.evaluate(() => vm.settleEdits());
  // "up" ran from 0 to 0.8, so reversed it starts at 800 and has 400 in the middle. "down" has
  // these values from the start. Had the effect gone to the wrong sound, both would start at 0.
  expect((await sounds(0, 11_025)).map(({ name, at }) => [name, ...at])).toEqual([
    ["up", 800, 400],
    ["down", 800, 400],
  ]);
  // The finished effect must not pull the editor back to the sound it belongs to.
  expect(await part("sound-editor_editor-container").getByRole("textbox").inputValue()).toBe("down");
});

it("goes on with a sound whose effect is still being worked out when the user comes back to it", async () => {
  await upload(wavFile("up.wav", ramp(0, 0.8)), wavFile("down.wav", ramp(0.8, 0)));
  await part("selector_list-item").filter({ hasText: "up" }).click();
  await page.getByText("0.00 / 00:01.00").waitFor();
  const before = await assetOf(0);
  await page.evaluate(async () => {
    const click = (selector: string, text: string) =>
      [...document.querySelectorAll<HTMLElement>(selector)].find((one) => one.textContent!.includes(text))!.click();
    click("[role=button]", "Reverse");
    click('[class*="selector_list-item"]', "down");
    // Gives way to pending promise callbacks and no more, so that the choice of a sound can take
    // hold while the effect is still under way.
    await Promise.resolve();
    click('[class*="selector_list-item"]', "up");
    await Promise.resolve();
    click("[role=button]", "Slower");
  });
  // Tells the two effects apart: a first sample of 800 means reversed, and more samples than one
  // second holds means slowed down.
  const state = async () => {
    const { at, length } = (await sounds(0))[0]!;
    return { first: at[0], isLonger: length > RATE };
  };
  // Both effects have to be there, so "Slower" went on from the reversed sound and not from the
  // one before. The undos then take them back one at a time, the later one first.
  await expect.poll(state).toEqual({ first: 800, isLonger: true });
  await page.getByTitle("Undo").click();
  await expect.poll(state).toEqual({ first: 800, isLonger: false });
  await page.getByTitle("Undo").click();
  await expect.poll(state).toEqual({ first: 0, isLonger: false });
  expect(await assetOf(0)).toBe(before);

  // An effect that is undone before it is there.
  const button = await page.getByRole("button", { name: "Slower" }).elementHandle();
  // The click and Control+z come in one call, so the undo is asked for before the effect has a
  // result.
  await button!.evaluate((element) => {
    (element as HTMLElement).click();
    document.dispatchEvent(new KeyboardEvent("keydown", { key: "z", ctrlKey: true }));
  });
  // The effect still ends up as a step that can be done again, and nothing is left to undo.
  await page.locator('button[title="Redo"]:enabled').waitFor();
  await page.locator('button[title="Undo"]:disabled').waitFor();
  expect(await assetOf(0)).toBe(before);
});

it("can still undo an edit of a sound after the language, the tab and another sound changed, and no more than that", async () => {
  await upload(wavFile("up.wav", ramp(0, 0.8)), wavFile("down.wav", ramp(0.8, 0)));
  await page.locator('input[value="down"]').fill("fall");
  await page.keyboard.press("Enter");
  const before = await assetOf(1);
  await page.getByRole("button", { name: "Reverse" }).click();
  await expect.poll(() => assetOf(1)).not.toBe(before);
  const after = await assetOf(1);
  // Found by their position, since the labels change with the language. The costume tab between
  // them is skipped.
  const [code, , soundTab] = await page.getByRole("tab").all();
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByRole("tab", { name: "Klänge" }).waitFor();
  await code!.click();
  await soundTab!.click();
  // The first one is selected now. It has steps of its own.
  for (const key of ["Control+a", "Delete"]) await page.keyboard.press(key);
  // Deleting all of a sound leaves one sample, not an empty sound.
  await expect.poll(async () => (await sounds())[0]!.length).toBe(1);
  await part("selector_list-item").filter({ hasText: "fall" }).click();
  // One press too many.
  for (const key of ["Control+z", "Control+z"]) await page.keyboard.press(key);
  // There was one edit to this sound, and the second undo finds nothing more. It must not reach
  // the deletion in the other sound, nor take back the new name, which is looked at in the end.
  await expect.poll(() => assetOf(1)).toBe(before);
  await page.keyboard.press("Control+y");
  await expect.poll(() => assetOf(1)).toBe(after);
  expect((await sounds())[1]!.name).toBe("fall");
});

/** Clicks buttons and presses Escape before the page has answered any of it. */
const pressAtOnce = (...names: string[]) =>
  page.evaluate((all) => {
    // All in one call, so each press after the first meets a page that may still be busy with
    // those before. Buttons are found by their whole text, and Escape goes to the document as a
    // key.
    for (const name of all) {
      if (name === "Escape") document.dispatchEvent(new KeyboardEvent("keydown", { key: name }));
      else
        [...document.querySelectorAll<HTMLElement>("[role=button]")].find((one) => one.textContent === name)!.click();
    }
  }, names);

it("changes what was selected when an effect was asked for, and copies what comes of it, however quick the user is", async () => {
  await upload(wavFile("ramp.wav", ramp(0.1, 0.8)));
  await page.getByText("0.00 / 00:01.00").waitFor();
  await selectPart(0.5, 1);
  await pressAtOnce("Mute", "Escape", "Reverse", "Copy to New");
  // Mute silences the second half, Escape drops the selection, and Reverse then turns the whole
  // sound. The silence comes first, so the sample at 0.2 seconds is 0. The one at 0.8 was at 0.2
  // before, where the ramp holds 0.1 + 0.7 × 0.2 = 0.24, hence 240. The copy has to show the same.
  const changed = { at: [0, 240] };
  await expect.poll(() => sounds(RATE * 0.2, RATE * 0.8)).toMatchObject([changed, changed]);
});

it("copies only what was selected then when the selection goes before the copy is there", async () => {
  await upload(wavFile("ramp.wav", ramp(0.1, 0.8)));
  await page.getByText("0.00 / 00:01.00").waitFor();
  await selectPart(0.5, 1);
  await pressAtOnce("Mute", "Copy to New", "Escape");
  // The copy is half as long as the sound, although Escape came before it was made. A precision of
  // -3 allows for a difference of less than 500 samples, as a drag with the mouse is not exact.
  await expect.poll(() => sounds()).toMatchObject([{ length: RATE }, { length: expect.closeTo(RATE / 2, -3) }]);
});

it("keeps of a recording what was heard, and lets the microphone go", async () => {
  await page.getByRole("tab", { name: "Sounds" }).click();
  await page.evaluate(() => {
    // Stands in for the microphone: one second of silence, one second of a tone, then silence
    // again. Its track is kept in a global, so that the end of the test can ask whether it was
    // stopped.
    navigator.mediaDevices.getUserMedia = async () => {
      const context = new AudioContext();
      const output = new MediaStreamAudioDestinationNode(context);
      const tone = new OscillatorNode(context);
      tone.connect(output);
      tone.start(context.currentTime + 1);
      tone.stop(context.currentTime + 2);
      Object.assign(globalThis, { microphone: output.stream.getAudioTracks()[0] });
      return output.stream;
    };
  });
  await dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "soundRecorder" });
  const dialog = page.getByRole("dialog", { name: "Record Sound" });
  // The second click comes when there is something to stop.
  await dialog.getByRole("button", { name: "Record", exact: true }).dblclick({ delay: 70 });
  // Long enough for the silence, the whole tone and some of the silence after it.
  await page.waitForTimeout(3000);
  // A click that slips beside the dialog.
  await page.mouse.click(100, 700);
  await dialog.getByRole("button", { name: "Stop recording" }).click();
  await dialog.getByRole("button", { name: "Save" }).waitFor();
  // A recording that has not been saved counts as work, so the page asks before it closes. After
  // "Stay" it can still be saved.
  await page.close({ runBeforeUnload: true });
  await app.answer("Stay");
  await dialog.getByRole("button", { name: "Save" }).click();
  await dialog.waitFor({ state: "detached" });
  const [recording] = await sounds();
  // A recording has a rate of its own, which need not be the one used for the uploads, so its
  // length in seconds is worked out with that.
  const rate = await page.evaluate(() => vm.editingTarget!.getSounds()[0]!.rate!);
  expect(recording!.name).toBe("recording1");
  // About three seconds were recorded and one of them had a tone. Less than 1.5 means that the
  // silence around it was cut away.
  expect(recording!.length / rate).toBeLessThan(1.5);
  expect(
    await page.evaluate(() => (globalThis as unknown as { microphone: MediaStreamTrack }).microphone.readyState),
  ).toBe("ended");
});
