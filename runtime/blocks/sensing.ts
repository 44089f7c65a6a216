import type { BlockPackage } from "../engine/scripts.ts";
import type { Target } from "../model/target.ts";
import { SCALAR } from "../model/variable.ts";
import { toRgbColorList, toText } from "../util/cast.ts";
import { cleanNumber } from "./motion.ts";
import { isTouchingObject } from "./touching.ts";

const DAY = 24 * 60 * 60 * 1000;

const dateParts: Readonly<Record<string, (now: Date) => number>> = {
  year: (now) => now.getFullYear(),
  month: (now) => now.getMonth() + 1,
  date: (now) => now.getDate(),
  // Sunday is 1.
  dayofweek: (now) => now.getDay() + 1,
  hour: (now) => now.getHours(),
  minute: (now) => now.getMinutes(),
  second: (now) => now.getSeconds(),
};

/** The same number everywhere on earth, so that projects can agree on a time. */
const daysSince2000 = (): number => (Date.now() - Date.UTC(2000, 0, 1)) / DAY;

const spriteProperties: Readonly<Record<string, (target: Target) => unknown>> = {
  "x position": (target) => cleanNumber(target.x),
  "y position": (target) => cleanNumber(target.y),
  direction: (target) => target.direction,
  "costume #": (target) => target.currentCostume + 1,
  "costume name": (target) => target.getCurrentCostume()?.name ?? "",
  size: (target) => Math.round(target.size),
  volume: (target) => target.volume,
};

const stageProperties: Readonly<Record<string, (target: Target) => unknown>> = {
  // Old projects call it by the second name.
  "background #": (target) => target.currentCostume + 1,
  "backdrop #": (target) => target.currentCostume + 1,
  "backdrop name": (target) => target.getCurrentCostume()?.name ?? "",
  volume: (target) => target.volume,
};

/** A property, else an own variable of that name; 0 when there is neither. */
function propertyOf(target: Target | undefined, property: string): unknown {
  if (!target) return 0;
  const properties = target.isStage ? stageProperties : spriteProperties;
  if (Object.hasOwn(properties, property)) return properties[property]!(target);
  return target.lookupVariableByNameAndType(property, SCALAR, true)?.value ?? 0;
}

export const sensingBlocks: BlockPackage = {
  primitives: {
    sensing_touchingobject: ({ TOUCHINGOBJECTMENU }, util) => isTouchingObject(util, TOUCHINGOBJECTMENU),
    sensing_touchingcolor({ COLOR }, { runtime, target }) {
      const { drawableID } = target;
      return drawableID !== null && (runtime.renderer?.touchesColor(drawableID, toRgbColorList(COLOR)) ?? false);
    },
    sensing_coloristouchingcolor({ COLOR, COLOR2 }, { runtime, target }) {
      const { drawableID } = target;
      if (drawableID === null) return false;
      return runtime.renderer?.touchesColor(drawableID, toRgbColorList(COLOR2), toRgbColorList(COLOR)) ?? false;
    },
    sensing_distanceto({ DISTANCETOMENU }, { runtime, target }) {
      if (target.isStage) return 10000;
      const { mouse } = runtime.ioDevices;
      const name = toText(DISTANCETOMENU);
      if (name === "_mouse_") return Math.hypot(target.x - mouse.getX(), target.y - mouse.getY());
      const other = runtime.getSpriteTargetByName(name);
      return other ? Math.hypot(target.x - other.x, target.y - other.y) : 10000;
    },
    sensing_askandwait: ({ QUESTION }, { runtime, thread }) => runtime.questions.ask(toText(QUESTION), thread),
    sensing_answer: (_args, { runtime }) => runtime.questions.answer,
    sensing_keypressed: ({ KEY_OPTION }, { runtime }) => runtime.ioDevices.keyboard.getKeyIsDown(KEY_OPTION),
    sensing_mousedown: (_args, { runtime }) => runtime.ioDevices.mouse.getIsDown(),
    sensing_mousex: (_args, { runtime }) => runtime.ioDevices.mouse.getX(),
    sensing_mousey: (_args, { runtime }) => runtime.ioDevices.mouse.getY(),
    sensing_loudness: (_args, { runtime }) => runtime.ioDevices.microphone.getLoudness(),
    sensing_loud: (_args, { runtime }) => runtime.ioDevices.microphone.getLoudness() > 10,
    sensing_timer: (_args, { runtime }) => runtime.ioDevices.clock.projectTimer(),
    sensing_resettimer: (_args, { runtime }) => runtime.ioDevices.clock.resetProjectTimer(),
    sensing_username: (_args, { runtime }) => runtime.ioDevices.userData.getUsername(),
    sensing_userid: () => 0,
    sensing_dayssince2000: () => daysSince2000(),
    sensing_current({ CURRENTMENU }) {
      const part = toText(CURRENTMENU).toLowerCase();
      return Object.hasOwn(dateParts, part) ? dateParts[part]!(new Date()) : 0;
    },
    sensing_setdragmode: ({ DRAG_MODE }, { target }) => target.setDraggable(DRAG_MODE === "draggable"),
    sensing_of({ OBJECT, PROPERTY }, { runtime }) {
      const name = toText(OBJECT);
      const target = name === "_stage_" ? runtime.getTargetForStage() : runtime.getSpriteTargetByName(name);
      return propertyOf(target, toText(PROPERTY));
    },
  },
};
