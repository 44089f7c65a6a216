import type { Animation, FiredEvent, SkeletonData } from "./data.ts";
import type { Skeleton } from "./skeleton.ts";
import type { Timeline } from "./timelines.ts";

/** An animation that is shorter than a frame, or plays very fast, tells of no more rounds at once. */
const MOST_ROUNDS = 100;

/** An animation that plays, or will, on one of the tracks. */
export class TrackEntry {
  /** Seconds since it started. */
  trackTime = 0;
  /** For queued ones: seconds of the one before after which it starts. */
  delay = 0;
  timeScale = 1;
  /** It takes over from the one before within so many seconds. */
  mixDuration = 0;
  mixTime = 0;
  from: TrackEntry | null = null;
  next: TrackEntry | null = null;

  constructor(
    readonly trackIndex: number,
    /** Null fades out to what the tracks below show. */
    readonly animation: Animation | null,
    readonly loop: boolean,
  ) {}

  /** Those in a loop never have. */
  isComplete(): boolean {
    return !this.loop && this.trackTime >= this.duration;
  }

  get duration(): number {
    return this.animation?.duration ?? 0;
  }

  /** The moment of the animation that shows. */
  get animationTime(): number {
    const { duration, trackTime } = this;
    return this.loop && duration > 0 ? trackTime % duration : Math.min(trackTime, duration);
  }

  /** It will look different, or give way to another one. */
  get isMoving(): boolean {
    if (!this.animation || this.next || this.from) return true;
    return this.loop ? this.duration > 0 : this.trackTime < this.duration;
  }

  /** How far it has taken over. */
  get share(): number {
    return this.from && this.mixDuration > 0 ? Math.min(1, this.mixTime / this.mixDuration) : 1;
  }
}

export interface AnimationListener {
  start?(entry: TrackEntry): void;
  interrupt?(entry: TrackEntry): void;
  end?(entry: TrackEntry): void;
  dispose?(entry: TrackEntry): void;
  complete?(entry: TrackEntry): void;
  event?(entry: TrackEntry, event: FiredEvent): void;
}

/** How animations of a skeleton take over from one another. */
export class AnimationStateData {
  /** In seconds. */
  defaultMix = 0;

  constructor(readonly skeletonData: SkeletonData) {}
}

/** Plays animations on tracks, of which the higher ones come over the lower. */
export class AnimationState {
  readonly tracks: (TrackEntry | null)[] = [];
  timeScale = 1;
  #listeners: AnimationListener[] = [];
  #waiting: (() => void)[] = [];
  #isTelling = false;
  /** What the last pose has changed. */
  #changed: Timeline[] = [];

  constructor(readonly data: AnimationStateData) {}

  addListener(listener: AnimationListener): void {
    this.#listeners.push(listener);
  }

  clearListeners(): void {
    this.#listeners = [];
  }

  clearListenerNotifications(): void {
    this.#waiting = [];
  }

  #note(kind: Exclude<keyof AnimationListener, "event">, entry: TrackEntry): void {
    this.#waiting.push(() => {
      for (const listener of this.#listeners) listener[kind]?.(entry);
    });
  }

  /** Listeners may play something else, so they are called when all is in place. */
  #tell(): void {
    if (this.#isTelling) return;
    this.#isTelling = true;
    try {
      for (let tell = this.#waiting.shift(); tell; tell = this.#waiting.shift()) tell();
    } finally {
      this.#isTelling = false;
    }
  }

  /** False when all that plays has come to its end. */
  get isMoving(): boolean {
    return this.tracks.some((entry) => entry?.isMoving);
  }

  getCurrent(track: number): TrackEntry | null {
    return this.tracks[track] ?? null;
  }

  setAnimation(track: number, name: string, loop = false): TrackEntry {
    const animation = this.data.skeletonData.findAnimation(name);
    if (!animation) throw new Error(`The skeleton has no animation "${name}".`);
    return this.#play(new TrackEntry(track, animation, loop), this.data.defaultMix);
  }

  setEmptyAnimation(track: number, mixDuration = 0): TrackEntry {
    return this.#play(new TrackEntry(track, null, false), mixDuration);
  }

  #play(entry: TrackEntry, mixDuration: number): TrackEntry {
    const old = this.getCurrent(entry.trackIndex);
    if (old) this.#forgetQueue(old);
    this.#start(entry, mixDuration);
    this.#tell();
    return entry;
  }

  /** `delay` 0 or less counts from the end of the one before, or of its present round. */
  addAnimation(track: number, name: string, loop = false, delay = 0): TrackEntry {
    let last = this.getCurrent(track);
    if (!last) return this.setAnimation(track, name, loop);
    const animation = this.data.skeletonData.findAnimation(name);
    if (!animation) throw new Error(`The skeleton has no animation "${name}".`);
    while (last.next) last = last.next;
    const entry = new TrackEntry(track, animation, loop);
    const { duration, trackTime } = last;
    const rounds = last.loop && duration > 0 ? Math.floor(trackTime / duration) + 1 : 1;
    entry.delay =
      delay > 0 ? delay : Math.max(0, Math.max(duration * rounds, trackTime) - this.data.defaultMix + delay);
    entry.mixDuration = this.data.defaultMix;
    last.next = entry;
    return entry;
  }

  #start(entry: TrackEntry, mixDuration: number): void {
    const { trackIndex } = entry;
    const old = this.getCurrent(trackIndex);
    while (this.tracks.length <= trackIndex) this.tracks.push(null);
    this.tracks[trackIndex] = entry;
    entry.mixDuration = mixDuration;
    if (old) {
      old.next = null;
      this.#note("interrupt", old);
    }
    this.#note("start", entry);
    if (old && mixDuration > 0) entry.from = old;
    else if (old) this.#release(old);
  }

  #release(entry: TrackEntry): void {
    for (let each: TrackEntry | null = entry; each; each = each.from) {
      this.#note("end", each);
      this.#note("dispose", each);
    }
    entry.from = null;
  }

  #forgetQueue(entry: TrackEntry): void {
    for (let each = entry.next; each; each = each.next) this.#note("dispose", each);
    entry.next = null;
  }

  /** The skeleton stays as it is until something else changes it. */
  clearTracks(): void {
    for (let track = 0; track < this.tracks.length; track++) this.#clear(track);
    this.tracks.length = 0;
    this.#changed = [];
    this.#tell();
  }

  /** The skeleton stays as it is until something else changes it. */
  clearTrack(track: number): void {
    const timelines = this.getCurrent(track)?.animation?.timelines;
    this.#changed = this.#changed.filter((timeline) => !timelines?.includes(timeline));
    this.#clear(track);
    this.#tell();
  }

  #clear(track: number): void {
    const entry = this.getCurrent(track);
    if (!entry) return;
    this.#forgetQueue(entry);
    this.#release(entry);
    this.tracks[track] = null;
  }

  /** Lets time pass, in seconds. */
  update(delta: number): void {
    for (let track = 0; track < this.tracks.length; track++) {
      let entry = this.tracks[track];
      if (!entry) continue;
      let passed = delta * this.timeScale;
      // A short animation may end, and the next begin, within one frame.
      while (entry.next && entry.trackTime + passed * entry.timeScale >= entry.next.delay) {
        const { next }: TrackEntry = entry;
        const before = Math.max(0, next.delay - entry.trackTime);
        this.#advance(entry, before / (entry.timeScale || 1));
        passed = Math.max(0, passed - before / (entry.timeScale || 1));
        this.#start(next, next.mixDuration);
        entry = next;
      }
      this.#advance(entry, passed);
      if (!entry.animation && entry.share === 1 && !entry.from) this.#clear(track);
    }
    this.#tell();
  }

  #advance(entry: TrackEntry, passed: number): void {
    const old = entry.trackTime;
    entry.trackTime += passed * entry.timeScale;
    this.#noteMoments(entry, old);
    if (!entry.from) return;
    entry.mixTime += passed;
    this.#advance(entry.from, passed);
    if (entry.share < 1) return;
    this.#release(entry.from);
    entry.from = null;
  }

  /** User events, and each time that the end was reached. */
  #noteMoments(entry: TrackEntry, old: number): void {
    const { animation, duration, loop, trackTime: now } = entry;
    if (!animation || now === old) return;
    const reached = (moment: number) => (moment > old || (moment === 0 && old === 0)) && moment <= now;
    const first = loop && duration > 0 ? Math.floor(old / duration) : 0;
    const last = loop && duration > 0 ? Math.floor(now / duration) : 0;
    for (let round = Math.max(first, last - MOST_ROUNDS); round <= last; round++) {
      for (const event of animation.events) {
        if (!reached(round * duration + event.time)) continue;
        this.#waiting.push(() => {
          for (const listener of this.#listeners) listener.event?.(entry, event);
        });
      }
      if (reached((round + 1) * duration)) this.#note("complete", entry);
    }
  }

  /** Poses the skeleton as it is at this moment. */
  apply(skeleton: Skeleton): void {
    for (const timeline of this.#changed) timeline.reset(skeleton);
    this.#changed = [];
    for (const entry of this.tracks) if (entry) this.#applyEntry(entry, entry.share, skeleton);
  }

  #applyEntry(entry: TrackEntry, share: number, skeleton: Skeleton): void {
    if (entry.from) this.#applyOld(entry.from, entry, 1 - share, skeleton);
    this.#pose(entry, () => share, skeleton);
  }

  /** What the next one changes too is taken over by it; all else fades. */
  #applyOld(entry: TrackEntry, next: TrackEntry, rest: number, skeleton: Skeleton): void {
    if (entry.from) this.#applyOld(entry.from, entry, rest * (1 - entry.share), skeleton);
    this.#pose(entry, ({ changes }) => (next.animation?.changes.has(changes) ? 1 : rest) * entry.share, skeleton);
  }

  #pose(entry: TrackEntry, share: (timeline: Timeline) => number, skeleton: Skeleton): void {
    if (!entry.animation) return;
    const time = entry.animationTime;
    for (const timeline of entry.animation.timelines) {
      timeline.apply(skeleton, time, share(timeline));
      this.#changed.push(timeline);
    }
  }
}
