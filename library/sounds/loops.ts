/*
 * Holds a table of short pieces, each composed anew when its function is called. A piece sets one
 * step length, passes loop the total length as a number of steps times that step, and adds its
 * parts from tune and drums, which get the same step. In a tune a token between spaces fills one
 * step, with plus signs joining notes that start together; in a drum row a character does. Parts
 * therefore have to add up to the step count given to loop, and a token added or lost shifts all
 * that follows it. Steps are counted from 0 in the comments below.
 */
import { drums, loop, tune } from "./score.ts";
import type { Signal } from "./signal.ts";

/**
 * Doubles a drum row of 16 characters to fill 32 steps. Rows whose halves differ, or which belong
 * to a loop of 24 steps, are written out in full.
 */
const twice = (line: string) => line + line;

/** Music that can be repeated without a gap. All tunes are our own. */
export const loopSounds: Record<string, () => Promise<Signal>> = {
  "Adventure Loop": () => {
    const step = 0.15;
    // The length is 32 * 0.15 = 4.8. Writing it as a product keeps it in line with the parts when
    // the step is changed.
    return loop(
      32 * step,
      tune(
        "C4+G4 - - C4+G4 . C4+G4 E4+C5 - F4+C5 - - F4+A4 . G4+B4 G4+D5 - A4+C5 - - A4+E5 . F4+C5 F4+A4 - G4+B4 - - - G4+D5 - - .",
        { step, program: 60, force: 100 },
      ),
      tune("C5 . C5 C5 D5 . E5 . F5 . E5 . D5 . C5 . E5 . E5 E5 F5 . E5 . D5 - - - G4 - . .", {
        step,
        program: 48,
        force: 84,
      }),
      tune("C2 . C2 C2 C2 . C2 . F2 . F2 F2 F2 . F2 . A2 . A2 A2 F2 . F2 . G2 . G2 G2 G2 . G2 G2", {
        step,
        program: 47,
        force: 96,
      }),
      drums({ 38: "x.xxx.x.x.xxx.x.x.xxx.x.x.xxxxxx", 49: "x..............................." }, { step, program: 48 }),
    );
  },
  "Arcade Loop": () => {
    const step = 0.115;
    // The bass jumps up an octave on the third step of each group of four, except that the last
    // group stays up for its fourth step too.
    return loop(
      32 * step,
      tune("C5 . E5 . G5 . E5 C5 A4 . C5 . E5 - - . F5 . A5 . G5 . F5 E5 D5 . G4 B4 D5 - - .", {
        step,
        program: 80,
        force: 84,
        hold: 0.7,
      }),
      tune("C3 C3 C4 C3 C3 C3 C4 C3 A2 A2 A3 A2 A2 A2 A3 A2 F2 F2 F3 F2 F2 F2 F3 F2 G2 G2 G3 G2 G2 G2 G3 G3", {
        step,
        program: 38,
        force: 88,
        hold: 0.6,
      }),
      drums(
        { 36: twice("x...x...x...x..."), 42: twice("..x...x...x...x."), 38: twice("....x.......x.x.") },
        { step, program: 24 },
      ),
    );
  },
  "Battle Loop": () => {
    const step = 0.13;
    // There is no drums part; the low D2 line carries the rhythm. The chords move from D3+A3 to
    // Bb2+F3 at step 16, halfway through.
    return loop(
      32 * step,
      tune("D2 . . D2 . . D2 . D2 . . D2 . D2 D2 . D2 . . D2 . . D2 . F2 . F2 . E2 . E2 E2", {
        step,
        program: 116,
        force: 118,
      }),
      tune("D3+A3 - . D3+A3 . . D3+A3 . . . . . . . . . Bb2+F3 - . Bb2+F3 . . C3+G3 - - - . . . . . .", {
        step,
        program: 57,
        force: 98,
      }),
      tune("D4 E4 F4 D4 E4 F4 G4 E4 F4 G4 A4 F4 E4 F4 D4 E4 D4 E4 F4 D4 E4 F4 G4 E4 F4 E4 D4 E4 C#4 D4 E4 C#4", {
        step,
        program: 48,
        force: 78,
        hold: 0.6,
      }),
    );
  },
  "Country Loop": () => {
    const step = 0.125;
    // The picking begins with G4 B4 D5 in threes, so its accents fall at steps 0, 3 and 6, across
    // the bass, which moves every four steps.
    return loop(
      32 * step,
      tune("G4 B4 D5 G4 B4 D5 G4 B4 G4 B4 D5 G4 E5 D5 B4 G4 C4 E4 G4 C4 E4 G4 C5 G4 D4 F#4 A4 D5 A4 F#4 D4 A4", {
        step,
        program: 105,
        force: 94,
      }),
      tune("G2 - . . D2 - . . G2 - . . B2 - . . C3 - . . G2 - . . D2 - . . A2 - . .", {
        step,
        program: 32,
        force: 100,
      }),
      drums(
        { 38: twice("....x.......x..."), 42: twice("x.x.x.x.x.x.x.x."), 36: twice("x.......x.......") },
        { step, program: 40 },
      ),
    );
  },
  "Creepy Loop": () => {
    const step = 0.24;
    // Here 24 steps make two halves of 12, or 2.88 each. All three parts go from A to G# at step
    // 12, so an edit to one half must keep its 12 tokens.
    return loop(
      24 * step,
      tune("A4 . E5 . D#5 . A4 . E5 . F5 - G#4 . E5 . D5 . G#4 . B4 . D5 -", { step, program: 8, force: 88 }),
      tune("A2+E3 - - - - - - - - - - - G#2+E3 - - - - - - - - - - -", { step, program: 44, force: 66 }),
      tune("A1 - - - - - . . . . . . G#1 - - - - - . . . . . .", { step, program: 43, force: 88 }),
    );
  },
  "Desert Loop": () => {
    const step = 0.14;
    // The D2+A2 chord is struck once and followed by dashes to the end, so the melody has one
    // unchanging ground beneath it.
    return loop(
      32 * step,
      tune("D4 - Eb4 F#4 G4 - F#4 Eb4 D4 - - . A4 - G4 F#4 G4 - F#4 Eb4 F#4 - Eb4 D4 C4 - Eb4 - D4 - - .", {
        step,
        program: 24,
        force: 98,
      }),
      tune("D2+A2 - - - - - - - - - - - - - - - - - - - - - - - - - - - - - - -", { step, program: 42, force: 60 }),
      drums({ 64: twice("X..o..X...X..o.."), 63: twice("..x..x..x...x.xx"), 54: twice("....x.......x...") }, { step }),
    );
  },
  "Disco Beat": () => {
    const step = 0.127;
    // Rows 36 and 46 are two steps apart: 0, 4, 8, 12 against 2, 6, 10, 14. The chords leave the
    // first two steps of each group of eight free for the bass.
    return loop(
      32 * step,
      drums(
        {
          36: twice("X...X...X...X..."),
          46: twice("..x...x...x...x."),
          38: twice("....x.......x..."),
          42: twice("x.x.x.x.x.x.x.x."),
        },
        { step },
      ),
      tune("A2 . A3 . A2 . A3 . A2 . A3 . G2 . G3 . F2 . F3 . F2 . F3 . G2 . G3 . G2 . E3 -", {
        step,
        program: 33,
        force: 104,
        hold: 0.7,
      }),
      tune(". . C4+E4 . . C4+E4 . C4+E4 . . C4+E4 . . B3+D4 . . . . A3+C4 . . A3+C4 . A3+C4 . . B3+D4 . . B3+D4 . .", {
        step,
        program: 28,
        force: 88,
        hold: 0.5,
      }),
    );
  },
  "Funk Beat": () => {
    const step = 0.142;
    // Rows 36 and 38 cannot use twice, because their second halves end differently: row 36 has
    // steps 10 and 13 in the first half, but 26 and 28 in the second.
    return loop(
      32 * step,
      drums(
        {
          36: "X..x..x...x..x..X..x..x...x.x...",
          38: "....X..o.o..X..o....X..o.o..X.oo",
          42: twice("xoxoxoxoxoxoxoxo"),
        },
        { step },
      ),
      tune("E2 . . E2 . E3 . D3 . E3 . . G2 . A2 . E2 . . E2 . E3 . D3 . B2 . . D3 . D#3 -", {
        step,
        program: 36,
        force: 104,
        hold: 0.7,
      }),
    );
  },
  "Hip Hop Beat": () => {
    const step = 0.163;
    // Bass notes begin at steps 0, 6, 11, 16, 22 and 26, and row 36 has a stroke on each of these.
    // Move one and the other should follow.
    return loop(
      32 * step,
      drums(
        {
          36: "X.....x.x..X....X.....x...xX....",
          38: twice("....X.......X..."),
          42: "x.x.x.xxx.x.x.x.x.x.x.xxx.x.xxxx",
        },
        { step, program: 25 },
      ),
      tune("A1 - - . . . A1 - . . . C2 - - . . F1 - - . . . F1 - . . G1 - - - - -", { step, program: 39, force: 96 }),
      tune("A4+C5+E5 - - - . . . . . . . . . . . . F4+A4+C5 - - - . . . . . . . . . . . .", {
        step,
        program: 4,
        force: 76,
      }),
    );
  },
  "Island Loop": () => {
    const step = 0.15;
    // The bass divides eight steps into 3 + 3 + 2, starting notes at 0, 3 and 6. The melody's last
    // four steps, G4 - A4 B4, lead back to the opening.
    return loop(
      32 * step,
      tune("G4 . C5 . E5 . D5 C5 A4 . C5 . F5 - E5 . D5 . E5 . D5 . B4 . C5 - - . G4 - A4 B4", {
        step,
        program: 114,
        force: 96,
      }),
      tune("C3 . . G2 . . C3 . F2 . . C3 . . F2 . G2 . . D3 . . G2 . C3 . . G2 . . C3 -", {
        step,
        program: 32,
        force: 100,
        hold: 0.8,
      }),
      drums({ 70: twice("xoxoxoxoxoxoxoxo"), 63: twice("x..x..x...x..x.."), 36: twice("x.......x.......") }, { step }),
    );
  },
  "Jazz Beat": () => {
    const step = 0.135;
    // Three steps make a beat of 0.405, so 24 steps give eight beats with a bass note on each. The
    // chords enter at steps 5 and 17, one step ahead of a beat.
    return loop(
      24 * step,
      drums(
        { 51: "x..x.xx..x.xx..x.xx..x.x", 44: "...x.....x.....x.....x..", 37: ".................x......" },
        { step, program: 32 },
      ),
      tune("C3 - . E3 - . G3 - . A3 - . Bb3 - . A3 - . G3 - . E3 - .", { step, program: 32, force: 108 }),
      tune(". . . . . E4+Bb4+D5 - . . . . . . . . . . E4+A4+D5 - . . . . .", { step, program: 0, force: 76 }),
    );
  },
  "Jungle Drums": () => {
    const step = 0.125;
    // Rows 61 and 60 interlock and meet only at step 28. The low C3 line follows row 64 up to step
    // 26, then plays at 28 where the row has 29.
    return loop(
      32 * step,
      drums(
        {
          61: "X..x..x.X.x...x.X..x..x.X.x.xxx.",
          60: "..x..x...x.xx..x..x..x...x.xx..x",
          64: "X.....X...X.....X.....X...X..X..",
          76: twice("x.x...x.x...x..."),
        },
        { step },
      ),
      tune("C3 . . . . . C3 . . . C3 . . . . . C3 . . . . . C3 . . . C3 . C3 . . .", {
        step,
        program: 116,
        force: 110,
      }),
    );
  },
  "March Loop": () => {
    const step = 0.13;
    // Bass notes fall on steps 0, 4, 8 and so on, with the chords two steps after. The extra B1 at
    // step 30 leads by a half step into the C2 that opens the loop.
    return loop(
      32 * step,
      tune("C2 . . . G1 . . . C2 . . . G1 . . . F2 . . . C2 . . . G1 . . . G1 . B1 .", {
        step,
        program: 58,
        force: 108,
        hold: 1.6,
      }),
      tune(". . E4+G4 . . . E4+G4 . . . E4+G4 . . . E4+G4 . . . A4+C5 . . . A4+C5 . . . F4+B4 . . . F4+B4 .", {
        step,
        program: 61,
        force: 84,
        hold: 0.7,
      }),
      tune("G5 . E5 G5 C6 . G5 . E5 . F5 E5 D5 . C5 . A5 . F5 A5 C6 . A5 . G5 . F5 D5 B4 . G5 .", {
        step,
        program: 72,
        force: 90,
        hold: 0.7,
      }),
      drums({ 38: twice("x.xxx.x.x.xxx.xx"), 49: "x..............................." }, { step }),
    );
  },
  "Medieval Loop": () => {
    const step = 0.16;
    // Steps go in threes, eight groups in all. The chords are bare fifths, D3+A3 and C3+G3, with
    // one to a group.
    return loop(
      24 * step,
      tune("D5 - E5 F5 - D5 G5 - F5 E5 - C5 D5 - F5 E5 D5 C5 D5 - - D5 - .", { step, program: 74, force: 92 }),
      tune("D3+A3 - - D3+A3 - - C3+G3 - - C3+G3 - - D3+A3 - - C3+G3 - - D3+A3 - - D3+A3 - -", {
        step,
        program: 46,
        force: 88,
      }),
      drums({ 54: "x.xx..x.xx..x.xx..x.xxxx", 64: "X.....X.....X.....X..x.." }, { step }),
    );
  },
  "Music Box": () => {
    const step = 0.21;
    // Both lines use program 10 and differ in force, 92 for the melody against 64 for the broken
    // chords below it.
    return loop(
      24 * step,
      tune("E5 - G5 C6 - G5 A5 - G5 E5 - . F5 - A5 G5 - E5 D5 - E5 C5 - .", { step, program: 10, force: 92 }),
      tune("C4 G4 E4 C4 G4 E4 F4 A4 C5 C4 G4 E4 F4 A4 C5 C4 G4 E4 G4 B4 F4 C4 G4 E4", { step, program: 10, force: 64 }),
    );
  },
  "Piano Loop": () => {
    const step = 0.2;
    // The chord changes every eight steps, or 1.6. The broken chords start an octave above the
    // held bass note: A3 over A2, then F3 over F2.
    return loop(
      32 * step,
      tune("A3 E4 A4 C5 E5 C5 A4 E4 F3 C4 F4 A4 C5 A4 F4 C4 C3 G3 C4 E4 G4 E4 C4 G3 G3 D4 G4 B4 D5 B4 G4 D4", {
        step,
        program: 0,
        force: 78,
        hold: 3,
      }),
      tune("A2 - - - - - - - F2 - - - - - - - C2 - - - - - - - G2 - - - - - - -", { step, program: 0, force: 72 }),
    );
  },
  "Reggae Beat": () => {
    const step = 0.18;
    // Rows 36 and 37 strike together at steps 4 and 12 of each half and leave step 0 empty. The
    // chords sit between, at steps 2, 6, 10 and so on.
    return loop(
      32 * step,
      drums({ 36: twice("....X.......X..."), 37: twice("....x.......x..."), 42: twice("x.x.x.x.x.x.x.xo") }, { step }),
      tune(
        ". . C4+E4+G4 . . . C4+E4+G4 . . . C4+E4+G4 . . . C4+E4+G4 . . . C4+F4+A4 . . . C4+F4+A4 . . . B3+D4+G4 . . . B3+D4+G4 .",
        { step, program: 16, force: 84, hold: 0.5 },
      ),
      tune("C2 - . C2 E2 - G2 . . . . . G2 . E2 . F2 - . F2 A2 - C3 . G2 - . G2 B2 . G2 -", {
        step,
        program: 33,
        force: 106,
      }),
    );
  },
  "Rock Beat": () => {
    const step = 0.125;
    // Row 49 has its one stroke at step 0, so it sounds once in a pass of 4.0 and marks the
    // restart. The chords are all fifths.
    return loop(
      32 * step,
      drums(
        {
          36: "X.......X.X.....X..x....X.X.....",
          38: twice("....X.......X..."),
          42: twice("x.x.x.x.x.x.x.x."),
          49: "X...............................",
        },
        { step, program: 16 },
      ),
      tune(
        "E2+B2 - . E2+B2 - . E2+B2 - G2+D3 - - . A2+E3 - - . E2+B2 - . E2+B2 - . E2+B2 - D2+A2 - - . C2+G2 - D2+A2 -",
        { step, program: 30, force: 78 },
      ),
    );
  },
  "Samba Beat": () => {
    const step = 0.125;
    // Rows 67 and 68 share no step: 67 starts 0, 2, 6, 12 while 68 answers at 4, 8, 10, 14. Keep
    // them apart when changing either.
    return loop(
      32 * step,
      drums(
        {
          70: twice("XooxXooxXooxXoox"),
          64: twice("....X.......X..x"),
          67: "x.x...x.....x...x.x...x...x.x...",
          68: "....x...x.x...x.....x...x.....x.",
          38: twice("xooxoxooxoxoxoox"),
          36: twice("o...X...o...X..."),
        },
        { step },
      ),
      tune("C2 . . C2 G2 . . G2 C2 . . C2 G2 . . G2 F2 . . F2 C3 . . C3 G2 . . G2 D3 . . G2", {
        step,
        program: 33,
        force: 96,
        hold: 0.8,
      }),
    );
  },
  "Space Loop": () => {
    const step = 0.25;
    // The chord changes at step 12, which is 3.0 into the loop, just as the melody reaches its
    // highest note, C6.
    return loop(
      24 * step,
      tune("C3+G3+Eb4 - - - - - - - - - - - Ab2+Eb3+C4 - - - - - - - - - - -", { step, program: 95, force: 76 }),
      tune("G5 . Eb5 . C5 . D5 . Eb5 . G5 . C6 . Ab5 . Eb5 . F5 . Eb5 . D5 .", { step, program: 98, force: 68 }),
    );
  },
  "Techno Beat": () => {
    const step = 0.115;
    // The bass starts no note on steps 0, 4, 8 and so on, where row 36 strikes, so the two
    // alternate instead of piling up.
    return loop(
      32 * step,
      drums(
        {
          36: twice("X...X...X...X..."),
          46: twice("..x...x...x...x."),
          39: twice("....x.......x..."),
          42: twice("x.xxx.xxx.xxx.xx"),
        },
        { step, program: 25 },
      ),
      tune(". . A1 A1 . . A2 A1 . . A1 A1 . A1 C2 . . . F1 F1 . . F2 F1 . . G1 G1 . G1 B1 .", {
        step,
        program: 38,
        force: 100,
        hold: 0.7,
      }),
      tune("A4 E5 C5 E5 A4 E5 C5 E5 A4 E5 C5 E5 A4 E5 C5 E5 F4 C5 A4 C5 F4 C5 A4 C5 G4 D5 B4 D5 G4 D5 B4 D5", {
        step,
        program: 81,
        force: 54,
        hold: 0.5,
      }),
    );
  },
  "Ukulele Loop": () => {
    const step = 0.15;
    // The strum pattern is the same for all four chords, with strokes at steps 0, 3, 5 and 6 of
    // each eight. A new chord needs those same eight tokens.
    return loop(
      32 * step,
      tune(
        "C4+E4+G4+C5 . . C4+E4+G4+C5 . C4+E4+G4+C5 C4+E4+G4+C5 . C4+E4+A4+C5 . . C4+E4+A4+C5 . C4+E4+A4+C5 C4+E4+A4+C5 . C4+F4+A4+C5 . . C4+F4+A4+C5 . C4+F4+A4+C5 C4+F4+A4+C5 . D4+F4+G4+B4 . . D4+F4+G4+B4 . D4+F4+G4+B4 D4+F4+G4+B4 .",
        { step, program: 24, force: 88, hold: 1.2 },
      ),
      tune("E5 - G5 - . . E5 D5 C5 - - . . . . . F5 - A5 - . . G5 F5 D5 - - . . . . .", {
        step,
        program: 78,
        force: 72,
      }),
      drums({ 39: twice("....x.......x..."), 70: twice("x.x.x.x.x.x.x.x.") }, { step }),
    );
  },
  "Waltz Loop": () => {
    const step = 0.21;
    // Three steps make a bar of 0.63, eight bars in all: a bass note on the first, chords on the
    // other two. The last bar, G2 under F4+B4, pulls back to the opening C.
    return loop(
      24 * step,
      tune("C3 . . G2 . . F2 . . C3 . . D3 . . G2 . . C3 . . G2 . .", { step, program: 32, force: 104 }),
      tune(
        ". E4+G4 E4+G4 . E4+G4 E4+G4 . F4+A4 F4+A4 . E4+G4 E4+G4 . F4+A4 F4+A4 . F4+B4 F4+B4 . E4+G4 E4+G4 . F4+B4 F4+B4",
        { step, program: 21, force: 74, hold: 0.6 },
      ),
      tune("G5 - E5 G5 - - A5 - F5 E5 - - F5 - D5 B4 - D5 C5 - - - . .", { step, program: 40, force: 88 }),
    );
  },
  "Winter Loop": () => {
    const step = 0.17;
    // The chords last 8, 4, 4, 8 and 8 steps, which adds up to 32. Lengthening one means taking
    // dashes from another.
    return loop(
      32 * step,
      tune("G5 . E5 . C5 . E5 . G5 . A5 . G5 - - . F5 . D5 . B4 . D5 . F5 . E5 . C5 - - .", {
        step,
        program: 9,
        force: 88,
      }),
      tune("C4+E4+G4 - - - - - - - C4+F4+A4 - - - C4+E4+G4 - - - B3+D4+G4 - - - - - - - C4+E4+G4 - - - - - - -", {
        step,
        program: 48,
        force: 56,
      }),
      drums({ 83: twice("x.x.x.x.x.x.x.x.") }, { step }),
    );
  },
};
