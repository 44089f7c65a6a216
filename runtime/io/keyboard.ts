/** Names of keys as the page reports them, and as projects store them. */
const namedKeys: Readonly<Record<string, string>> = {
  " ": "space",
  Spacebar: "space",
  ArrowLeft: "left arrow",
  Left: "left arrow",
  ArrowUp: "up arrow",
  Up: "up arrow",
  ArrowRight: "right arrow",
  Right: "right arrow",
  ArrowDown: "down arrow",
  Down: "down arrow",
  Enter: "enter",
  Backspace: "backspace",
  Delete: "delete",
  Del: "delete",
  Shift: "shift",
  CapsLock: "caps lock",
  ScrollLock: "scroll lock",
  Control: "control",
  Escape: "escape",
  Esc: "escape",
  Insert: "insert",
  Home: "home",
  End: "end",
  PageUp: "page up",
  PageDown: "page down",
};

const codes: Readonly<Record<number, string>> = {
  8: "backspace",
  13: "enter",
  16: "shift",
  17: "control",
  20: "caps lock",
  27: "escape",
  32: "space",
  33: "page up",
  34: "page down",
  35: "end",
  36: "home",
  37: "left arrow",
  38: "up arrow",
  39: "right arrow",
  40: "down arrow",
  45: "insert",
  46: "delete",
  145: "scroll lock",
};

/** Keys that projects know by a word. Menus offer only some of them. */
export const keyNames: ReadonlySet<string> = new Set(Object.values(namedKeys));

/** The project's name of a key, or "" for keys that projects do not know. */
function nameOfKey(key: unknown): string {
  if (typeof key === "number") return codes[key] ?? String.fromCharCode(key).toLowerCase();
  if (typeof key !== "string") return "";
  if (Object.hasOwn(namedKeys, key)) return namedKeys[key]!;
  return [...key].length === 1 ? key.toLowerCase() : "";
}

/** What a block means by a key: a name, a letter, a character code, or a text whose first letter counts. */
function nameOfArgument(value: unknown): string {
  if (typeof value === "number") {
    // Digits are the keys themselves; larger numbers are codes of letters, as old projects have them.
    if (value >= 48 && value <= 90) return String.fromCharCode(value).toLowerCase();
    return codes[value] ?? String(value).charAt(0);
  }
  const text = String(value).toLowerCase();
  if (text === "any" || keyNames.has(text)) return text;
  return text.length > 1 ? [...text][0]! : text === " " ? "space" : text;
}

export class Keyboard {
  /** Keys that are down, the one pressed last at the end. */
  private readonly pressed = new Set<string>();
  /** Name with which each key went down; Shift may have given it another one when it comes up. */
  private readonly names = new Map<number, string>();
  /** Name of the key pressed last. */
  lastKeyPressed = "";

  constructor(private readonly onPress: (key: string) => void) {}

  postData({ key, keyCode, isDown }: { key?: unknown; keyCode?: number; isDown?: boolean }): void {
    // Keys with a name that projects do not know, like F1, have codes that read as letters.
    const name = nameOfKey(key ?? keyCode);
    // On a Mac no key tells that it came up while Command was down.
    if (key === "Meta" && !isDown) this.releaseAll();
    const oldName = this.names.get(keyCode ?? -1);
    if (oldName !== undefined) this.pressed.delete(oldName);
    if (!isDown || name === "") {
      this.names.delete(keyCode ?? -1);
      this.pressed.delete(name);
      return;
    }
    if (keyCode !== undefined) this.names.set(keyCode, name);
    this.lastKeyPressed = name;
    this.pressed.delete(name);
    this.pressed.add(name);
    // Held keys repeat, and each repetition starts scripts that are not running.
    this.onPress(name);
  }

  getKeyIsDown(key: unknown): boolean {
    const name = nameOfArgument(key);
    return name === "any" ? this.pressed.size > 0 : this.pressed.has(name);
  }

  /** For a page that lost the focus: no release will come. */
  releaseAll(): void {
    this.pressed.clear();
    this.names.clear();
  }
}
