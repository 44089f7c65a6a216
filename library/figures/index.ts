/*
 * Joins tables of names, sizes, tags and sounds to the functions that draw, and gives out one list
 * of figures in a fixed order: the tables in `moving`, walking heroes, dancing heroes, still
 * emoji, then letters and digits. Rows find their drawings by name, so a name has to be spelled
 * the same in both places. Each row goes through `figure`, which stores the drawing function
 * without calling it; costumes are made when `costumes()` or `more()` is called. After the list is
 * built, the checks at the end stop the import if a drawing in `moving` has no row or the number
 * of heroes differs from their rows.
 */
import { creatures } from "./creatures.ts";
import { emoji } from "./emoji.ts";
import { fourLegged } from "./four-legged.ts";
import { dancers, dancingHero, heroes, poses, walkingHero } from "./heroes.ts";
import { letter } from "./letters.ts";
import type { Costumes } from "./motion.ts";
import { pieces } from "./pieces.ts";
import { setCostumes } from "./sets.ts";
import { groups } from "./still.ts";
import { things } from "./things.ts";
import { vehicles } from "./vehicles.ts";

/** A sprite of the library; its costumes are in the costume library as well. */
export interface Figure {
  /**
   * For a figure from `moving` this is also the key of its drawing function, and the table in
   * names.ts uses such names as keys too. Renaming a figure therefore means changing the row, the
   * key and any entry there together.
   */
  name: string;
  /**
   * Single words, since they come from a string that is split at each space: a tag of two words
   * would end up as two tags.
   */
  tags: string[];
  /** Larger side of the first costume, in pixels of the stage. */
  size: number;
  /** Names in the sound library. */
  sounds: string[];
  /** In the order of the animation; the only costume of a figure has no name of its own. */
  costumes(): Costumes;
  /** Costumes that don't belong to the animation: they are in the costume library alone. */
  more?(): Costumes;
}

/**
 * A figure on one line. The tags are one string with single spaces between them, because two
 * spaces in a row would give an empty tag when it is split. Everything after the third item is a
 * sound, so the list may have any length, even none.
 */
type Row = [name: string, size: number, tags: string, ...sounds: string[]];

/**
 * Pairs each set of drawing functions with the rows that describe it. The first item of a row must
 * be a key of the set beside it, so a row can't move to another block unless its drawing moves
 * too. The order of the rows, not that of the keys, decides the order in `figures`. A new drawing
 * needs its row in the same change, or the check at the end of the module throws.
 */
const moving: [drawings: Record<string, () => Costumes>, rows: Row[]][] = [
  [
    fourLegged,
    [
      ["Black Cat", 100, "animals pet halloween", "Meow", "Hiss"],
      ["Camel", 120, "animals desert", "Camel"],
      ["Cat", 100, "animals pet orange", "Meow", "Purr"],
      ["Cow", 110, "animals farm", "Moo"],
      ["Deer", 120, "animals forest antlers", "Gallop"],
      ["Dog", 100, "animals pet", "Bark", "Bark Twice"],
      ["Elephant", 130, "animals africa", "Elephant"],
      ["Giraffe", 150, "animals africa", "Munch"],
      ["Hedgehog", 80, "animals forest garden", "Squeak"],
      ["Horse", 120, "animals farm", "Neigh", "Gallop"],
      ["Leopard", 110, "animals africa cat", "Roar"],
      ["Llama", 120, "animals mountains", "Baa"],
      ["Long-Necked Dinosaur", 140, "animals dinosaur green", "Roar"],
      ["Pig", 100, "animals farm pink", "Oink"],
      ["Rhinoceros", 120, "animals africa", "Growl"],
      ["Sheep", 100, "animals farm wool", "Baa"],
      ["Skunk", 90, "animals forest", "Squeak"],
      ["Tiger", 110, "animals jungle cat", "Roar"],
      ["Unicorn", 130, "fantasy animals horse magic", "Magic", "Neigh"],
      ["Zebra", 120, "animals africa stripes", "Neigh", "Gallop"],
    ],
  ],
  [
    creatures,
    [
      ["Bat", 100, "animals night halloween", "Squeak"],
      ["Bee", 70, "animals insect", "Buzz"],
      ["Beetle", 60, "animals insect green", "Buzz"],
      ["Butterfly", 70, "animals insect", "Magic"],
      ["Caterpillar", 80, "animals insect green", "Bite"],
      ["Chick", 60, "animals bird farm yellow", "Chirp"],
      ["Crab", 80, "animals sea red", "Snap"],
      ["Dolphin", 110, "animals sea", "Dolphin", "Splash"],
      ["Dragon", 130, "fantasy animals fire green", "Roar", "Fire"],
      ["Duck", 80, "animals bird lake", "Quack"],
      ["Fairy", 110, "fantasy people magic", "Magic"],
      ["Fish", 80, "animals sea blue", "Bubbles"],
      ["Fly", 50, "animals insect", "Buzz"],
      ["Frog", 80, "animals green pond face", "Ribbit"],
      ["Jellyfish", 90, "animals sea blue", "Bubbles"],
      ["Ladybug", 60, "animals insect red", "Buzz"],
      ["Lobster", 90, "animals sea red", "Snap"],
      ["Mermaid", 120, "fantasy people sea", "Singer Aah", "Waves"],
      ["Octopus", 90, "animals sea orange", "Bubbles"],
      ["Owl", 80, "animals bird night forest", "Owl"],
      ["Parrot", 90, "animals bird jungle pink", "Parrot"],
      ["Penguin", 90, "animals bird ice", "Penguin"],
      ["Puffer Fish", 90, "animals sea", "Balloon Squeak", "Bubbles"],
      ["Red Bird", 80, "animals bird red", "Tweet", "Flap"],
      ["Rooster", 90, "animals bird farm", "Rooster"],
      ["Scorpion", 80, "animals desert", "Snap"],
      ["Shark", 130, "animals sea", "Danger", "Splash"],
      ["Snail", 80, "animals garden", "Squish"],
      ["Snake", 90, "animals reptile green", "Hiss"],
      ["Spider", 70, "animals halloween", "Creepy"],
      ["Squid", 100, "animals sea pink", "Bubbles"],
      ["Tropical Fish", 70, "animals sea blue yellow", "Bubbles"],
      ["Turtle", 90, "animals reptile green", "Munch"],
      ["Tyrannosaurus", 130, "animals dinosaur green", "Roar"],
      ["Whale", 140, "animals sea blue", "Whale", "Splash"],
    ],
  ],
  [
    vehicles,
    [
      ["Airplane", 110, "vehicles sky fly", "Propeller"],
      ["Ambulance", 110, "vehicles doctor help", "Siren"],
      ["Ferris Wheel", 150, "places fair", "Music Box"],
      ["Bus", 120, "vehicles city", "Engine", "Car Horn"],
      ["Car", 110, "vehicles red", "Engine", "Car Horn"],
      ["Fire Engine", 120, "vehicles red help", "Siren"],
      ["Flying Saucer", 110, "vehicles space fantasy ufo", "Flying Saucer", "Beam Up"],
      ["Helicopter", 110, "vehicles sky fly", "Helicopter"],
      ["Police Car", 110, "vehicles city", "Siren"],
      ["Racing Car", 110, "vehicles sports fast red", "Racing Car"],
      ["Rocket", 110, "vehicles space fly", "Rocket"],
      ["Sailboat", 110, "vehicles sea wind", "Waves"],
      ["Taxi", 110, "vehicles city yellow", "Car Horn"],
      ["Tractor", 110, "vehicles farm green", "Engine"],
      ["Train", 130, "vehicles rail steam", "Steam Whistle", "Train"],
    ],
  ],
  [
    things,
    [
      ["Alarm Clock", 70, "things time morning", "Alarm", "Tick"],
      ["Balloon", 80, "things party colour", "Pop", "Balloon Squeak"],
      ["Bell", 70, "music things gold", "Bell"],
      ["Bomb", 70, "things explode", "Explosion", "Fuse"],
      ["Candle", 70, "things light", "Blow Out"],
      ["Coin", 40, "things gold treasure money", "Coin"],
      ["Crystal Ball", 80, "fantasy magic things", "Magic"],
      ["Door", 110, "things home", "Door Creak", "Door Knock"],
      ["Drum", 90, "music instrument percussion", "Snare Drum", "Drum Roll"],
      ["Egg", 60, "food things chick", "Crack", "Chirp"],
      ["Fire", 70, "nature hot", "Fire"],
      ["Ghost", 90, "fantasy halloween", "Ghost"],
      ["Guitar", 100, "music instrument strings", "Guitar C", "Guitar Strum"],
      ["Heart", 50, "things love red life", "Heartbeat"],
      ["Light Bulb", 60, "things light idea", "Click"],
      ["Magic Wand", 80, "fantasy magic", "Magic"],
      ["Maracas", 80, "music instrument percussion", "Maracas"],
      ["Mirror Ball", 90, "dance music party disco", "Disco Beat"],
      ["Musical Note", 60, "music colour", "Piano C", "Piano E"],
      ["Pumpkin", 80, "fantasy halloween food", "Witch Laugh"],
      ["Space Monster", 70, "fantasy space invader", "Alien Talk", "Laser"],
      ["Star", 50, "things space yellow", "Sparkle"],
      ["Sun", 100, "nature space weather face", "Magic"],
      ["Volcano", 130, "nature mountain fire", "Eruption"],
    ],
  ],
  [
    setCostumes,
    [
      ["Book", 70, "things read school", "Paper"],
      ["Camera", 70, "things photo", "Camera"],
      ["Card Suit", 50, "things cards play", "Cards"],
      ["Cat Face", 80, "animals face feelings", "Meow"],
      ["Cloud", 100, "nature weather sky", "Rain", "Thunder"],
      ["Earth", 100, "nature space planet globe", "Space Hum"],
      ["Hand", 80, "people rock paper scissors", "Clap"],
      ["Hourglass", 70, "things time sand", "Tick"],
      ["Lock", 60, "things key safe", "Keys"],
      ["Mailbox", 80, "things letter post", "Door Creak"],
      ["Moon", 80, "nature space night phases", "Crickets"],
      ["Nest", 80, "nature bird", "Tweet"],
      ["Smiley", 70, "people face feelings yellow", "Pop", "Laugh"],
      ["Snowman", 100, "nature winter", "Sleigh Bells"],
      ["Three Monkeys", 80, "animals face", "Monkey"],
      ["Thumb", 70, "people hand good bad", "Correct", "Wrong"],
      ["Umbrella", 80, "fashion rain weather", "Rain"],
    ],
  ],
  [
    pieces,
    [
      ["Arrow", 60, "things direction", "Whoosh"],
      ["Ball", 50, "sports things colour", "Ball Bounce"],
      ["Button", 60, "things press", "Click"],
      ["Dice", 60, "things dice play numbers", "Dice"],
      ["Laser", 40, "space things shoot", "Laser"],
      ["Lighthouse", 150, "places sea light", "Ship Horn"],
      ["Paddle", 80, "things play", "Blip"],
      ["Platform", 130, "nature ground jump", "Thud"],
      ["Portal", 90, "fantasy space magic", "Teleport"],
      ["Potion", 60, "fantasy magic bottle", "Bubbles"],
      ["Crosshair", 60, "things aim target", "Laser"],
      ["Spikes", 60, "things danger", "Snap"],
      ["Traffic Light", 110, "places street", "Click"],
      ["Treasure Chest", 90, "fantasy things gold pirate", "Door Creak", "Coin"],
    ],
  ],
];

/**
 * Heroes have no set of functions beside them, because `walkingHero`, `poses` and `dancingHero`
 * take the name and draw from that. One row gives a walking figure and, if `dancers` has the name,
 * a dancing one as well, so a change of size or tags here reaches both.
 */
const heroRows: Row[] = [
  ["Alien", 110, "fantasy space green", "Alien Talk"],
  ["Astronaut", 110, "people space", "Radio Beep"],
  ["Bear", 110, "animals forest", "Growl"],
  ["Boy", 110, "people child", "Hey", "Footsteps"],
  ["Chef", 110, "people work cook", "Sizzle"],
  ["Elf", 110, "people fantasy forest", "Magic"],
  ["Firefighter", 110, "people help work", "Siren"],
  ["Fox", 110, "animals forest orange", "Bark", "Footsteps"],
  ["Frog Prince", 110, "fantasy animals green", "Ribbit"],
  ["Girl", 110, "people child", "Hey", "Footsteps"],
  ["Hamster", 90, "animals pet", "Squeak"],
  ["Koala", 110, "animals australia", "Koala"],
  ["Lion", 110, "animals africa", "Roar"],
  ["Monkey", 110, "animals jungle", "Monkey"],
  ["Mouse", 110, "animals pet", "Squeak"],
  ["Ninja", 110, "people fantasy", "Sword Clash", "Whoosh"],
  ["Panda", 110, "animals bamboo", "Munch"],
  ["Polar Bear", 110, "animals ice arctic", "Growl"],
  ["Police Officer", 110, "people help work", "Whistle"],
  ["Prince", 110, "people fantasy castle", "Fanfare"],
  ["Princess", 110, "people fantasy castle", "Fanfare"],
  ["Rabbit", 110, "animals pet", "Boing"],
  ["Raccoon", 110, "animals forest", "Squeak"],
  ["Robot", 110, "fantasy space machine", "Robot"],
  ["Skeleton", 110, "fantasy halloween", "Bones"],
  ["Superhero", 110, "people fantasy", "Power Up"],
  ["Vampire", 110, "people fantasy halloween", "Creepy"],
  ["Wizard", 110, "people fantasy magic", "Magic"],
  ["Wolf", 110, "animals forest", "Howl", "Growl"],
];

/**
 * Takes a row apart and keeps `costumes` as a function, so that building the whole list draws none
 * of the costumes. The row for the coin, for example, becomes the name "Coin", size 40, the tags
 * "things", "gold", "treasure" and "money", and the single sound "Coin".
 */
const figure = ([name, size, tags, ...sounds]: Row, costumes: () => Costumes): Figure => ({
  name,
  size,
  tags: tags.split(" "),
  sounds,
  costumes,
});

/**
 * The `!` after the lookup in `drawings` only quiets the type checker: it relies on the row's name
 * being a key. Heroes alone get `more`, which keeps their poses out of the walking animation. A
 * dancing hero keeps the size, puts "dance music" before the tags and has "Disco Beat" in place of
 * the hero's own sounds. In the groups, a fifth item of a row replaces the sounds of the group
 * instead of adding to them, and `trim` removes the space left by an empty `more`, which would
 * otherwise turn into an empty tag.
 */
export const figures: Figure[] = [
  ...moving.flatMap(([drawings, rows]) => rows.map((row) => figure(row, drawings[row[0]]!))),
  ...heroRows.map((row) => ({ ...figure(row, () => walkingHero(row[0])), more: () => poses(row[0]) })),
  ...heroRows
    .filter(([name]) => dancers.includes(name))
    .map(([name, size, tags]) =>
      figure([`Dancing ${name}`, size, `dance music ${tags}`, "Disco Beat"], () => dancingHero(name)),
    ),
  ...groups.flatMap(({ mirror, tags, sounds, rows }) =>
    rows.map(([name, from, size, more = "", own = sounds]) =>
      figure([name, size, `${tags} ${more}`.trim(), ...own], () => {
        // Runs only when the costumes are asked for. The empty key is the name of a figure's
        // single costume, and `mirror` holds for a whole group, so a drawing that has to face the
        // other way belongs in a group of its own kind.
        const drawing = emoji(from);
        return { "": mirror ? drawing.mirror() : drawing };
      }),
    ),
  ),
  ...[..."ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"].map((character, i): Figure => {
    // Digits come before capital letters in the order of character codes, so "9" < "A" is true
    // while "A" < "A" is not. This holds for the characters in the string above; a sign such as
    // "?" would count as a digit too.
    const isDigit = character < "A";
    // Gives names such as "Letter A" and "Number 7". Digits carry the tag "letters" as well, so
    // that tag covers all 36 characters.
    const row: Row = [
      `${isDigit ? "Number" : "Letter"} ${character}`,
      70,
      isDigit ? "letters numbers digits" : "letters alphabet",
      "Pop",
    ];
    // The costume is named after its character. `i` picks the colours in turn and runs on from the
    // letters into the digits: Z has index 25 and "0" has 26, which with seven pairs of colours
    // gives pairs 4 and 5. Inserting a character in the middle of the string would shift the
    // colours of those after it.
    return figure(row, () => ({ [character]: letter(character, i) }));
  }),
];

/** Heroes and other drawings that no row of a table names would be missed silently. */
for (const [drawings, rows] of moving) {
  // Looks from the drawings to the rows: with a key "Bat" and no such row, the import fails with
  // "No row for Bat". Several missing names are joined by commas, since an array is put into the
  // text.
  const missing = Object.keys(drawings).filter((name) => !rows.some(([row]) => row === name));
  if (missing.length > 0) throw new Error(`No row for ${missing}`);
}
// Compares numbers, not names, because the heroes are not in `moving` and the loop above doesn't
// reach them. A hero that is added or removed needs the same change in `heroRows`.
if (heroRows.length !== Object.keys(heroes).length) throw new Error("No row for a hero");
