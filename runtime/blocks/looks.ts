import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockPackage } from "../engine/scripts.ts";
import type { Thread } from "../engine/thread.ts";
import type { Target } from "../model/target.ts";
import { toNumber, toText } from "../util/cast.ts";
import { waitForThreads } from "./events.ts";

/** Numbers are shown with two places behind the point, unless they are whole or tiny. */
function bubbleText(message: unknown): string {
  if (typeof message === "number" && !Number.isInteger(message) && Math.abs(message) >= 0.01) return message.toFixed(2);
  return toText(message);
}

function sayFor(kind: "say" | "think", message: unknown, seconds: unknown, util: BlockUtility): void {
  const { runtime, target } = util;
  const frame = util.stackFrame as { timer?: never; isSaid?: boolean };
  const milliseconds = toNumber(seconds) * 1000;
  if (util.waitFor(milliseconds, true)) {
    // Without a wait there is nothing to see.
    if (frame.isSaid && runtime.bubbles.get(target)?.timer === frame.timer) runtime.bubbles.remove(target);
    return;
  }
  if (frame.isSaid) return;
  frame.isSaid = true;
  runtime.bubbles.say(target, kind, bubbleText(message), frame.timer, milliseconds);
}

/** A number counts from 1; a text is a name, one of the steps, or a number. */
function findCostume(
  target: Target,
  wanted: unknown,
  steps: Readonly<Record<string, () => number>>,
): number | undefined {
  if (typeof wanted === "number") return wanted - 1;
  const name = toText(wanted);
  const index = target.getCostumeIndexByName(name);
  if (index >= 0) return index;
  if (Object.hasOwn(steps, name)) return steps[name]!();
  return name.trim() === "" || Number.isNaN(Number(name)) ? undefined : Number(name) - 1;
}

function switchCostume(target: Target, wanted: unknown): void {
  const index = findCostume(target, wanted, {
    "next costume": () => target.currentCostume + 1,
    "previous costume": () => target.currentCostume - 1,
  });
  if (index !== undefined) target.setCostume(index);
}

/** Starts the scripts that wait for the backdrop. */
function switchBackdrop(stage: Target, wanted: unknown, util: BlockUtility): Thread[] {
  const count = stage.getCostumes().length;
  const index = findCostume(stage, wanted, {
    "next backdrop": () => stage.currentCostume + 1,
    "previous backdrop": () => stage.currentCostume - 1,
    // Another one than the present, where there is another.
    "random backdrop": () => stage.currentCostume + (count > 1 ? 1 + Math.floor(Math.random() * (count - 1)) : 0),
  });
  if (index === undefined) return [];
  stage.setCostume(index);
  return util.startHats("event_whenbackdropswitchesto", { BACKDROP: stage.getCurrentCostume()?.name ?? "" });
}

const numberOrName = (target: Target | undefined, kind: unknown): number | string =>
  kind === "name" ? (target?.getCurrentCostume()?.name ?? "") : (target?.currentCostume ?? 0) + 1;

export const looksBlocks: BlockPackage = {
  primitives: {
    looks_say: ({ MESSAGE }, { runtime, target }) => runtime.bubbles.say(target, "say", bubbleText(MESSAGE)),
    looks_think: ({ MESSAGE }, { runtime, target }) => runtime.bubbles.say(target, "think", bubbleText(MESSAGE)),
    looks_sayforsecs: ({ MESSAGE, SECS }, util) => sayFor("say", MESSAGE, SECS, util),
    looks_thinkforsecs: ({ MESSAGE, SECS }, util) => sayFor("think", MESSAGE, SECS, util),
    looks_show: (_args, { target }) => target.setVisible(true),
    looks_hide: (_args, { target }) => target.setVisible(false),
    looks_switchcostumeto: ({ COSTUME }, { target }) => switchCostume(target, COSTUME),
    looks_nextcostume: (_args, { target }) => target.setCostume(target.currentCostume + 1),
    looks_switchbackdropto({ BACKDROP }, util) {
      const stage = util.runtime.getTargetForStage();
      if (stage) switchBackdrop(stage, BACKDROP, util);
    },
    looks_switchbackdroptoandwait({ BACKDROP }, util) {
      const stage = util.runtime.getTargetForStage();
      if (stage) waitForThreads(util, () => switchBackdrop(stage, BACKDROP, util));
    },
    looks_nextbackdrop(_args, util) {
      const stage = util.runtime.getTargetForStage();
      if (stage) switchBackdrop(stage, stage.currentCostume + 2, util);
    },
    looks_changeeffectby({ EFFECT, CHANGE }, { target }) {
      const effect = toText(EFFECT).toLowerCase() as keyof Target["effects"];
      target.setEffect(effect, (target.effects[effect] ?? 0) + toNumber(CHANGE));
    },
    looks_seteffectto: ({ EFFECT, VALUE }, { target }) =>
      target.setEffect(toText(EFFECT).toLowerCase(), toNumber(VALUE)),
    looks_cleargraphiceffects: (_args, { target }) => target.clearEffects(),
    looks_changesizeby: ({ CHANGE }, { target }) => target.setSize(target.size + toNumber(CHANGE)),
    looks_setsizeto: ({ SIZE }, { target }) => target.setSize(toNumber(SIZE)),
    looks_gotofrontback: ({ FRONT_BACK }, { target }) =>
      FRONT_BACK === "back" ? target.goToBack() : target.goToFront(),
    looks_goforwardbackwardlayers({ FORWARD_BACKWARD, NUM }, { target }) {
      const layers = Math.trunc(toNumber(NUM));
      target.goForwardLayers(FORWARD_BACKWARD === "backward" ? -layers : layers);
    },
    looks_size: (_args, { target }) => Math.round(target.size),
    looks_costumenumbername: ({ NUMBER_NAME }, { target }) => numberOrName(target, NUMBER_NAME),
    looks_backdropnumbername: ({ NUMBER_NAME }, { runtime }) => numberOrName(runtime.getTargetForStage(), NUMBER_NAME),
  },
};
