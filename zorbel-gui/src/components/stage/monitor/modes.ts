/** The readouts that a reporter offers, in the order in which double clicks go through them. */
export function modesOf(opcode: string): readonly string[] {
  if (opcode === "data_variable") return ["default", "large", "slider"];
  if (opcode === "data_listcontents") return ["list"];
  return ["default", "large"];
}

export function nextMode(opcode: string, mode: string): string {
  const modes = modesOf(opcode);
  return modes[(modes.indexOf(mode) + 1) % modes.length];
}
