import type { Comment } from "../../model/comment.ts";
import { createLogger } from "../../util/logger.ts";
import type { VirtualMachine } from "../../vm.ts";
import type { GamepadHints } from "./mappings.ts";

const log = createLogger("gamepad");

/** Ends the line in a comment of the stage in which a project keeps its mappings. */
export const GAMEPAD_MARK = " // _gamepad_";

const keyNames: Readonly<Record<string, string>> = {
  "right arrow": "ArrowRight",
  "up arrow": "ArrowUp",
  "left arrow": "ArrowLeft",
  "down arrow": "ArrowDown",
  enter: "Enter",
  space: " ",
};

/** The name that a page gives to a key of a block's menu. */
export const keyOptionToKey = (option: string): string => keyNames[option] ?? option.charAt(0).toLowerCase();

function collectUsedKeys({ runtime }: VirtualMachine): Set<string> {
  const keys = new Set<string>();
  for (const { blocks, isOriginal } of runtime.targets) {
    if (!isOriginal) continue;
    for (const { fields, opcode, parent } of Object.values(blocks._blocks)) {
      const isUsed = opcode === "event_whenkeypressed" || (opcode === "sensing_keyoptions" && parent);
      const option = fields.KEY_OPTION?.value;
      if (isUsed && option) keys.add(keyOptionToKey(String(option)));
    }
  }
  return keys;
}

/** The comment with the project's own mappings. Only the first one counts. */
export const findGamepadComment = ({ runtime }: VirtualMachine): Comment | undefined =>
  Object.values(runtime.getTargetForStage()?.comments ?? {}).find(({ text }) => text.includes(GAMEPAD_MARK));

function readStoredMappings(vm: VirtualMachine): GamepadHints["importedSettings"] {
  const comment = findGamepadComment(vm);
  if (!comment) return null;
  const line = comment.text.split("\n").find((each) => each.endsWith(GAMEPAD_MARK));
  if (line === undefined) {
    log.warn("Gamepad comment does not contain valid line");
    return null;
  }
  try {
    const settings = JSON.parse(line.slice(0, -GAMEPAD_MARK.length));
    if (!Array.isArray(settings?.axes) || !Array.isArray(settings.buttons)) throw new Error("Invalid data");
    return settings;
  } catch (error) {
    log.warn("Gamepad comment has invalid JSON", error);
    return null;
  }
}

/** What controllers should do in the open project. */
export function hintsOfProject(vm: VirtualMachine): GamepadHints {
  const importedSettings = readStoredMappings(vm);
  return { importedSettings, usedKeys: importedSettings ? new Set() : collectUsedKeys(vm) };
}
