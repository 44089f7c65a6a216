/*
 * Gathers the tables of the sound modules into one flat list, giving each sound the tags of its
 * group plus those of the extra word lists. The word lists are checked against the tables first,
 * so a misspelt name stops the import. No sound is rendered here; the make functions are passed on
 * uncalled.
 */
import { animalSounds } from "./animals.ts";
import { gameSounds } from "./games.ts";
import { loopSounds } from "./loops.ts";
import { machineSounds } from "./machines.ts";
import { natureSounds } from "./nature.ts";
import { noteSounds } from "./notes.ts";
import { percussionSounds } from "./percussion.ts";
import type { Signal } from "./signal.ts";
import { thingSounds } from "./things.ts";
import { jingles, voiceSounds } from "./voices.ts";

export interface Sound {
  name: string;
  tags: string[];
  loops: boolean;
  /**
   * May return a plain signal or a promise, so callers should await it.
   */
  make(): Signal | Promise<Signal>;
}

/**
 * The tag string is split at spaces, so a tag cannot contain one. The order here is the order of
 * the final list.
 */
const groups: [tags: string, sounds: Record<string, () => Signal | Promise<Signal>>][] = [
  ["animals", animalSounds],
  ["effects", machineSounds],
  ["effects nature", natureSounds],
  ["effects", thingSounds],
  ["effects games", gameSounds],
  ["effects music", jingles],
  ["loops music", loopSounds],
  ["notes music instrument", noteSounds],
  ["percussion music drums", percussionSounds],
  ["voice", voiceSounds],
];

/** Further words by which some are found. */
const more: Record<string, string[]> = {
  space: [
    "Alien Talk",
    "Beam Up",
    "Flying Saucer",
    "Laser",
    "Laser Burst",
    "Laser Low",
    "Radio Beep",
    "Robot",
    "Rocket",
    "Satellite",
    "Space Hum",
    "Space Loop",
    "Space Whoosh",
    "Teleport",
    "Zap",
  ],
  sports: [
    "Arrow",
    "Ball Bounce",
    "Bat Hit",
    "Bicycle Bell",
    "Bowling",
    "Cheer",
    "Footsteps",
    "Gallop",
    "Golf Putt",
    "Heartbeat",
    "Punch",
    "Racing Car",
    "Racket",
    "Splash",
    "Sword Clash",
    "Whistle",
    "Whoosh",
  ],
  wacky: [
    "Alien Talk",
    "Balloon Squeak",
    "Boing",
    "Bubbles",
    "Chatter",
    "Game Over",
    "Honk",
    "Joke",
    "Lose",
    "Party Horn",
    "Pop",
    "Robot",
    "Slide Whistle Down",
    "Slide Whistle Up",
    "Slurp",
    "Squish",
    "Witch Laugh",
  ],
  vehicles: [
    "Car Horn",
    "Engine",
    "Helicopter",
    "Propeller",
    "Racing Car",
    "Rocket",
    "Ship Horn",
    "Siren",
    "Train",
    "Train Horn",
  ],
  halloween: ["Bones", "Creepy", "Creepy Loop", "Door Creak", "Ghost", "Howl", "Owl", "Thunder", "Witch Laugh"],
};

/**
 * Finds only the first name that no group has; others show up once that one is corrected.
 */
const unknown = Object.values(more)
  .flat()
  .find((name) => !groups.some(([, sounds]) => name in sounds));
if (unknown) throw new Error(`There is no sound "${unknown}"`);

/**
 * Laser, for example, gets effects and games from its group and space from the word list. Nothing
 * merges equal names from two groups.
 */
export const sounds: Sound[] = groups.flatMap(([tags, record]) =>
  Object.entries(record).map(([name, make]) => ({
    name,
    tags: [...tags.split(" "), ...Object.keys(more).filter((tag) => more[tag]!.includes(name))],
    loops: record === loopSounds,
    make,
  })),
);
