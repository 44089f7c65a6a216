/*
 * Works out the text beside a monitor's value. A label from the vm comes first, then a name made
 * from the opcode and its parameters, and a sprite's name goes in front, as in "Cat: size".
 */
import type { Monitor } from "../../engine/monitors.ts";
import type { VirtualMachine } from "../../vm.ts";

const labels: Readonly<Record<string, string>> = {
  motion_direction: "direction",
  motion_xposition: "x position",
  motion_yposition: "y position",
  looks_size: "size",
  sound_volume: "volume",
  sensing_answer: "answer",
  sensing_loudness: "loudness",
  sensing_timer: "timer",
  sensing_username: "username",
};

function nameOf({ opcode, params }: Monitor): string {
  const { CURRENTMENU, LIST, NUMBER_NAME, VARIABLE } = params;
  if (opcode === "data_variable") return String(VARIABLE);
  if (opcode === "data_listcontents") return String(LIST);
  if (opcode === "looks_costumenumbername") return `costume ${NUMBER_NAME}`;
  if (opcode === "looks_backdropnumbername") return `backdrop ${NUMBER_NAME}`;
  // `DAYOFWEEK` becomes "day of week"; other choices are only put in lower case.
  if (opcode === "sensing_current") return String(CURRENTMENU).toLowerCase().replace("dayofweek", "day of week");
  // An opcode that is not in the table is shown as it is.
  return labels[opcode] ?? opcode;
}

/** What stands beside the value. */
export function labelOf(monitor: Monitor, vm: VirtualMachine): string {
  const text = vm.getLabelForOpcode(monitor.opcode)?.label ?? nameOf(monitor);
  return monitor.spriteName ? `${monitor.spriteName}: ${text}` : text;
}
