/*
 * Keeps the blocks of three extensions as a compact text table and reads it once, on import, into
 * a map from opcode to description. Each row is split into kind, opcode and label; a slot of the
 * label becomes an input when it carries a default and a menu field when it does not. Lookups go
 * by opcode and, failing that, by the opcode with its prefix rewritten.
 */
import type { FieldMeta, InputMeta, UcfBlockType } from "../ucf/types.ts";

/**
 * Blocks of extensions for devices and speech, which tell about themselves only once they are loaded. A letter in front
 * says what is no command: R reporter, B Boolean, H hat. Slots: [NAME=10] a number, [NAME:text] a text, [NAME] a menu.
 */
const table: Readonly<Record<string, { menus: Record<string, string>; blocks: string }>> = {
  speech2text: {
    menus: {},
    blocks: `
      listenAndWait listen and wait
    R getSpeech speech`,
  },
  wedo2: {
    menus: {
      MOTOR_ID: "all,A,B",
      MOTOR_DIRECTION: "this way,that way,reverse",
      OP: "<,=,>",
      TILT_DIRECTION_ANY: "front,back,left,right,any",
    },
    blocks: `
      wedo2_motor turn [MOTOR_ID] on
      wedo2_motorOnFor turn [MOTOR_ID] on for [DURATION=1] seconds
      wedo2_setMotorPower set [MOTOR_ID] power to [POWER=100]
      wedo2_setMotorDirection set [MOTOR_ID] direction to [MOTOR_DIRECTION]
    R wedo2_getMotorPower [MOTOR_ID] power
    R wedo2_getMotorDirection [MOTOR_ID] direction
    H wedo2_whenDistance when distance [OP] [DISTANCE=50]
    H wedo2_whenTilt when tilted [TILT_DIRECTION_ANY]
    R wedo2_getDistance distance
    R wedo2_getTilt tilt angle [TILT_DIRECTION_ANY]`,
  },
  gdx_for: {
    menus: {
      gestureOptions: "shaken,thrown,pushed,pulled,freefall,tilted",
      pushPullOptions: "pushed,pulled",
      TILT: "front,back,left,right",
    },
    blocks: `
    H gdx_for_whenGesture when [gestureOptions]
    H gdx_for_whenForcePushedOrPulled when force sensor [pushPullOptions]
    H gdx_for_whenTilt when tilted [TILT]
    R gdx_for_getForce force
    R gdx_for_getTilt tilt angle [TILT]
    R gdx_for_getRotation spin speed
    B gdx_for_isTilted tilted?
    B gdx_for_isFreeFall falling?`,
  },
};

/**
 * Each slot in brackets in the text has its entry under the same name in either fields or inputs.
 */
export interface HardwareBlock {
  text: string;
  blockType: UcfBlockType;
  fields: Record<string, FieldMeta>;
  inputs: Record<string, InputMeta>;
}

const types: Readonly<Record<string, UcfBlockType>> = { R: "reporter", B: "boolean", H: "hat" };

function readRow(row: string, menus: Record<string, string>): [opcode: string, block: HardwareBlock] {
  // "R wedo2_getTilt tilt angle [TILT_DIRECTION_ANY]" gives the kind R, the opcode wedo2_getTilt
  // and the rest as label. A row without a label does not match, and taking null apart then throws
  // while the module loads.
  const [, kind, opcode, label] = /^(?:([RBH]) )?(\S+) (.*)$/.exec(row.trim())!;
  const block: HardwareBlock = { text: "", blockType: types[kind ?? ""] ?? "command", fields: {}, inputs: {} };
  // Fills fields and inputs while it shortens the slots to their names, so the block must exist
  // beforehand. "turn [MOTOR_ID] on for [DURATION=1] seconds" ends as "turn [MOTOR_ID] on for
  // [DURATION] seconds", with a field MOTOR_ID and a number input DURATION of 1.
  block.text = label!.replace(/\[(\w+)(?:([=:])([^\]]*))?\]/g, (_slot, name: string, mark?: string, value?: string) => {
    if (mark) {
      const type = mark === "=" ? "number" : "string";
      block.inputs[name] = { type, menu: null, defaultValue: type === "number" ? Number(value) : value };
    } else {
      // A slot without a mark must be named like a menu of its own extension, or loading fails
      // here. "all,A,B" becomes three options whose text and value are the same.
      const menuOptions = menus[name]!.split(",").map((item) => ({ text: item, value: item }));
      block.fields[name] = { type: "string", menu: name, menuType: "placeable", menuOptions };
    }
    return `[${name}]`;
  });
  return [opcode!, block];
}

/**
 * All extensions share this map, so a repeated opcode would replace the earlier one. The speech
 * blocks stand here without a prefix: hardwareBlock finds "speech2text_getSpeech" as "getSpeech",
 * and "gdxfor_getForce" as "gdx_for_getForce".
 */
export const hardwareBlocks: ReadonlyMap<string, HardwareBlock> = new Map(
  Object.values(table).flatMap(({ blocks, menus }) =>
    blocks
      .trim()
      .split("\n")
      .map((row) => readRow(row, menus)),
  ),
);

/** Also by the name that projects give it. */
export const hardwareBlock = (opcode: string): HardwareBlock | undefined =>
  hardwareBlocks.get(opcode) ?? hardwareBlocks.get(opcode.replace(/^gdxfor_/, "gdx_for_").replace(/^speech2text_/, ""));
