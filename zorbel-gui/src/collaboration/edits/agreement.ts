import type { VirtualMachine } from "#runtime/vm.ts";
import type { EditType, Payloads } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { digestOf } from "./digest.ts";
import type { PartKind } from "./parts.ts";

/** From an edit until the host tells how its project looks; further edits do not put it off. */
const PAUSE = 500;
/** After very large projects the pause is so many times as long as the telling took. */
const REST = 20;
/** Longest time in milliseconds for which reading parts keeps the page. */
const TURN = 8;
/** How soon a member that is busy looks again. */
const RETRY = 300;
const MOST_TRIES = 5;

const isRunning = ({ runtime }: VirtualMachine): boolean => runtime.threads.some((thread) => !thread.updateMonitor);

/** What running scripts do over and over. It concerns only parts that are not compared meanwhile. */
const liveEdits: readonly EditType[] = ["targets-update", "costume-change", "stage-costume-change", "value-change"];

interface Part {
  kind: PartKind;
  key: string;
}

/** Finds out where copies of the project have come to differ, and puts them right part by part. */
export function installAgreement(collaboration: Collaboration): void {
  const { room, vm, events, edits } = collaboration;
  const host = new HostAgreement(collaboration);
  const client = new ClientAgreement(collaboration);
  edits.watch(() => {
    if (room.isHost) host.tellSoon();
  });
  vm.runtime.on("PROJECT_RUN_STOP", () => {
    if (room.isHost) host.tellSoon();
    else client.askForNews();
  });
  events.on("project-synced", () => {
    void prepareParts(collaboration);
    // The copy also holds what hung at the host's pointer, and may be gone again by now.
    client.askForNews();
  });
  events.on("project-kept", () => client.catchUp());
  events.on("disconnected", () => {
    host.stop();
    client.stop();
  });
  room.handle("state-digest", (payload) => edits.inOrder(() => client.compare(payload)));
  room.handle("state-repair", (payload) => edits.inOrder(() => client.repair(payload)));
  room.handle("state-request", (payload, from) => host.answer(payload, from));
}

/** All parts that there are now, in the order in which they are put right. */
function* partsOf({ vm, parts }: Collaboration): Generator<Part> {
  for (const kind of parts) for (const key of kind.list(vm)) yield { kind, key };
}

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
const nextTurn = () => pause(0);

async function prepareParts({ vm, parts }: Collaboration): Promise<void> {
  let end = performance.now() + TURN;
  for (const kind of parts) {
    const steps = kind.prepare?.(vm);
    while (steps && !steps.next().done) {
      if (performance.now() < end) continue;
      await nextTurn();
      end = performance.now() + TURN;
    }
  }
}

const nameOf = ({ kind, key }: Part): string => `${kind.name}/${key}`;

function findPart({ parts }: Collaboration, name: string): Part | undefined {
  const slash = name.indexOf("/");
  const kind = parts.find((each) => each.name === name.slice(0, slash));
  return kind && { kind, key: name.slice(slash + 1) };
}

class HostAgreement {
  #timer: ReturnType<typeof setTimeout> | null = null;
  #isTelling = false;
  #hasNews = false;
  /** Members who were away, and have missed what scripts that still run did meanwhile. */
  #returned = new Set<string>();

  constructor(readonly collaboration: Collaboration) {}

  stop(): void {
    if (this.#timer !== null) clearTimeout(this.#timer);
    this.#timer = null;
    this.#hasNews = false;
    this.#returned.clear();
  }

  tellSoon(pause = PAUSE): void {
    this.#hasNews = true;
    if (this.#timer !== null || this.#isTelling || this.collaboration.room.withProject.size === 0) return;
    this.#timer = setTimeout(() => {
      this.#timer = null;
      void this.#tell();
    }, pause);
  }

  /**
   * Every message is true for the moment at which it is sent, so edits may go on all the time: a client compares when it
   * has carried out what came before it.
   */
  async #tell(): Promise<void> {
    const { edits, vm } = this.collaboration;
    this.#isTelling = true;
    this.#hasNews = false;
    const returned = this.#returned;
    this.#returned = new Set();
    /** What it has cost here; edits that take long to be carried out do not count. */
    let cost = 0;
    try {
      await prepareParts(this.collaboration);
      const names = [...partsOf(this.collaboration)].map(nameOf);
      while (names.length > 0) {
        await edits.inOrder(() => {
          if (!this.#hasToldAll()) return;
          const began = performance.now();
          this.#tellSome(names, isRunning(vm), returned);
          cost += performance.now() - began;
        });
        // Edits that came in meanwhile go first, and the page draws.
        await (edits.isBusy ? pause(RETRY) : nextTurn());
      }
    } catch (error) {
      console.warn("The members could not be told how the project looks:", error);
    }
    this.#isTelling = false;
    if (this.#hasNews) this.tellSoon(Math.max(PAUSE, REST * cost));
  }

  /** False during a drag: blocks that it has made or moved are nobody else's yet, and may never be. */
  #hasToldAll(): boolean {
    const { edits } = this.collaboration;
    edits.flush();
    return !edits.isBusy;
  }

  #tellSome(names: string[], isLive: boolean, returned: ReadonlySet<string>): void {
    const { room, edits, vm } = this.collaboration;
    const end = performance.now() + TURN;
    const parts: Record<string, number> = {};
    const moving: Record<string, number> = {};
    do {
      const name = names.shift()!;
      const { kind, key } = findPart(this.collaboration, name)!;
      const isMoving = isLive && kind.isLive;
      if (isMoving && (kind.isToldLate || returned.size === 0)) continue;
      if (kind.list(vm).includes(key)) (isMoving ? moving : parts)[name] = digestOf(kind.read(vm, key));
    } while (names.length > 0 && performance.now() < end);
    for (const member of room.withProject) {
      const seen = returned.has(member) ? { ...parts, ...moving } : parts;
      room.send("state-digest", { project: room.project, received: edits.carriedOutOf(member), parts: seen }, member);
    }
  }

  answer({ project, parts: names, isBack }: Payloads["state-request"], member: string): void {
    const { room, edits, vm } = this.collaboration;
    if (project !== room.project || !room.withProject.has(member)) return;
    if (isBack) this.#returned.add(member);
    if (names.length === 0) this.tellSoon();
    // One message for each, so that a large project does not go in one piece.
    for (const name of new Set(names)) {
      void edits.inOrder(() => {
        if (!this.#hasToldAll()) {
          // The asker will find out by itself what it still lacks.
          this.tellSoon();
          return;
        }
        const part = findPart(this.collaboration, name);
        const state = part?.kind.list(vm).includes(part.key) ? part.kind.read(vm, part.key) : null;
        const received = edits.carriedOutOf(member);
        room.send("state-repair", { project: room.project, received, parts: { [name]: state } }, member);
      });
    }
  }
}

class ClientAgreement {
  /** Parts that look different here. */
  readonly #wanted = new Set<string>();
  /** What could not be brought about here, by part. */
  readonly #failures = new Map<string, { digest: number; tries: number }>();
  #timer: ReturnType<typeof setTimeout> | null = null;
  /** The connection was lost, and what the host's scripts move may still be where it was before. */
  #isBack = false;

  constructor(readonly collaboration: Collaboration) {}

  stop(): void {
    if (this.#timer !== null) clearTimeout(this.#timer);
    this.#timer = null;
    this.#isBack = false;
    this.#wanted.clear();
    this.#failures.clear();
  }

  askForNews(): void {
    const { room } = this.collaboration;
    if (!room.isMember || room.project === "") return;
    room.send("state-request", { project: room.project, parts: [], ...(this.#isBack && { isBack: true as const }) });
  }

  catchUp(): void {
    this.#isBack = true;
    this.askForNews();
  }

  /** The host has carried out all that was done here, so both copies ought to be the same at this moment. */
  #isComparable({ project, received }: Pick<Payloads["state-digest"], "project" | "received">): boolean {
    const { room, edits, vm } = this.collaboration;
    if (project !== room.project) return false;
    edits.flush();
    edits.confirm(received);
    // Else the host speaks again as soon as it has the rest.
    const open = edits.outbox.edits;
    return open.length === 0 || (isRunning(vm) && open.every(({ type }) => liveEdits.includes(type)));
  }

  compare(payload: Payloads["state-digest"]): void {
    if (!this.#isComparable(payload)) return;
    const { vm } = this.collaboration;
    const isLive = isRunning(vm);
    let hasPlaces = false;
    let isSame = true;
    for (const [name, digest] of Object.entries(payload.parts)) {
      const part = findPart(this.collaboration, name);
      if (!part || (isLive && part.kind.isLive)) continue;
      hasPlaces ||= part.kind.isLive === true;
      const isThere = part.kind.list(vm).includes(part.key);
      if (isThere && digestOf(part.kind.read(vm, part.key)) === digest) this.#wanted.delete(name);
      else if (!this.#isHopeless(name, digest)) {
        this.#wanted.add(name);
        isSame = false;
      }
    }
    this.#ask();
    // Whoever runs scripts himself keeps what they do until they end.
    if (!this.#isBack || isLive) return;
    // A list of costumes that is put right may change which of them is worn.
    this.#isBack = !(hasPlaces && isSame);
    if (!hasPlaces) this.askForNews();
  }

  /** Or the same would come again and again. */
  #isHopeless(name: string, digest: number): boolean {
    const failure = this.#failures.get(name);
    return failure?.digest === digest && failure.tries >= MOST_TRIES;
  }

  /** Waits until nobody can be disturbed by what comes back. */
  #ask(): void {
    const { room, edits } = this.collaboration;
    if (this.#wanted.size === 0 || this.#timer !== null) return;
    if (edits.isBusy) {
      this.#timer = setTimeout(() => {
        this.#timer = null;
        this.#ask();
      }, RETRY);
      return;
    }
    room.send("state-request", { project: room.project, parts: [...this.#wanted] });
    this.#wanted.clear();
  }

  async repair(payload: Payloads["state-repair"]): Promise<void> {
    if (!this.#isComparable(payload)) return;
    const { edits, vm } = this.collaboration;
    let hasChanged = false;
    for (const [name, state] of Object.entries(payload.parts)) {
      const part = findPart(this.collaboration, name);
      // What is gone on the host goes with the sprite that it belongs to.
      if (!part || state === null) continue;
      const { kind, key } = part;
      if (kind.isLive && edits.outbox.edits.length > 0) continue;
      const digest = digestOf(state);
      const isRight = () => kind.list(vm).includes(key) && digestOf(kind.read(vm, key)) === digest;
      if (isRight()) continue;
      if (edits.isBusy) {
        this.#wanted.add(name);
        continue;
      }
      hasChanged = true;
      try {
        await edits.quietly(() => kind.write(vm, key, state));
      } catch (error) {
        console.warn(`A part of the project (${name}) could not be put right:`, error);
      }
      if (isRight()) continue;
      const { digest: last, tries } = this.#failures.get(name) ?? { digest, tries: 0 };
      this.#failures.set(name, { digest, tries: last === digest ? tries + 1 : 1 });
    }
    this.#ask();
    // One part may need another one, or change it on the way, such as the costume that a sprite wears.
    if (hasChanged) this.askForNews();
  }
}
