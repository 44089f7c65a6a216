/*
 * Sends broadcasts, with or without waiting for the scripts they start, and answers the conditions
 * of two hats. The hats table tells the engine how each event starts its scripts. Its two
 * edge-activated entries are the ones with a primitive here, whose boolean result is the condition
 * to watch.
 */
import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockPackage } from "../engine/scripts.ts";
import { STATUS_DONE } from "../engine/status.ts";
import type { Thread } from "../engine/thread.ts";
import { toNumber, toText } from "../util/cast.ts";
import { isTouchingObject } from "./touching.ts";

/** Starts scripts and goes on when all of them are done. */
export function waitForThreads(util: BlockUtility, start: () => Thread[]): void {
  const context = util.stackFrame;
  // The block runs again after each yield, so the started threads are kept in its stack frame.
  // Without this, each check would start the scripts anew. If none were started, the script goes
  // on at once.
  context.awaitedThreads ??= start();
  if (context.awaitedThreads.some((thread) => thread.status !== STATUS_DONE)) util.yieldIdle();
}

const broadcast = (message: unknown, util: BlockUtility): Thread[] =>
  util.startHats("event_whenbroadcastreceived", { BROADCAST_OPTION: toText(message) });

export const eventBlocks: BlockPackage = {
  primitives: {
    // The braces drop the list of started threads, so this script goes on without waiting for
    // them.
    event_broadcast({ BROADCAST_INPUT }, util) {
      broadcast(BROADCAST_INPUT, util);
    },
    event_broadcastandwait: ({ BROADCAST_INPUT }, util) => waitForThreads(util, () => broadcast(BROADCAST_INPUT, util)),
    event_whentouchingobject: ({ TOUCHINGOBJECTMENU }, util) => isTouchingObject(util, TOUCHINGOBJECTMENU),
    event_whengreaterthan({ WHENGREATERTHANMENU, VALUE }, { runtime }) {
      const { clock, microphone } = runtime.ioDevices;
      const option = toText(WHENGREATERTHANMENU).toLowerCase();
      if (option === "timer") return clock.projectTimer() > toNumber(VALUE);
      // Both comparisons are strict, so a value equal to the limit doesn't count; any option but
      // these two gives false.
      return option === "loudness" && microphone.getLoudness() > toNumber(VALUE);
    },
  },
  hats: {
    event_whenflagclicked: { edgeActivated: false, restartExistingThreads: true },
    event_whenkeypressed: { edgeActivated: false, restartExistingThreads: false },
    event_whenthisspriteclicked: { edgeActivated: false, restartExistingThreads: true },
    event_whenstageclicked: { edgeActivated: false, restartExistingThreads: true },
    event_whenbackdropswitchesto: { edgeActivated: false, restartExistingThreads: true },
    event_whenbroadcastreceived: { edgeActivated: false, restartExistingThreads: true },
    event_whentouchingobject: { edgeActivated: true },
    event_whengreaterthan: { edgeActivated: true },
  },
};
