/*
 * Lengthens the key dropdowns of two blocks by wrapping getOptions of the dropdown field, so the
 * additions are worked out anew whenever options are asked for. Settings pick the groups of keys.
 * Fields that are already drawn are rendered again when the addon starts or stops, since their
 * text may depend on the added options.
 */
import type { MenuOption } from "#block-kit/fields/field-dropdown.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

const HAT = "event_whenkeypressed";
const blocks = [HAT, "sensing_keyoptions"];

const punctuation = ["-", ",", "."];
const groups = {
  experimentalKeys: [..."`=[]\\;'/"],
  shiftKeys: [...'!@#$%^&*()_+{}|:"?<>~'],
  pqKeys: [
    "backspace",
    "delete",
    "shift",
    "caps lock",
    "scroll lock",
    "control",
    "escape",
    "insert",
    "home",
    "end",
    "page up",
    "page down",
  ],
};

async function userscript({ addon: { settings, tab }, msg }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  tab.wrap(kit.FieldDropdown.prototype, "getOptions", function (next, ...given) {
    const options = next(...given);
    const type = this.getSourceBlock()?.type ?? "";
    if (this.name !== "KEY_OPTION" || !blocks.includes(type)) return options;
    // Shift keys go to the hat alone: with that setting on, sensing_keyoptions still gets none of
    // them.
    const chosen = Object.entries(groups).filter(([id]) => settings.get(id) && (id !== "shiftKeys" || type === HAT));
    const added = [punctuation, ...chosen.map(([, keys]) => keys)].flat();
    const enter: MenuOption = [msg("enter-key"), "enter"];
    // toSpliced makes a new array, so the list that came from next stays unchanged. Enter lands at
    // index 5, the other keys at the end.
    return [...options.toSpliced(5, 0, enter), ...added.map((key): MenuOption => [key, key])];
  });

  /** Only the menu knows the Enter key's name in the user's language. */
  const nameAgain = () => {
    const workspace = tab.traps.getWorkspace();
    // Blocks that nobody has looked at yet are not among them.
    for (const shown of [workspace, workspace?.getFlyout().getWorkspace() as CodeWorkspace | undefined]) {
      for (const block of Object.values(shown?.blockDB_ ?? {})) {
        if (blocks.includes(block.type)) block.getField("KEY_OPTION")?.forceRerender();
      }
    }
  };
  tab.whileEnabled(() => {
    // Runs once at the start, and is handed back to run again at the end.
    nameAgain();
    return nameAgain;
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
