/** Names of single costumes that their figure and their own name don't give. */
const names: Record<string, Record<string, string>> = {
  Bomb: { "exploding 1": "Exploding Bomb" },
  Button: {
    "red up": "Red Button",
    "red pressed": "Pressed Red Button",
    "green up": "Green Button",
    "green pressed": "Pressed Green Button",
  },
  Camera: { ready: "Camera", flash: "Camera with Flash" },
  Candle: { out: "Blown-Out Candle" },
  "Card Suit": { hearts: "Hearts", spades: "Spades", diamonds: "Diamonds", clubs: "Clubs" },
  Cloud: { rain: "Rain Cloud", snow: "Snow Cloud", thunderstorm: "Storm Cloud" },
  Dice: {
    one: "Dice One",
    two: "Dice Two",
    three: "Dice Three",
    four: "Dice Four",
    five: "Dice Five",
    six: "Dice Six",
  },
  Dragon: { quiet: "Dragon", "breathing fire 1": "Dragon Breathing Fire" },
  "Flying Saucer": { "beam of light": "Flying Saucer with Beam" },
  Frog: { awake: "Frog", "tongue out": "Frog with Tongue Out" },
  Hand: { rock: "Hand Showing Rock", paper: "Hand Showing Paper", scissors: "Hand Showing Scissors" },
  Hourglass: { "run out": "Hourglass Run Out" },
  "Light Bulb": { on: "Light Bulb On", off: "Light Bulb Off" },
  Lighthouse: { off: "Lighthouse", on: "Shining Lighthouse", "other side": "Lighthouse Shining Left" },
  Lock: { locked: "Closed Lock", unlocked: "Open Lock" },
  "Magic Wand": { quiet: "Magic Wand" },
  Mailbox: { "new letter": "Mailbox with New Letter" },
  "Musical Note": { "two notes": "Two Musical Notes" },
  Owl: { awake: "Owl", asleep: "Sleeping Owl" },
  Pip: { "wings up": "Pip with Wings Up", "wings down": "Pip with Wings Down" },
  "Puffer Fish": { "blown up": "Blown-Up Puffer Fish" },
  Rocket: { "engine off": "Rocket with Engine Off" },
  Smiley: { asleep: "Sleeping Smiley" },
  Snowman: { still: "Snowman" },
  "Three Monkeys": {
    "covering eyes": "Monkey Covering Its Eyes",
    "covering ears": "Monkey Covering Its Ears",
    "covering mouth": "Monkey Covering Its Mouth",
  },
  Thumb: { up: "Thumb Up", down: "Thumb Down" },
};

const smallWords = ["in", "of", "the", "with"];
const asTitle = (text: string) =>
  text.replace(/[^\s-]+/g, (word) => (smallWords.includes(word) ? word : word[0]!.toUpperCase() + word.slice(1)));

/**
 * What a costume is called in the costume library, where it stands alone: "New Moon", "Snowman in the Snow". Of an
 * animation only the first picture is there: next to each other its steps look the same, and those who want all of
 * them take the sprite.
 */
export function nameAlone(figure: string, costume: string, isFirst: boolean): string | null {
  const own = names[figure]?.[costume];
  if (own) return own;
  if (costume === figure) return figure;
  const [, movement, step] = /^(.+) (\d)$/.exec(costume) ?? [];
  if (movement && step !== "1") return null;
  if (movement && isFirst) return figure;
  const state = asTitle(movement ?? costume);
  return smallWords.includes(state.split(" ")[0]!) ? `${figure} ${state}` : `${state} ${figure}`;
}
