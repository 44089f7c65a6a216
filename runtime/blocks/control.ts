/*
 * Runs the loops, branches, waits, stops and clone blocks of scripts. No loop iterates here: its
 * primitive starts branch 1 with a second argument of true and is run again after that branch,
 * deciding anew each time. What must outlast a round is kept in the stack frame, while the counter
 * sits on the runtime, shared by all its scripts.
 */
import type { BlockPackage } from "../engine/scripts.ts";
import { toBoolean, toNumber, toText } from "../util/cast.ts";

export const controlBlocks: BlockPackage = {
  primitives: {
    control_wait({ DURATION }, util) {
      util.waitFor(toNumber(DURATION) * 1000, true);
    },
    control_repeat({ TIMES }, util) {
      const context = util.stackFrame as { rounds?: number };
      // Set on the first run only, so later values of TIMES don't alter a running loop. For 2.5
      // the count is 3; the test sees 3, 2, 1, then 0 and ends.
      context.rounds ??= Math.round(toNumber(TIMES));
      if (context.rounds-- > 0) util.startBranch(1, true);
    },
    control_forever: (_args, util) => util.startBranch(1, true),
    control_if({ CONDITION }, util) {
      if (toBoolean(CONDITION)) util.startBranch(1);
    },
    control_if_else: ({ CONDITION }, util) => util.startBranch(toBoolean(CONDITION) ? 1 : 2),
    control_wait_until({ CONDITION }, util) {
      if (!toBoolean(CONDITION)) util.yieldIdle();
    },
    control_repeat_until({ CONDITION }, util) {
      if (!toBoolean(CONDITION)) util.startBranch(1, true);
    },
    control_while({ CONDITION }, util) {
      if (toBoolean(CONDITION)) util.startBranch(1, true);
    },
    control_for_each({ VARIABLE, VALUE }, util) {
      const context = util.stackFrame as { round?: number; rounds?: number };
      // Unlike in control_repeat, the limit isn't rounded: 2.5 gives rounds 1, 2 and 3. Counting
      // apart from the variable lets scripts overwrite it without changing the number of rounds.
      context.rounds ??= toNumber(VALUE);
      context.round ??= 0;
      if (context.round >= context.rounds) return;
      context.round++;
      util.target.lookupOrCreateVariable(VARIABLE.id, VARIABLE.name).value = context.round;
      util.startBranch(1, true);
    },
    control_stop({ STOP_OPTION }, util) {
      const { runtime, target, thread } = util;
      if (STOP_OPTION === "all") runtime.stopAll();
      else if (STOP_OPTION === "this script") util.stopThisScript();
      else runtime.stopForTarget(target, thread);
    },
    control_create_clone_of({ CLONE_OPTION }, { runtime, target }) {
      const name = toText(CLONE_OPTION);
      const original = name === "_myself_" ? target : runtime.getSpriteTargetByName(name);
      const clone = original?.makeClone();
      if (!original || !clone) return;
      // The clone must belong to the runtime before its start scripts run; passing it limits the
      // hats to this clone.
      runtime.addTarget(clone);
      clone.goBehind(original);
      runtime.startHats("control_start_as_clone", undefined, clone);
    },
    control_delete_this_clone(_args, { runtime, target }) {
      if (!target.isOriginal) runtime.removeTarget(target);
    },
    control_get_counter: (_args, { runtime }) => runtime.counter,
    control_incr_counter(_args, { runtime }) {
      runtime.counter++;
    },
    control_clear_counter(_args, { runtime }) {
      runtime.counter = 0;
    },
    control_all_at_once(_args, util) {
      const { thread } = util;
      const depth = thread.stack.length;
      util.startBranch(1);
      // If the branch added no frame, the top one is not the branch's and must not get warp mode.
      if (thread.stack.length > depth) thread.peekStackFrame()!.warpMode = true;
    },
  },
  hats: {
    control_start_as_clone: { edgeActivated: false, restartExistingThreads: false },
  },
};
