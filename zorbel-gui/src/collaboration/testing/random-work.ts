import { vi } from "vitest";
import { seededRandom } from "#runtime/testing/random-scripts.ts";
import { Chance, moves } from "./moves.ts";
import { findDamage, savedProject } from "./saved-project.ts";
import { SimulatedRoom, type SimulatedWindow, sharedProject } from "./simulated-room.ts";

const USERS = ["Ada", "Bo", "Cy"];
const LATE_USER = "Di";

/** Three people who work at random in one room, on bad lines. */
export class RandomWork {
  readonly room = new SimulatedRoom();
  readonly chance: Chance;
  /** What was done, in order, for whoever looks for the cause of a difference. */
  readonly log: string[] = [];
  /** Edits that failed in some window, which may have lost more than these. */
  readonly failures: string[] = [];
  #time = 0;

  constructor(
    seed: number,
    readonly kinds = Object.keys(moves),
  ) {
    const random = seededRandom(seed);
    // Ids and names that the program makes up are the same in each run as well.
    vi.spyOn(Math, "random").mockImplementation(seededRandom(-seed));
    vi.spyOn(console, "warn").mockImplementation((text, error) => {
      if (/^An edit .* could not/.test(text)) this.failures.push(`${text} ${error?.stack}`);
    });
    this.chance = new Chance(random);
  }

  get windows(): readonly SimulatedWindow[] {
    return this.room.windows;
  }

  async pass(milliseconds: number): Promise<void> {
    this.#time += milliseconds;
    await this.room.pass(milliseconds);
  }

  async begin(): Promise<void> {
    for (const name of USERS) {
      await this.room.until(this.room.enter(name));
      await this.pass(1000);
    }
    // Slow ones too: what two people do then often crosses.
    this.room.network.delay = () => this.chance.pick([1, 20, 150, 600]);
  }

  /** Somebody does something. */
  async act(window = this.chance.pick(this.windows)): Promise<string> {
    const kind = this.chance.pick(this.kinds);
    const name = window.username ?? "?";
    this.log.push(`${this.#time} ${name}: ${kind}`);
    try {
      await moves[kind]!(window.machine, this.chance);
    } catch (error) {
      this.log.push(`  failed: ${error}`);
    }
    return `${name}: ${kind}`;
  }

  /** All at once, whatever happens around them, unless the room is a steady one. */
  async workTogether(count: number, { isSteady = false } = {}): Promise<void> {
    const present = [...this.windows];
    for (let i = 0; i < count; i++) {
      void this.act(this.chance.pick(present));
      await this.pass(this.chance.pick([0, 5, 50, 400]));
      if (!isSteady && this.chance.below(20) === 0) this.#disturb();
    }
    await this.pass(20_000);
  }

  #disturb(): void {
    const [host, ...guests] = this.windows;
    const say = (text: string) => this.log.push(`${this.#time} ${text}`);
    switch (this.chance.below(4)) {
      case 0:
        if (guests.length >= USERS.length) return;
        say(`${LATE_USER} joins`);
        void this.room.enter(LATE_USER);
        return;
      case 1:
        say(`${host!.username} opens another project`);
        void host!.machine.loadProject(sharedProject);
        return;
      default: {
        const guest = this.chance.pick(guests);
        say(`${guest.username} loses the connection`);
        this.room.network.cut(guest.id ?? "");
      }
    }
  }

  /** The saved projects, with the extensions in their order, and what is broken in any of them. */
  get projects() {
    return this.windows.map(({ machine }) => ({
      ...savedProject(machine),
      palette: machine.runtime._blockInfo.map(({ id }) => id),
      damage: findDamage(machine),
    }));
  }
}
