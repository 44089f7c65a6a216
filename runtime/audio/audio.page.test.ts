/*
 * Plays made-up sounds in a real browser page and compares what comes out with numbers worked out
 * beforehand. Callbacks given to evaluate run in the page, where stageModules holds the audio code
 * and the sound helpers; they return plain data, and the expectations are checked out here. One
 * page serves all tests but the last, which needs a page that nobody has pressed yet. Each test
 * makes its own engine and disposes of it, so nothing it plays reaches the next one. Much of the
 * timing is real, hence the waits and the loose limits.
 */
import { readFileSync } from "node:fs";
import path from "node:path";
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openAnotherPage } from "#testing/page.ts";
import { openStagePage } from "../testing/page.ts";
import type { AudioEngine } from "./engine.ts";

let page: Page;

beforeAll(async () => {
  page = await openStagePage();
});

test("pitch, side and volume change a playing sound", async () => {
  const heard = await page.evaluate(async () => {
    const { audio, sound } = stageModules;
    const engine = new audio.AudioEngine();
    const bank = engine.createSoundBank();
    const channel = engine.createChannel();
    bank.soundPlayers.tone = await engine.decodeSoundPlayer({ data: sound.makeSound(20, sound.tone(300)) });
    const ears = sound.listen(engine);
    // Waits first, so that a change made just before has taken effect in what is read. Levels are
    // rounded to two digits, which hides small differences between samples.
    const hear = async () => {
      await sound.wait(400);
      const { left, right } = ears.read(200);
      return {
        frequency: Math.round(sound.frequencyOf(left, engine.audioContext.sampleRate)),
        left: sound.loudest(left).toFixed(2),
        right: sound.loudest(right).toFixed(2),
      };
    };
    // Not awaited, because the promise settles when the sound ends and the changes below must meet
    // it while it plays. Its 20 seconds outlast all six measurements.
    void bank.play("tone", channel);
    const plain = await hear();
    channel.pitch = 120;
    const high = await hear();
    Object.assign(channel, { pitch: -120, pan: -100 });
    const lowLeft = await hear();
    channel.volume = 20;
    const soft = await hear();
    engine.volume = 0.5;
    const softer = await hear();
    engine.volume = 0;
    const muted = (await hear()).left;
    engine.dispose();
    return { plain, high, lowLeft, soft, softer, muted };
  });
  // The settings pile up. A pitch of 120 doubles the frequency and -120 halves it: 300 becomes
  // 600, then 150. Channel volume is a percentage, so 20 turns 0.50 into 0.10, while the engine's
  // volume is a factor, so 0.5 turns that into 0.05. Panning fully left silences the right side
  // without raising the left.
  expect(heard).toEqual({
    plain: { frequency: 300, left: "0.50", right: "0.50" },
    high: { frequency: 600, left: "0.50", right: "0.50" },
    lowLeft: { frequency: 150, left: "0.50", right: "0.00" },
    soft: { frequency: 150, left: "0.10", right: "0.00" },
    softer: { frequency: 150, left: "0.05", right: "0.00" },
    muted: "0.00",
  });
});

test("a sound stops at once, without a click", async () => {
  const heard = await page.evaluate(async () => {
    const { audio, sound } = stageModules;
    const engine = new audio.AudioEngine();
    const player = await engine.decodeSoundPlayer({ data: sound.makeSound(5, sound.tone(200)) });
    const ears = sound.listen(engine);
    let stops = 0;
    player.on("stop", () => stops++);
    player.play();
    await sound.wait(300);
    player.stop();
    // The second call finds the player already stopped and must not emit "stop" again; the count
    // is expected to be 1.
    player.stop();
    await sound.wait(200);
    const { left } = ears.read(400);
    const lastAbove = (level: number) => left.findLastIndex((sample) => Math.abs(sample) > level);
    // Seconds from the last sample near the tone's peak of 0.5 to the last one that is not silent.
    // A tone of 200 Hz comes near its peak every 2.5 ms, so this is little more than the fade
    // itself.
    const fadeLength = (lastAbove(0.0001) - lastAbove(0.45)) / engine.audioContext.sampleRate;
    engine.dispose();
    return { stops, fadeLength, loudest: sound.loudest(left), steepest: sound.steepest(left) };
  });
  expect(heard.stops).toBe(1);
  // Guards the next check: in pure silence both searches would give -1, and a fade length of 0
  // would pass.
  expect(heard.loudest).toBeGreaterThan(0.45);
  expect(heard.fadeLength).toBeLessThan(0.04);
  // The tone itself changes by 0.013 a sample.
  expect(heard.steepest).toBeLessThan(0.03);
});

test("a paused sound goes on where it was, and can be moved on meanwhile", async () => {
  const heard = await page.evaluate(async () => {
    const { audio, sound } = stageModules;
    const engine = new audio.AudioEngine();
    const { audioContext } = engine;
    const bank = engine.createSoundBank();
    const channel = engine.createChannel();
    // Half speed, so that time in the sound and time of the context differ and a mix-up of the two
    // would show.
    channel.pitch = -120;
    // The value tells the place in the sound: a tenth for each second.
    bank.soundPlayers.slope = await engine.decodeSoundPlayer({ data: sound.makeSound(9, (time) => time / 10) });
    const ears = sound.listen(engine);
    // Turns the newest sample back into seconds of the sound: 0.02 means 0.2 seconds in.
    const place = () => ears.read().left.at(-1)! * 10;
    let hasEnded = false;
    void bank.play("slope", channel).then(() => {
      hasEnded = true;
    });
    await sound.wait(400);
    await audioContext.suspend();
    const before = { place: place(), time: audioContext.currentTime };
    await sound.wait(300);
    // The context stands still, so the newest sample has to be exactly the same after the wait.
    const paused = place() - before.place;
    await audioContext.resume();
    await sound.wait(300);
    await audioContext.suspend();
    // At half speed.
    const resumed = place() - before.place - (audioContext.currentTime - before.time) / 2;
    // Measured anew while suspended, so that the distance caused by advance can be told from what
    // was played before.
    const { place: from, time } = { place: place(), time: audioContext.currentTime };
    // Four seconds at half speed are two seconds of the sound. The time that really passes
    // afterwards is taken off below, which leaves the 2 that is expected.
    bank.advance(4);
    await audioContext.resume();
    await sound.wait(300);
    const advanced = place() - from - (audioContext.currentTime - time) / 2;
    await audioContext.suspend();
    // Twenty seconds at half speed are ten of the sound, past the end of its nine. It has to end
    // although the context is suspended.
    bank.advance(20);
    // Gives the promise's callback a turn before hasEnded is read.
    await sound.wait(0);
    engine.dispose();
    return { started: before.place, paused, resumed, advanced, hasEnded };
  });
  expect(heard.started).toBeGreaterThan(0.05);
  expect(heard.paused).toBe(0);
  expect(heard.resumed).toBeCloseTo(0, 1);
  expect(heard.advanced).toBeCloseTo(2, 1);
  expect(heard.hasEnded).toBe(true);
});

test("clones sound together, and each begins its own sound anew", async () => {
  const heard = await page.evaluate(async () => {
    const { audio, sound } = stageModules;
    const engine = new audio.AudioEngine();
    const bank = engine.createSoundBank();
    const [one, other] = [engine.createChannel(), engine.createChannel()];
    bank.soundPlayers.level = await engine.decodeSoundPlayer({ data: sound.makeSound(9, () => 0.2) });
    bank.soundPlayers.short = await engine.decodeSoundPlayer({ data: sound.makeSound(0.05, () => 0.2) });
    const ears = sound.listen(engine);
    const level = async () => {
      await sound.wait(150);
      return ears.read(20).left.at(-1)!.toFixed(2);
    };
    const ends: string[] = [];
    // The name is just a label for the order of endings; what plays is "level" each time.
    const play = (name: string, channel: typeof one) => bank.play("level", channel).then(() => ends.push(name));
    void play("first", one);
    const alone = await level();
    void play("second", other);
    const together = await level();
    // The channel already plays this sound, so the first playing ends and the new one takes its
    // place. The sum stays at 0.40 instead of rising to 0.60.
    void play("third", one);
    const again = await level();
    bank.stopAll(other);
    // By itself.
    await bank.play("short", other);
    bank.stop("level", one);
    // Lets the callback of the third playing add its name before the list is returned.
    await sound.wait(0);
    engine.dispose();
    return { alone, together, again, ends };
  });
  expect(heard).toEqual({ alone: "0.20", together: "0.40", again: "0.40", ends: ["first", "second", "third"] });
});

test("a sound that a loop begins hundreds of times at once is as loud as one", async () => {
  const heard = await page.evaluate(async () => {
    const { audio, sound } = stageModules;
    const engine = new audio.AudioEngine();
    const [bank, channel] = [engine.createSoundBank(), engine.createChannel()];
    for (const name of ["begun", "stopped"]) {
      bank.soundPlayers[name] = await engine.decodeSoundPlayer({ data: sound.makeSound(9, () => 0.2) });
    }
    const ears = sound.listen(engine);
    let ended = 0;
    for (let i = 0; i < 300; i++) {
      void bank.play("begun", channel).then(() => ended++);
      void bank.play("stopped", channel);
      // Stopped in the same turn in which it began, so that beginnings that are taken back at once
      // add nothing to the loudness either.
      bank.stop("stopped", channel);
    }
    await sound.wait(300);
    const { left } = ears.read();
    engine.dispose();
    return { ended, loudest: sound.loudest(left) };
  });
  // Each new beginning ends the one before it, so of 300 the last is still playing: it lasts nine
  // seconds and the wait is far shorter.
  expect(heard.ended).toBe(299);
  // When the page is slow, some fade out while others begin. All of them together would be at 60.
  expect(heard.loudest).toBeGreaterThan(0.1);
  expect(heard.loudest).toBeLessThan(1);
});

test("a sound whose samples come late plays from its beginning, unless it was stopped before", async () => {
  const heard = await page.evaluate(async () => {
    const { audio, sound } = stageModules;
    const engine = new audio.AudioEngine();
    const bank = engine.createSoundBank();
    const channel = engine.createChannel();
    const { buffer } = await engine.decodeSoundPlayer({ data: sound.makeSound(9, () => 0.2) });
    let searches = 0;
    // Hands out the samples 100 ms after they are asked for, and counts how often that happens.
    bank.soundPlayers.late = engine.createPlayer(async () => {
      searches++;
      await sound.wait(100);
      return buffer;
    });
    const ears = sound.listen(engine);
    const level = () => ears.read(20).left.at(-1)!.toFixed(2);
    const ended = bank.play("late", channel);
    bank.stopAll(channel);
    // A playing that is stopped before its samples arrive still has to settle its promise, or the
    // test would hang here. The wait that follows is longer than the delay, so late samples would
    // be heard if they were played after all.
    await ended;
    await sound.wait(300);
    const stopped = level();
    void bank.play("late", channel);
    await sound.wait(300);
    const played = level();
    // Of the 300 ms waited, about 100 go to fetching the samples, which leaves roughly 0.2 seconds
    // of playing. Counted from the call to play it would be 0.3, above the limit of 0.25.
    const place = engine.audioContext.currentTime - bank.soundPlayers.late.startingUntil;
    bank.stopAll();
    await bank.soundPlayers.late.keepBuffer();
    const isKept = bank.soundPlayers.late.buffer === buffer;
    engine.dispose();
    return { stopped, played, searches, isKept, isAtStart: place < 0.25 };
  });
  // Both playings and keepBuffer ask for the samples, which makes three searches: playing alone
  // does not keep them.
  expect(heard).toEqual({ stopped: "0.00", played: "0.20", searches: 3, isKept: true, isAtStart: true });
});

test("the bytes decide how a sound is read", async () => {
  const mp3 = readFileSync(path.join(import.meta.dirname, "../../node_modules/blockly/media/click.mp3"));
  const read = await page.evaluate(
    async (bytes) => {
      const { audio, sound } = stageModules;
      const engine = new audio.AudioEngine();
      const decode = async (data: Uint8Array) => {
        // The format says "wav" for every input, the MP3 too, so a decoder that went by it would
        // fail there.
        const { buffer } = await engine.decodeSoundPlayer({ format: "wav", data });
        return [buffer.numberOfChannels, buffer.sampleRate, buffer.length];
      };
      const result = {
        wav: await decode(sound.makeSound(0.5, () => 0, 11025)),
        empty: await decode(audio.encodeWav(8000, [new Float32Array(0)])),
        // Below what a buffer may have.
        slow: await decode(sound.makeSound(1, () => 0, 1000)),
        mp3: await decode(Uint8Array.from(bytes)),
        broken: await decode(Uint8Array.of(1, 2, 3)).catch(() => "rejected"),
        silent: engine.createPlayer().buffer.length,
      };
      engine.dispose();
      return result;
    },
    [...mp3],
  );
  const { mp3: fromMp3, ...others } = read;
  // Half a second at 11025 Hz is 5512.5 samples, cut to 5512. A sound without samples gets a
  // single one, as a buffer cannot have none. The slow one goes from 1000 Hz to 3000 with three
  // times the samples, so it still lasts one second.
  expect(others).toEqual({
    wav: [1, 11025, 5512],
    empty: [1, 8000, 1],
    slow: [1, 3000, 3000],
    broken: "rejected",
    silent: 1,
  });
  expect(fromMp3[2]).toBeGreaterThan(500);
});

test("where the system gives no sound, a project goes on in silence", async () => {
  const isOver = await page.evaluate(async () => {
    const { audio, sound } = stageModules;
    const { AudioContext } = globalThis;
    // Stands in for a system without sound by throwing as soon as a context is made. The engine
    // has to be usable all the same.
    globalThis.AudioContext = class {
      constructor() {
        throw new Error("no sound");
      }
    } as never;
    try {
      const engine = new audio.AudioEngine();
      const bank = engine.createSoundBank();
      bank.soundPlayers.tone = await engine.decodeSoundPlayer({ data: sound.makeSound(1, sound.tone(300)) });
      let isOver = false;
      const ended = bank.play("tone", engine.createChannel()).then(() => {
        isOver = true;
      });
      // Without a context no clock moves the sound on, so its time is passed by hand. After 0.9 of
      // its one second it must still be playing; another 0.2 takes it past the end.
      engine.passTime(0.9);
      await sound.wait(0);
      const isEarly = isOver;
      engine.passTime(0.2);
      await ended;
      engine.isNeeded = false;
      engine.dispose();
      return [isEarly, isOver];
    } finally {
      // The other tests share this page and need the real class, even when this one fails.
      globalThis.AudioContext = AudioContext;
    }
  });
  expect(isOver).toEqual([false, true]);
});

test("the first press brings sound, and the microphone is opened when it is asked for", async () => {
  const { page: fresh } = await openAnotherPage("runtime/testing/stage.html", () => {
    // A call from a test counts as a press.
    addEventListener("DOMContentLoaded", () => {
      const engine = new stageModules.audio.AudioEngine();
      Object.assign(globalThis, { engine, context: engine.audioContext });
      // As scripts do that are dragged.
      addEventListener("pointerdown", (event) => event.preventDefault());
      const { mediaDevices } = navigator;
      const ask = mediaDevices.getUserMedia.bind(mediaDevices);
      // Keeps hold of the track that the engine receives, so that the test can unplug it later.
      // The original is bound, since it cannot be called without its object.
      mediaDevices.getUserMedia = async (wish) => {
        const stream = await ask(wish);
        Object.assign(globalThis, { microphone: stream.getAudioTracks()[0] });
        return stream;
      };
    });
  });
  // A handle to the live engine in the page, so that later calls reach the same object instead of
  // a copy.
  const engine = await fresh.evaluateHandle(() => (globalThis as unknown as { engine: AudioEngine }).engine);
  const state = () => engine.evaluate(({ audioContext }) => audioContext.state);
  expect(await state()).toBe("suspended");
  await fresh.mouse.click(10, 10);
  await expect.poll(state).toBe("running");
  // From then on only the project pauses and resumes.
  await engine.evaluate(({ audioContext }) => audioContext.suspend());
  await fresh.mouse.click(10, 10);
  expect(await state()).toBe("suspended");
  await engine.evaluate(({ audioContext }) => audioContext.resume());

  // The first question gives null, as the microphone is not open yet, and sets off its opening.
  // Polling then has to last long enough to meet a beep.
  const level = () => engine.evaluate((each) => each.getMicrophoneLevel());
  expect(await level()).toBe(null);
  // The browser's own device beeps once a second.
  await expect.poll(level, { timeout: 5000 }).toBeGreaterThan(10);

  // It is unplugged, and another one is plugged in later.
  await fresh.evaluate(() => {
    const { mediaDevices } = navigator;
    const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices);
    // Fails once, as if no device were there, and puts the working function back before it throws.
    // The "devicechange" half a second later is what announces the new device.
    mediaDevices.getUserMedia = async () => {
      mediaDevices.getUserMedia = getUserMedia;
      setTimeout(() => mediaDevices.dispatchEvent(new Event("devicechange")), 500);
      throw new DOMException("none", "NotFoundError");
    };
    const { microphone } = globalThis as unknown as { microphone: MediaStreamTrack };
    microphone.stop();
    // Stopping a track from code fires no "ended" event, unlike a device that goes away, so the
    // event is sent by hand.
    microphone.dispatchEvent(new Event("ended"));
  });
  expect(await level()).toBe(null);
  await expect.poll(level, { timeout: 10_000 }).toBeGreaterThan(10);
  await engine.evaluate((each) => each.dispose());
  // After disposal the level is null again rather than the last one measured. Closing the context
  // takes a moment, hence the polling.
  expect(await level()).toBe(null);
  await expect.poll(state).toBe("closed");
});
