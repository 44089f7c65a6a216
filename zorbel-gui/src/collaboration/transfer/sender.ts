import { pause } from "#runtime/util/steps.ts";
import type { StreamStart } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { CHUNK_SIZE, chunksOf, packProject } from "./archive.ts";
import { titleOf } from "./title.ts";

/** A second wish of the same member within this time, in milliseconds, is the first one again. */
const SAME_WISH = 1000;
/** Nobody gets the project anew more often. */
const SPACING = 5000;
/** A project that cannot be saved may be better soon, and each try keeps the host's window. */
const PAUSE_AFTER_FAILURE = 15_000;
/** Most load the project at once, and a cover over the host's window would only flash up. */
const PAUSE_BEFORE_COVER = 1000;
/** Edits are kept for those who still load, so nobody has to wait for them for long. */
const LONGEST_WAIT = 10_000;

interface Copy {
  facts: Omit<StreamStart, "totalSize" | "checksum" | "confirmed">;
  files: Record<string, Uint8Array>;
  /** Each with those of its own edits that the copy holds. */
  receivers: Map<string, string[]>;
}

/** The host's side: gives a copy of the project to all who want one. */
export class ProjectSender {
  /** Members who want the project, with the ids of those edits of theirs that it may lack. */
  readonly #wishes = new Map<string, readonly string[]>();
  /** When each member was last given one. */
  readonly #served = new Map<string, number>();
  /** Those who have not said yet that they have loaded it. */
  readonly #awaited = new Set<string>();
  /** Tells whether everything was sent. */
  #serving: Promise<boolean> | null = null;
  #isForAll = false;
  #sequence = 0;
  #waitTimer: ReturnType<typeof setTimeout> | undefined;
  /** Resolves when the host itself has done with loading another project. */
  hostLoad: Promise<unknown> = Promise.resolve();

  constructor(readonly collaboration: Collaboration) {}

  handleWish(member: string, unconfirmed: readonly string[], project?: string): void {
    const { room, edits, vm } = this.collaboration;
    if (project === room.project) {
      void edits.inOrder(() => {
        room.withProject.add(member);
        room.send("project-kept", { project: room.project, confirmed: unconfirmed.filter(edits.knows) }, member);
        room.send("project-title", { title: titleOf(vm) ?? "" }, member);
      });
      return;
    }
    const since = performance.now() - (this.#served.get(member) ?? Number.NEGATIVE_INFINITY);
    if (since < SAME_WISH) return;
    this.#wishes.set(member, unconfirmed);
    if (since >= SPACING) void this.#serve();
    else setTimeout(() => void this.#serve(), SPACING - since);
  }

  /** The host has opened another project, and all begin with it together. */
  serveAll(): void {
    this.#isForAll = true;
    const { members, withProject } = this.collaboration.room;
    for (const { id, isHost } of members.values()) if (!isHost && !withProject.has(id)) this.#wishes.set(id, []);
    void this.#serve();
  }

  handleDeparture(member: string): void {
    this.#wishes.delete(member);
    this.#served.delete(member);
    if (this.#awaited.has(member)) this.settle(member);
  }

  stop(): void {
    clearTimeout(this.#waitTimer);
    this.#wishes.clear();
    this.#served.clear();
    this.#awaited.clear();
    this.#isForAll = false;
  }

  /** Somebody wants members to have the project anew, whatever they have. Without one, all get it. */
  serveNow(member?: string): Promise<boolean> {
    const { isHost, members } = this.collaboration.room;
    if (!isHost) return Promise.resolve(false);
    // Everybody has it.
    if (member === undefined && members.size === 1) return Promise.resolve(true);
    for (const { id, isHost } of members.values()) {
      if (!isHost && (member === undefined || id === member)) this.#wishes.set(id, []);
    }
    return this.#serve();
  }

  #serve(): Promise<boolean> {
    this.#serving ??= this.#sendAll().finally(() => {
      this.#serving = null;
      // Nobody was there to get it, and whoever comes next is a newcomer.
      if (this.#awaited.size === 0 && this.#wishes.size === 0) this.#isForAll = false;
    });
    return this.#serving;
  }

  async #sendAll(): Promise<boolean> {
    let isSent = this.#wishes.size > 0;
    while (this.#wishes.size > 0) {
      isSent = await this.#send();
      if (isSent) continue;
      setTimeout(() => void this.#serve(), PAUSE_AFTER_FAILURE);
      break;
    }
    return isSent;
  }

  async #send(): Promise<boolean> {
    const { edits, events, room } = this.collaboration;
    events.emit("sync-lock", { locked: true });
    try {
      // All who ask until then get the same copy.
      await this.hostLoad;
      const { facts, files, receivers } = await edits.inOrder(() => this.#copy());
      if (receivers.size === 0) return false;
      const { pieces, totalSize, checksum } = await packProject(files);
      for (const [member, confirmed] of receivers) {
        room.send("project-stream-start", { ...facts, totalSize, checksum, confirmed }, member);
      }
      await this.#stream(pieces, totalSize, facts, [...receivers.keys()]);
      const { syncTimestamp, syncSequence } = facts;
      for (const member of receivers.keys()) {
        room.send("project-stream-end", { totalSent: totalSize, checksum, syncTimestamp, syncSequence }, member);
      }
      return true;
    } catch (error) {
      console.warn("The members could not be sent the project:", error);
      events.emit("sync-failed", { error });
      return false;
    } finally {
      events.emit("sync-lock", { locked: false });
      if (this.#awaited.size > 0) this.#waitForAll();
    }
  }

  #waitForAll(): void {
    const { events } = this.collaboration;
    clearTimeout(this.#waitTimer);
    this.#waitTimer = setTimeout(() => {
      // Newcomers keep nobody from working.
      if (this.#isForAll) events.emit("project-sync-wait", { message: `Waiting for ${this.#awaited.size} clients...` });
      this.#waitTimer = setTimeout(() => this.#endWait(), LONGEST_WAIT);
    }, PAUSE_BEFORE_COVER);
  }

  /** Takes the project as it is at this moment. From now on its receivers are told of all edits. */
  #copy(): Copy {
    const { vm, room, edits } = this.collaboration;
    edits.flush();
    const files = vm.saveProjectZb3DontZip({ allowOptimization: false });
    const timestamp = Date.now();
    const receivers: Copy["receivers"] = new Map();
    for (const [member, unconfirmed] of this.#wishes) {
      if (!room.members.has(member)) continue;
      receivers.set(member, unconfirmed.filter(edits.knows));
      this.#served.set(member, performance.now());
      this.#awaited.add(member);
      room.withProject.add(member);
      room.send("project-copied", { timestamp }, member);
    }
    this.#wishes.clear();
    return { facts: this.#describe(timestamp), files, receivers };
  }

  #describe(syncTimestamp: number): Copy["facts"] {
    const { vm, room } = this.collaboration;
    const { runtime, extensionManager } = vm;
    const title = titleOf(vm);
    return {
      targetInfo: runtime.targets.map((target) => {
        const { id, isOriginal, visible, x, y, isStage, layerOrder, direction, size, currentCostume } = target;
        const place = { x, y, isStage, layerOrder, direction, size, currentCostume };
        return { id, name: target.getName(), isOriginal, visible, ...place };
      }),
      currentEditingTarget: vm.editingTarget?.id ?? null,
      loadedExtensions: runtime._blockInfo.map(({ id }) => id),
      extensionURLs: extensionManager.getExtensionURLs(),
      stageWidth: runtime.stageWidth,
      stageHeight: runtime.stageHeight,
      syncTimestamp,
      syncSequence: ++this.#sequence,
      format: "zb3",
      includeChunking: true,
      project: room.project,
      ...(title ? { title } : {}),
    };
  }

  async #stream(
    pieces: Uint8Array[],
    totalSize: number,
    { syncTimestamp, syncSequence, project }: Copy["facts"],
    receivers: readonly string[],
  ): Promise<void> {
    const { room, events } = this.collaboration;
    const totalChunks = Math.ceil(totalSize / CHUNK_SIZE);
    let sequence = 0;
    let sentBytes = 0;
    for (const data of chunksOf(pieces)) {
      // Another project is open by now, and its copy follows.
      if (room.project !== project) return;
      sentBytes += data.length;
      const chunk = { sequence, data, syncTimestamp, syncSequence, isLastChunk: sentBytes === totalSize };
      for (const member of receivers) room.send("project-stream-data", chunk, member);
      const progress = Math.round((sentBytes / totalSize) * 100);
      const chunksCompleted = ++sequence;
      events.emit("project-sync-upload-progress", { progress, sentBytes, totalSize, chunksCompleted, totalChunks });
      await pause();
    }
  }

  /** A member has loaded the project, could not, or has gone. */
  settle(member: string, hasFailed = false): void {
    if (hasFailed) this.collaboration.room.withProject.delete(member);
    this.#awaited.delete(member);
    if (this.#awaited.size === 0) this.#endWait();
  }

  #endWait(): void {
    const { room, events } = this.collaboration;
    clearTimeout(this.#waitTimer);
    this.#awaited.clear();
    this.#isForAll = false;
    if (!room.isHost) return;
    room.send("session-ready", { timestamp: Date.now() });
    events.emit("session-ready");
  }
}
