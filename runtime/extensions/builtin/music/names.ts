/**
 * Builds the texts of the drum and instrument menus, numbering each name by its place, so the
 * order here must match the drums and instruments arrays.
 */
const drumNames =
  "Snare Drum,Bass Drum,Side Stick,Crash Cymbal,Open Hi-Hat,Closed Hi-Hat,Tambourine,Hand Clap,Claves,Wood Block,Cowbell,Triangle,Bongo,Conga,Cabasa,Guiro,Vibraslap,Cuica".split(
    ",",
  );
/**
 * The first name becomes the value "1" with the text "(1) Piano"; inserting a name would shift all
 * later numbers.
 */
const instrumentNames =
  "Piano,Electric Piano,Organ,Guitar,Electric Guitar,Bass,Pizzicato,Cello,Banjo,Mandolin,Trombone,Clarinet,Saxophone,Trumpet,Ring Organ,Music Box,Steel Drum,Marimba,Chimes,Bell Kit".split(
    ",",
  );
/** Projects hold their numbers. */
const numbered = (names: readonly string[]) =>
  Object.fromEntries(names.map((name, i) => [String(i + 1), `(${i + 1}) ${name}`]));

/** Menu -> value -> text. */
export const menuTexts: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  DRUM: numbered(drumNames),
  INSTRUMENT: numbered(instrumentNames),
};
