/*
 * Speaks the words of a block through the browser's speechSynthesis and lets the script wait until
 * they are over. The voice is kept for each target in a TargetState, while the language belongs to
 * the stage; both are read anew for each utterance. All utterances go into the one queue of the
 * browser, and #said mirrors its end, so that the time limit of an utterance starts only when its
 * turn comes. Stopping the project empties both, and pausing holds both back.
 */
import { speechLanguages } from "../../../blocks/catalog.ts";
import type { BlockUtility } from "../../../engine/block-utility.ts";
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { describe } from "../describe.ts";
import { findLanguage, languageNames } from "../languages.ts";
import { TargetState } from "../target-state.ts";

const languages = speechLanguages.values;

/** The computer's own voice, made higher or lower, faster or slower. */
const voices: Readonly<Record<string, { pitch: number; rate: number }>> = {
  ALTO: { pitch: 1.1, rate: 1 },
  TENOR: { pitch: 0.75, rate: 1 },
  SQUEAK: { pitch: 1.9, rate: 1.2 },
  GIANT: { pitch: 0.2, rate: 0.75 },
  KITTEN: { pitch: 1.8, rate: 1 },
};

const longestText = 128;

/** Speaks with the voices of the computer, so no text leaves it. */
export class TextToSpeech {
  readonly #runtime: Runtime;
  readonly #states: TargetState<{ voice: string }>;
  readonly #stopListening: () => void;
  /** Settles when all that was to be said before has been. */
  #said: Promise<void> = Promise.resolve();

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
    // A target gets this state when it is first asked for, so ALTO holds until a block sets
    // another voice.
    this.#states = new TargetState(runtime, "text2speech", () => ({ voice: "ALTO" }));
    this.#stopListening = runtime.listen({
      PROJECT_STOP_ALL: () => this.#silence(),
      RUNTIME_PAUSED: () => globalThis.speechSynthesis?.pause(),
      RUNTIME_UNPAUSED: () => globalThis.speechSynthesis?.resume(),
    });
  }

  #silence(): void {
    // The queue of the browser and the promise must go together. If #said stayed, the limit of the
    // next utterance could wait for words that were cancelled.
    globalThis.speechSynthesis?.cancel();
    this.#said = Promise.resolve();
  }

  dispose(): void {
    this.#stopListening();
    this.#states.dispose();
    this.#silence();
    // The browser keeps its paused state for the page. With the listeners gone, no
    // RUNTIME_UNPAUSED would lift it any more, so a later speaker would stay mute.
    globalThis.speechSynthesis?.resume();
  }

  getInfo() {
    return describe("text2speech", {
      name: { id: "text2speech.categoryName", defaultMessage: "Text to Speech" },
      icon: "M4 5h16v11H11l-5 4v-4H4zM8 10h.01M12 10h.01M16 10h.01",
      texts: {
        speakAndWaitBlock: { id: "text2speech.speakAndWait", defaultMessage: "speak [WORDS]" },
        setVoiceBlock: { id: "text2speech.setVoice", defaultMessage: "set voice to [VOICE]" },
        setLanguageBlock: { id: "text2speech.setLanguage", defaultMessage: "set language to [LANGUAGE]" },
      },
      menuTexts: {
        voices: {
          ALTO: { id: "text2speech.alto", defaultMessage: "alto" },
          TENOR: { id: "text2speech.tenor", defaultMessage: "tenor" },
          SQUEAK: { id: "text2speech.squeak", defaultMessage: "squeak" },
          GIANT: { id: "text2speech.giant", defaultMessage: "giant" },
          KITTEN: { id: "text2speech.kitten", defaultMessage: "kitten" },
        },
        languages: languageNames(languages),
      },
    });
  }

  speakAndWaitBlock({ WORDS }: BlockArguments, { target }: BlockUtility): Promise<void> | undefined {
    const speech = globalThis.speechSynthesis;
    const { voice } = this.#states.of(target);
    const words = String(WORDS).slice(0, longestText);
    // Nothing to say means nothing to wait for: the block returns at once and #said stays as it
    // was.
    if (!speech || words.trim() === "") return undefined;
    // Kittens say one thing only, once for each word.
    const utterance = new SpeechSynthesisUtterance(voice === "KITTEN" ? words.replace(/\S+/g, "meow") : words);
    // The lookup cannot miss: a voice is ALTO at first, setVoiceBlock stores own keys of voices
    // only, and a clone copies what its original has.
    const { pitch, rate } = voices[voice]!;
    const language = this.#runtime.getTargetForStage()?.textToSpeechLanguage ?? "en";
    // A target's volume of 100 becomes 1, the loudest an utterance knows.
    Object.assign(utterance, { pitch, rate, lang: language, volume: target.volume / 100 });
    // Only a computer with voices says one thing after another.
    const before = speech.getVoices().length > 0 ? this.#said : Promise.resolve();
    // A generous limit in milliseconds: 10 characters get 3000 + 10 * 250 = 5500. It counts the
    // words as given, before they turn into meows.
    const longest = 3000 + words.length * 250;
    this.#said = new Promise((resolve) => {
      utterance.onend = utterance.onerror = () => resolve();
      // One without voices never reports the end.
      const giveUp = () => (this.#runtime.pauseControl.isPaused() ? setTimeout(giveUp, longest) : resolve());
      // Only the limit waits for the earlier words. The utterance itself is queued at once, which
      // keeps the order of the calls. When the limit runs out during a pause, giveUp starts it
      // again in full.
      void before.then(() => setTimeout(giveUp, longest));
      speech.speak(utterance);
    });
    return this.#said;
  }

  setVoiceBlock({ VOICE }: BlockArguments, { target }: BlockUtility): void {
    const voice = String(VOICE).toUpperCase();
    // An unknown name leaves the voice as it was. Capitals do not matter, so "kitten" sets KITTEN.
    if (Object.hasOwn(voices, voice)) this.#states.of(target).voice = voice;
  }

  setLanguageBlock({ LANGUAGE }: BlockArguments): void {
    const stage = this.#runtime.getTargetForStage();
    if (stage) stage.textToSpeechLanguage = findLanguage(languages, LANGUAGE, stage.textToSpeechLanguage ?? "en");
  }
}
