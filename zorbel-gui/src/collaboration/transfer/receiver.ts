import type { Edit, Payloads, StreamData, StreamStart } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { ArrivingArchive, CHUNK_SIZE, readBytes } from "./archive.ts";
import { openRoomProject } from "./open-project.ts";
import { restoreExtensions } from "./restore-extensions.ts";
import { readTitle } from "./title.ts";

/** After a failure, until the project is asked for again. Several wishes within this time are one. */
const PAUSE_BEFORE_WISH = 2000;
const MOST_TRIES = 3;
/** Longest time in milliseconds without a sign of the project. */
const PATIENCE = 30_000;
/** The others may still be loading. Most often they are ready at once, and a cover would only flash up. */
const PAUSE_BEFORE_COVER = 500;
const LONGEST_WAIT_FOR_OTHERS = 30_000;
/** So long whoever shows the progress can show that everything has arrived. */
const TIME_OF_SUCCESS = 200;

/** A copy of the project on its way here. */
class Arrival {
  start: StreamStart | null = null;
  archive: ArrivingArchive | null = null;
  readonly whole: Promise<Uint8Array<ArrayBuffer>>;
  finish!: (archive: Promise<Uint8Array<ArrayBuffer>>) => void;
  fail!: (error: Error) => void;

  constructor() {
    this.whole = new Promise((resolve, reject) => {
      this.finish = resolve;
      this.fail = reject;
    });
    // It may fail before its turn has come.
    this.whole.catch(() => {});
  }
}

/** A client's side: takes the host's project in place of the open one, and edits that follow on top of it. */
export class ProjectReceiver {
  #arrival: Arrival | null = null;
  /** Of the last copy that was taken. */
  #lastSequence: number | null = null;
  #tries = 0;
  #wishTimer: ReturnType<typeof setTimeout> | undefined;
  #patienceTimer: ReturnType<typeof setTimeout> | undefined;
  #waitTimer: ReturnType<typeof setTimeout> | undefined;
  /** The room's project, while it is being loaded. */
  taken: Uint8Array | null = null;

  /** The load under way is that of the room's project. */
  isTaking = false;
  #isHostLoading = false;

  constructor(readonly collaboration: Collaboration) {}

  /** The host has let this window in, for the first time or after a lost connection. */
  handleApproval(): void {
    this.#tries = 0;
    // If it still is, the host says so again.
    this.handleHostLoading(false);
    // The rest of a copy does not come, and there may be no need for another one.
    if (this.#arrival?.archive) this.collaboration.events.emit("sync-lock", { locked: false });
    this.#arrival?.fail(new Error("The connection was lost"));
    this.#arrival = null;
    this.#lastSequence = null;
    this.#wish();
  }

  stop(): void {
    for (const timer of [this.#wishTimer, this.#patienceTimer, this.#waitTimer]) clearTimeout(timer);
    this.#arrival?.fail(new Error("The room was left"));
    this.#arrival = null;
    this.#isHostLoading = false;
    this.#lastSequence = null;
  }

  handleHostLoading(isLoading: boolean): void {
    if (isLoading === this.#isHostLoading) return;
    this.#isHostLoading = isLoading;
    this.collaboration.events.emit(isLoading ? "host-loading-start" : "host-loading-complete");
  }

  /** `isAnew`: also when this is the project that the host has. */
  requestSoon(reason: string, isAnew = false): void {
    clearTimeout(this.#wishTimer);
    this.#wishTimer = setTimeout(() => this.#wish(reason, isAnew), PAUSE_BEFORE_WISH);
  }

  #wish(reason?: string, isAnew = false): void {
    const { room, edits } = this.collaboration;
    edits.pause();
    room.send("sync-request", {
      ...(reason && { reason, lastKnownSequence: -1 }),
      ...(room.project !== "" && !isAnew && { project: room.project }),
      unconfirmed: edits.outbox.eventIds,
    });
    this.#watch();
  }

  /** The connection was lost only for a while, so the user goes on and hardly notices. */
  handleKept({ project, confirmed }: Payloads["project-kept"]): void {
    const { room, edits, events } = this.collaboration;
    clearTimeout(this.#patienceTimer);
    if (project !== room.project) return;
    edits.resume(confirmed);
    events.emit("project-kept");
  }

  /** A message may be lost with its sender, but nobody waits for ever. */
  #watch(): void {
    clearTimeout(this.#patienceTimer);
    this.#patienceTimer = setTimeout(() => {
      // Nothing comes without a connection. Whoever gets it back asks anew.
      if (this.collaboration.room.phase !== "in") return;
      // The host may have to answer a question first, so that takes as long as it takes.
      if (this.#isHostLoading) {
        this.#watch();
        return;
      }
      const arrival = this.#arrival;
      const error = new Error("The host does not send the project");
      if (arrival) arrival.fail(error);
      else this.#handleFailure(error);
    }, PATIENCE);
  }

  /** Edits that come from now on wait until the copy is loaded. */
  handleCopied(): void {
    const arrival = new Arrival();
    this.#arrival = arrival;
    // Nobody has to ask for it any more.
    clearTimeout(this.#wishTimer);
    this.#watch();
    void this.collaboration.edits.inOrder(() => this.#take(arrival));
  }

  handleStart(start: StreamStart): void {
    const { events } = this.collaboration;
    if (start.syncSequence === (this.#arrival?.start?.syncSequence ?? this.#lastSequence)) {
      console.warn("[Stream Sync] Ignoring duplicate sync from same sequence:", start.syncSequence);
      return;
    }
    if (!this.#arrival || this.#arrival.start) this.handleCopied();
    const arrival = this.#arrival!;
    arrival.start = start;
    arrival.archive = new ArrivingArchive(start.totalSize, start.checksum);
    this.#watch();
    events.emit("sync-lock", { locked: true });
    const totalChunks = Math.ceil(start.totalSize / CHUNK_SIZE);
    events.emit("project-sync-download-start", { totalSize: start.totalSize, totalChunks });
  }

  handleData({ data, syncSequence }: Partial<StreamData>): void {
    const archive = this.#archiveOf(syncSequence);
    if (!archive) {
      console.warn("[Stream Sync] Ignoring data that belongs to no stream:", syncSequence);
      return;
    }
    const chunk = readBytes(data);
    if (!chunk?.length) return;
    const { totalSize } = archive;
    archive.add(chunk);
    this.#watch();
    const { receivedSize: receivedBytes } = archive;
    const progress = Math.round((receivedBytes / totalSize) * 100);
    this.collaboration.events.emit("project-sync-download-progress", { progress, receivedBytes, totalSize });
    if (receivedBytes >= totalSize) this.#finish();
  }

  /** After the last chunk there is nothing left to do. */
  handleEnd({ syncSequence }: { syncSequence?: unknown }): void {
    if (this.#archiveOf(syncSequence)) this.#finish();
  }

  #archiveOf(sequence: unknown): ArrivingArchive | null {
    const arrival = this.#arrival;
    return arrival?.start?.syncSequence === sequence ? (arrival?.archive ?? null) : null;
  }

  #finish(): void {
    const arrival = this.#arrival!;
    clearTimeout(this.#patienceTimer);
    arrival.finish(arrival.archive!.finish());
    arrival.archive = null;
  }

  async #take(arrival: Arrival): Promise<void> {
    const { events, room } = this.collaboration;
    try {
      const data = await arrival.whole;
      // A newer copy is on its way already.
      if (arrival !== this.#arrival) return;
      await this.#load(data, arrival.start!);
    } catch (error) {
      if (arrival !== this.#arrival) return;
      this.#arrival = null;
      events.emit("sync-lock", { locked: false });
      room.send("client-sync-complete", {
        timestamp: Date.now(),
        syncSequence: arrival.start?.syncSequence ?? 0,
        failed: true,
      });
      this.#handleFailure(error);
    }
  }

  #handleFailure(error: unknown): void {
    this.#lastSequence = null;
    console.warn("The room's project could not be taken:", error);
    const isFinal = ++this.#tries >= MOST_TRIES;
    if (!isFinal) this.requestSoon("failed");
    this.collaboration.events.emit("sync-failed", { error, isFinal });
  }

  async #load(data: Uint8Array<ArrayBuffer>, start: StreamStart): Promise<void> {
    const { vm, room, edits, events } = this.collaboration;
    const { runtime } = vm;
    const isReturning = room.project === start.project;
    const ownTarget = isReturning ? vm.editingTarget?.id : undefined;
    const handleProgress = (finished: number, total: number) => {
      if (total <= 0) return;
      const progress = Math.min(90, Math.round((finished / total) * 100));
      events.emit("project-sync-download-progress", { phase: "loading", progress });
    };
    let lacking: Edit[] = [];
    /** At once, so that every edit belongs to the former project or to this one. */
    const handleLoaded = () => {
      if (!this.isTaking) return;
      room.project = start.project;
      lacking = edits.outbox.edits.filter(
        ({ payload }) => payload.project === start.project && !start.confirmed.includes(payload.eventId),
      );
    };
    vm.on("ASSET_PROGRESS", handleProgress);
    runtime.on("PROJECT_LOADED", handleLoaded);
    this.taken = data;
    try {
      await openRoomProject(vm, { data, title: readTitle(start.title), isOther: !isReturning });
    } finally {
      this.taken = null;
      vm.off("ASSET_PROGRESS", handleProgress);
      runtime.off("PROJECT_LOADED", handleLoaded);
    }
    if (this.#arrival?.start === start) this.#arrival = null;
    this.#lastSequence = start.syncSequence;
    this.#tries = 0;

    await this.#takeStageSize(start);
    const hasExtensions = start.loadedExtensions.length > 0;
    events.emit(
      "project-sync-download-progress",
      hasExtensions ? { phase: "extensions", progress: 95, message: "Loading extensions..." } : { progress: 100 },
    );
    await restoreExtensions(this.collaboration, start);
    setTimeout(() => events.emit("project-sync-download-complete"), TIME_OF_SUCCESS);
    const shown = [ownTarget, start.currentEditingTarget].find((id) => id && runtime.getTargetById(id));
    if (shown) edits.quietly(() => vm.setEditingTarget(shown));

    // In the host's order they come behind those that have waited here.
    for (const edit of lacking) void edits.inOrder(() => edits.add(edit.type, edit.payload));
    void edits.inOrder(() => edits.resume(start.confirmed));

    events.emit("sync-lock", { locked: false });
    events.emit("request-workspace-reattach");
    events.emit("project-synced");
    room.send("client-sync-complete", { timestamp: Date.now(), syncSequence: start.syncSequence });
    this.#waitForOthers();
  }

  /** The project itself may not hold it. Taken as an edit of the host's, it does not go back to him. */
  async #takeStageSize({ stageWidth: width, stageHeight: height }: StreamStart): Promise<void> {
    const { vm, edits } = this.collaboration;
    if (vm.runtime.stageWidth === width && vm.runtime.stageHeight === height) return;
    await edits.add("setting-change", { setting: "options", entries: Object.entries({ width, height }) });
  }

  #waitForOthers(): void {
    const { events } = this.collaboration;
    clearTimeout(this.#waitTimer);
    this.#waitTimer = setTimeout(() => {
      events.emit("project-sync-wait", { message: "Waiting for host..." });
      this.#waitTimer = setTimeout(() => {
        console.warn("[Sync Barrier] Timed out waiting for host!");
        events.emit("session-ready");
      }, LONGEST_WAIT_FOR_OTHERS - PAUSE_BEFORE_COVER);
    }, PAUSE_BEFORE_COVER);
  }

  handleReady(): void {
    clearTimeout(this.#waitTimer);
    this.collaboration.events.emit("session-ready");
  }
}
