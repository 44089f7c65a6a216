/** Milliseconds after which a context that nobody holds rests. Browsers close the system's sound after as much silence. */
const REST_AFTER = 30_000;

/** In milliseconds. After a fault the system's sound may be away for a moment. */
const BEFORE_NEXT_TRY = 1000;

interface Hold {
  /** How many hold the context. */
  count: number;
  timer?: ReturnType<typeof setTimeout>;
  isResting: boolean;
}

const known = new WeakMap<BaseAudioContext, Hold>();

/**
 * Keeps a context going until the returned function is called. While nobody holds it, it rests: it would wake the processor
 * hundreds of times a second for nothing but silence.
 */
export function holdContext(context: BaseAudioContext): () => void {
  if (!(context instanceof AudioContext)) return () => {};
  const hold = known.get(context) ?? begin(context);
  hold.count++;
  clearTimeout(hold.timer);
  wake(context, hold);
  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    if (--hold.count > 0) return;
    hold.timer = setTimeout(() => {
      // One that is suspended already is so for a reason of its own.
      if (context.state !== "running") return;
      hold.isResting = true;
      void context.suspend();
    }, REST_AFTER);
  };
}

function begin(context: AudioContext): Hold {
  const hold: Hold = { count: 0, isResting: false };
  known.set(context, hold);
  // The system's sound has failed, as when a device goes, and the browser has suspended the context.
  context.addEventListener("error", () => {
    hold.isResting = true;
    setTimeout(() => hold.count > 0 && wake(context, hold), BEFORE_NEXT_TRY);
  });
  return hold;
}

function wake(context: AudioContext, hold: Hold): void {
  if (hold.isResting) void context.resume();
  hold.isResting = false;
}
