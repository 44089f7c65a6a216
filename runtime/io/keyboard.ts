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

const isOtherScript = (name: string): boolean => name > "\u024f" && /^[\p{L}\p{Nd}]$/u.test(name);

/**
 * What projects may call a key. Their menus offer Latin letters and digits alone; on keyboards for other scripts only the
 * code tells which of these is on the key as well.
 */
function namesOfKey(key: unknown, code: number | undefined): readonly string[] {
  // Keys with a name that projects do not know, like F1, have codes that read as letters.
  const name = nameOfKey(key ?? code);
  if (name === "") return [];
  const latin = code !== undefined && isOtherScript(name) ? String.fromCharCode(code) : "";
  return /^[0-9A-Z]$/.test(latin) ? [name, latin.toLowerCase()] : [name];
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
  /** Names of the keys that are down. */
  private readonly pressed = new Set<string>();
  /** Names with which each key went down; Shift may have given it another one when it comes up. */
  private readonly names = new Map<number, readonly string[]>();
  /** Name of the key pressed last. */
  lastKeyPressed = "";

  constructor(private readonly onPress: (names: readonly string[]) => void) {}

  postData({ key, keyCode, isDown }: { key?: unknown; keyCode?: number; isDown?: boolean }): void {
    const names = namesOfKey(key, keyCode);
    // On a Mac no key tells that it came up while Command was down.
    if (key === "Meta" && !isDown) this.releaseAll();
    for (const name of this.names.get(keyCode ?? -1) ?? []) this.pressed.delete(name);
    if (!isDown || names.length === 0) {
      this.names.delete(keyCode ?? -1);
      for (const name of names) this.pressed.delete(name);
      return;
    }
    if (keyCode !== undefined) this.names.set(keyCode, names);
    this.lastKeyPressed = names[0]!;
    for (const name of names) this.pressed.add(name);
    // Held keys repeat, and each repetition starts scripts that are not running.
    this.onPress(names);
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
