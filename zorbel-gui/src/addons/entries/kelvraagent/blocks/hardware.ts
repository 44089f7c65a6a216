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
  microbit: {
    menus: {
      buttons: "A,B,AB",
      gestureOptions: "shake,tilt up,tilt down,tilt left,tilt right,face up,face down,freely",
      PINS: "0,1,2",
      MATRIX: "heart,happy,sad,confused,angry,asleep,surprised,meh,yes,no,arrow_north,arrow_e,arrow_s,arrow_w",
      TILT_AXES: "x,y,z",
    },
    blocks: `
    H microbit_whenButtonPressed when [buttons] button pressed
    H microbit_whenGesture when [gestureOptions]
    H microbit_whenPinPressed when pin [PINS] connected
      microbit_displaySymbol display [MATRIX]
      microbit_displayText display text [TEXT:Hello!]
      microbit_displayClear clear display
      microbit_raiseAlert raise alert
      microbit_runMagneto calibrate compass
    R microbit_getMagneticForce magnetic force
    R microbit_getTilt tilt angle [TILT_AXES]
    R microbit_getCompass compass direction
      microbit_setMatrix set display to [MATRIX]`,
  },
  boost: {
    menus: {
      BOOST_MOTOR_MENU: "A,B,AB,C",
      BOOST_TILT_MENU: "front,back,left,right",
      BOOST_DIRECTION_MENU: "clockwise,counterclockwise,reverse",
    },
    blocks: `
    H boost_whenTilted when tilted [BOOST_TILT_MENU]
      boost_motorOnFor turn motor [BOOST_MOTOR_MENU] for [DURATION=1] seconds
      boost_motorOn turn motor [BOOST_MOTOR_MENU] on
      boost_motorOff turn motor [BOOST_MOTOR_MENU] off
      boost_setMotorPower set motor [BOOST_MOTOR_MENU] speed to [POWER=100] %
      boost_setMotorDirection set motor [BOOST_MOTOR_MENU] direction [BOOST_DIRECTION_MENU]
    R boost_getTilt tilt angle [BOOST_TILT_MENU]
    R boost_getColor color
      boost_setLight set light color to [HUE=50]`,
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
  ev3: {
    menus: {
      MOTOR_MENU: "A,B,C,D,all",
      DIRECTION_MENU: "clockwise,counterclockwise,reverse",
      OP: "<,=,>",
    },
    blocks: `
      ev3_motorOn turn motor [MOTOR_MENU] on
      ev3_motorOnFor turn motor [MOTOR_MENU] for [TIME=1] seconds
      ev3_motorSetPower set motor [MOTOR_MENU] power to [POWER=100] %
      ev3_motorSetDirection set motor [MOTOR_MENU] direction [DIRECTION_MENU]
      ev3_motorStop stop motor [MOTOR_MENU]
    R ev3_getMotorPosition position of motor [MOTOR_MENU]
    H ev3_whenDistance when distance [OP] [DISTANCE=5]
    H ev3_whenBrightness when brightness [OP] [BRIGHTNESS=50]
    R ev3_getDistance distance
    R ev3_getBrightness brightness
      ev3_beep beep note [NOTE=60] for [DURATION=0.5] secs`,
  },
};

export interface HardwareBlock {
  text: string;
  blockType: UcfBlockType;
  fields: Record<string, FieldMeta>;
  inputs: Record<string, InputMeta>;
}

const types: Readonly<Record<string, UcfBlockType>> = { R: "reporter", B: "boolean", H: "hat" };

function readRow(row: string, menus: Record<string, string>): [opcode: string, block: HardwareBlock] {
  const [, kind, opcode, label] = /^(?:([RBH]) )?(\S+) (.*)$/.exec(row.trim())!;
  const block: HardwareBlock = { text: "", blockType: types[kind ?? ""] ?? "command", fields: {}, inputs: {} };
  block.text = label!.replace(/\[(\w+)(?:([=:])([^\]]*))?\]/g, (_slot, name: string, mark?: string, value?: string) => {
    if (mark) {
      const type = mark === "=" ? "number" : "string";
      block.inputs[name] = { type, menu: null, defaultValue: type === "number" ? Number(value) : value };
    } else {
      const menuOptions = menus[name]!.split(",").map((item) => ({ text: item, value: item }));
      block.fields[name] = { type: "string", menu: name, menuType: "placeable", menuOptions };
    }
    return `[${name}]`;
  });
  return [opcode!, block];
}

export const hardwareBlocks: ReadonlyMap<string, HardwareBlock> = new Map(
  Object.values(table).flatMap(({ blocks, menus }) =>
    blocks
      .trim()
      .split("\n")
      .map((row) => readRow(row, menus)),
  ),
);
