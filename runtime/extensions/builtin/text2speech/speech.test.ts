/*
 * Plays the browser's speech with a stub that only collects utterances, so the test decides when
 * each one ends and fake timers decide when a limit runs out.
 */
import { expect, it, vi } from "vitest";
import { VirtualMachine } from "../../../vm.ts";

it("waits for its own words while others speak first and while the project is paused, and for nobody's without voices", async () => {
  vi.useFakeTimers();
  const spoken: { onend: () => void }[] = [];
  vi.stubGlobal("SpeechSynthesisUtterance", class {});
  const calls: string[] = [];
  let voices = ["any"];
  vi.stubGlobal("speechSynthesis", {
    getVoices: () => voices,
    speak: (words: { onend: () => void }) => spoken.push(words),
    pause: () => calls.push("pause"),
    resume: () => calls.push("resume"),
  });
  const vm = new VirtualMachine();
  vm.extensionManager.loadExtensionIdSync("text2speech");
  const over: string[] = [];
  const speak = async (WORDS: string) => {
    // Each call has a target of its own, yet they share one queue, since that belongs to the
    // extension.
    const target = { customState: {}, volume: 100 };
    await vm.runtime._primitives.text2speech_speakAndWaitBlock!({ WORDS }, { target } as never);
    over.push(WORDS);
  };
  void speak("a long story ".repeat(5));
  void speak("yes");
  void speak("no");
  // The story has 65 characters and so 3000 + 65 * 250 = 19250 ms. "yes" alone would have given up
  // after 3750, but its limit has not begun.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(over).toEqual([]);
  spoken[0]!.onend();
  spoken[1]!.onend();
  await vi.advanceTimersByTimeAsync(1000);
  expect(over).toHaveLength(2);
  vm.setPaused(true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(over).toHaveLength(2);
  vm.setPaused(false);
  expect(calls).toEqual(["pause", "resume"]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(over.at(-1)).toBe("no");

  // Now all limits start at once. The longest, for "three", is 4250 ms and fits into the 5000.
  voices = [];
  for (const words of ["one", "two", "three"]) void speak(words);
  await vi.advanceTimersByTimeAsync(5000);
  expect(over).toHaveLength(6);
});
