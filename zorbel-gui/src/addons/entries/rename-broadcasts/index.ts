/*
 * Adds an entry for renaming to the dropdown of message fields and handles its choice. Both wraps
 * sit on the prototype that the fields of all variable types share, so the list is extended for
 * the message type alone. A choice goes from onItemSelected through the prompt to rename, which
 * works on the code area's variables.
 */
import type { Variable, VariableMap } from "#block-kit/variables.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

/**
 * Stands where other options have a variable's id, and is how onItemSelected knows the added one.
 */
const RENAME = "RENAME_BROADCAST_MESSAGE_ID";

async function userscript({ addon: { tab }, msg }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  const type = kit.BROADCAST_MESSAGE_VARIABLE_TYPE;
  const { prototype } = kit.FieldVariable;
  /** The palette's blocks show those of the code area too. */
  const mapOf = () => kit.getCodeWorkspace()!.getVariableMap() as VariableMap;

  /** A message that has the name already takes its place in all sprites. */
  const rename = (message: Variable, text: string) => {
    const name = kit.Variables.trimName_(text);
    if (!name || name === message.name) return;
    const map = mapOf();
    // Scripts tell messages apart without regard to case.
    const isSame = (other: Variable) => other !== message && other.name.toLowerCase() === name.toLowerCase();
    // With "start" and "stop", renaming "start" to "Stop" finds "stop" and merges into it, and the
    // spelling "stop" stays. The message itself is no match, so "start" can still become "Start".
    const other = map.getVariablesOfType(type).find(isSame);
    if (other) map.replaceVariable(message, other);
    else map.renameVariable(message, name);
  };

  tab.wrap(prototype, "dropdownCreate", function (next) {
    const options = next();
    if (this.defaultType_ === type && mapOf().getVariablesOfType(type).length > 0) {
      options.push([msg("RENAME_BROADCAST"), RENAME]);
    }
    return options;
  });
  tab.wrap(prototype, "onItemSelected", function (next, menu, item) {
    // The original must not get the added entry, whose value is no variable's id.
    if (item.getValue() !== RENAME) return next(menu, item);
    const message = mapOf().getVariableById(String(this.getValue()));
    if (!message) return;
    const title = msg("RENAME_BROADCAST_TITLE", { name: message.name });
    const answer = (text: string) => rename(message, text);
    kit.prompt?.(title, message.name, answer, msg("RENAME_BROADCAST_MODAL_TITLE"), type);
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
