/** Milliseconds after which a context that nobody holds rests. Browsers close the system's sound after as much silence. */
const REST_AFTER = 30_000;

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
  const hold = known.get(context) ?? { count: 0, isResting: false };
  known.set(context, hold);
  hold.count++;
  clearTimeout(hold.timer);
  if (hold.isResting) void context.resume();
  hold.isResting = false;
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
