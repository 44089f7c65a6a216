/*
 * Writes the sprite's motion, looks and sensing blocks as direct uses of `target` and `runtime`,
 * names that the surrounding compiled code has to supply. `command` builds the entries that change
 * something, and `reporter` those that read a value without any input. Order matters within the
 * texts: an input is evaluated before the old position, direction or size that it is added to.
 */
import { InputType } from "../input-type.ts";
import { literal } from "../literal.ts";
import type { Translation, Translations } from "./translation.ts";

/**
 * Type 0 stands for no value. Because of `acts`, the optimizer forgets what it knew of the
 * variables behind such a block.
 */
const command = (slots: readonly string[], code: Translation["code"]): Translation => ({
  slots,
  type: 0,
  code,
  acts: true,
});

/**
 * Must not be marked as pure: without inputs, the optimizer's test that all of them are constant
 * holds at once, and the value would be fixed while compiling.
 */
const reporter = (type: number, code: string): Translation => ({ slots: [], type, code: () => code });

/** Motion, looks and sensing, as far as speed matters; the others run through their functions. */
export const targetTranslations: Translations = {
  // The sprite's place is read last, since the inputs may move it.
  motion_gotoxy: command(["X", "Y"], (inputs) => `target.setXY(${inputs.number(0)}, ${inputs.number(1)})`),
  motion_changexby: command(["DX"], (inputs) => `target.setXY(${inputs.number(0)} + target.x, target.y)`),
  motion_changeyby: command(["DY"], (inputs) => `changeY(target, ${inputs.number(0)})`),
  motion_setx: command(["X"], (inputs) => `target.setXY(${inputs.number(0)}, target.y)`),
  motion_sety: command(["Y"], (inputs) => `setY(target, ${inputs.number(0)})`),
  motion_turnright: command(["DEGREES"], (inputs) => `target.setDirection(${inputs.number(0)} + target.direction)`),
  motion_turnleft: command(["DEGREES"], (inputs) => `target.setDirection(-${inputs.number(0)} + target.direction)`),
  motion_pointindirection: command(["DIRECTION"], (inputs) => `target.setDirection(${inputs.number(0)})`),
  motion_xposition: reporter(InputType.NUMBER, "cleanNumber(target.x)"),
  motion_yposition: reporter(InputType.NUMBER, "cleanNumber(target.y)"),
  motion_direction: reporter(InputType.NUMBER, "target.direction"),
  looks_show: command([], () => "target.setVisible(true)"),
  looks_hide: command([], () => "target.setVisible(false)"),
  looks_nextcostume: command([], () => "target.setCostume(target.currentCostume + 1)"),
  looks_setsizeto: command(["SIZE"], (inputs) => `target.setSize(${inputs.number(0)})`),
  looks_changesizeby: command(["CHANGE"], (inputs) => `target.setSize(${inputs.number(0)} + target.size)`),
  looks_seteffectto: command(
    ["VALUE"],
    (inputs) =>
      `target.setEffect(${literal(String(inputs.operation.fields.EFFECT).toLowerCase())}, ${inputs.number(0)})`,
  ),
  looks_size: reporter(InputType.NUMBER, "Math.round(target.size)"),
  sensing_mousex: reporter(InputType.NUMBER, "runtime.ioDevices.mouse.getX()"),
  sensing_mousey: reporter(InputType.NUMBER, "runtime.ioDevices.mouse.getY()"),
  sensing_mousedown: reporter(InputType.BOOLEAN, "runtime.ioDevices.mouse.getIsDown()"),
  sensing_timer: reporter(InputType.NUMBER, "runtime.ioDevices.clock.projectTimer()"),
  sensing_answer: reporter(InputType.TEXT, "runtime.questions.answer"),
  sensing_keypressed: {
    slots: ["KEY_OPTION"],
    type: InputType.BOOLEAN,
    // The key is handed over without a cast. The same key can give another result later, so this
    // is not pure either.
    code: (inputs) => `runtime.ioDevices.keyboard.getKeyIsDown(${inputs.exact(0)})`,
  },
};
