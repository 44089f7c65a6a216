import type { VirtualMachine } from "../../vm.ts";
import type { GamepadHints } from "./mappings.ts";

/** Ends the comment of the stage in which a project keeps its mappings. */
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

function readStoredMappings({ runtime }: VirtualMachine): GamepadHints["importedSettings"] {
  for (const { text } of Object.values(runtime.getTargetForStage()?.comments ?? {})) {
    const line = text.split("\n").find((each) => each.endsWith(GAMEPAD_MARK));
    if (!line) continue;
    try {
      const settings = JSON.parse(line.slice(0, -GAMEPAD_MARK.length));
      if (Array.isArray(settings?.axes) && Array.isArray(settings.buttons)) return settings;
    } catch {
      // Somebody wrote in it.
    }
  }
  return null;
}

/** What controllers should do in the open project. */
export function hintsOfProject(vm: VirtualMachine): Partial<GamepadHints> {
  const importedSettings = readStoredMappings(vm);
  return importedSettings ? { importedSettings } : { usedKeys: collectUsedKeys(vm) };
}
