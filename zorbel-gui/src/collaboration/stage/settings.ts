import { contextOf } from "../assets/context.ts";
import { OwnValues } from "../edits/own-values.ts";
import { isEntries } from "../fields.ts";
import type { Collaboration } from "../room/room.ts";
import { type Entries, fonts, monitors, options, type Setting } from "./setting-kinds.ts";

/** A moment in which several changes come together, in milliseconds. */
const MOMENT = 20;

/** Keeps what belongs to the project and to none of its sprites the same for all, entry by entry. */
class SharedSetting {
  #told: Map<string, string>;
  readonly #own: OwnValues;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly setting: Setting,
    private readonly collaboration: Collaboration,
  ) {
    this.#own = new OwnValues(collaboration);
    this.#told = this.#read();
    collaboration.edits.localWork.push({ flush: () => this.#tell() });
    // Another project brings its own.
    collaboration.vm.runtime.on("PROJECT_LOADED", () => {
      this.#told = this.#read();
    });
    collaboration.vm.runtime.on("targetWasRemoved", ({ id }) => {
      // Its monitors go everywhere. Should they come back, that has to be told.
      for (const [key, value] of this.#told) if (JSON.parse(value).targetId === id) this.#told.delete(key);
    });
    setting.watch(collaboration.vm, () => {
      this.#timer ??= setTimeout(() => this.#tell(), MOMENT);
    });
  }

  #read(): Map<string, string> {
    const entries = this.setting.read(this.collaboration.vm);
    return new Map(entries.map(([key, value]) => [key, JSON.stringify(value)]));
  }

  #tell(): void {
    const { known } = contextOf(this.collaboration);
    // A sprite is told of before its monitors.
    if (known.isTelling) return;
    known.tell(true);
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const { edits } = this.collaboration;
    const now = this.#read();
    const entries: Entries = [];
    for (const key of this.#told.keys()) if (!now.has(key)) entries.push([key, null]);
    for (const [key, text] of now) {
      if (this.#told.get(key) === text) continue;
      const value: unknown = JSON.parse(text);
      entries.push([key, this.setting.complete?.(value, this.collaboration.vm) ?? value]);
    }
    this.#told = now;
    if (entries.length === 0) return;
    edits.publish("setting-change", { setting: this.setting.name, entries });
    for (const [key] of entries) this.#own.note(key);
  }

  /** What others have changed, but for what this user changes after them in the host's order. */
  async take(entries: Entries): Promise<void> {
    await this.write(entries.filter(([key]) => !this.#own.holds(key)));
  }

  /** Puts entries in place. With an order, there is nothing else. */
  async write(entries: Entries, order?: string[]): Promise<void> {
    const { edits, vm } = this.collaboration;
    // What takes time happens before the change itself.
    const change = await this.setting.prepare(entries, this.collaboration, order);
    edits.quietly(() => {
      change();
      vm.runtime.emitProjectChanged();
    });
    const now = this.#read();
    for (const [key] of entries) {
      const value = now.get(key);
      if (value === undefined) this.#told.delete(key);
      else this.#told.set(key, value);
    }
  }
}

export function installSettings(collaboration: Collaboration): void {
  const { edits, parts, room, vm } = collaboration;
  const shared = new Map<unknown, SharedSetting>();
  for (const setting of [options, monitors, fonts]) {
    const each = new SharedSetting(setting, collaboration);
    shared.set(setting.name, each);
    parts.push({
      name: setting.name,
      isLive: setting.isLive,
      list: () => [""],
      read: (vm) => setting.read(vm),
      async write(vm, _key, state) {
        if (!isEntries(state)) return;
        const order = state.map(([key]) => key);
        const gone = setting.read(vm).filter(([key]) => !order.includes(key));
        await each.write([...gone.map(([key]): Entries[number] => [key, null]), ...state], order);
      },
    });
  }
  edits.register("setting-change", (event) => {
    const each = shared.get(event.setting);
    // Nobody else gets them either.
    if (room.isHost && each) event.entries = event.entries.filter(([, value]) => !each.setting.isLost?.(value, vm));
    return each?.take(event.entries);
  });
}
