/*
 * Reads a block into the labels and slots that a query is matched against, in the order in which
 * they are drawn. For each input come the fields in its row, then what stands in the input itself,
 * both through `readField`. The place kept with each slot lets a value be written back into the
 * XML later.
 */
import type { Block, Field, Input } from "blockly/core";
import type { FieldDropdown } from "#block-kit/fields/field-dropdown.ts";
import type { Kit } from "#block-kit/kit.ts";
import { type PictureWord, pictureWordOf } from "../../../shared/picture-words.ts";
import type { BlockPart, SlotPlace } from "./block-types.ts";

/** Entries of menus that do something instead of being chosen. */
const INVALID_VALUES = new Set([
  "DELETE_VARIABLE_ID",
  "RENAME_VARIABLE_ID",
  "NEW_BROADCAST_MESSAGE_ID",
  "RENAME_BROADCAST_MESSAGE_ID",
  "createGlobalVariable",
  "createLocalVariable",
  "createGlobalList",
  "createLocalList",
  "createBroadcast",
]);

/** What a block shows, in its order. `say` gives the words for pictures, `insideOf` what stands in a slot. */
export function readParts(
  kit: Kit,
  block: Block,
  say: (word: PictureWord) => string,
  insideOf = (input: Input): Block | null => input.connection?.targetBlock() ?? null,
): BlockPart[] {
  const readField = (field: Field, place: SlotPlace): BlockPart[] => {
    const value = String(field.getValue() ?? "");
    switch (kit.fieldKind(field)) {
      case "variable":
      case "dropdown": {
        const values = (field as FieldDropdown)
          .getOptions()
          .filter(([, stored]) => typeof stored === "string" && !INVALID_VALUES.has(stored))
          .map(([text, stored]) => ({ value: stored, string: String(text).replaceAll("\u00a0", " ") }));
        // Without any message, the palette shows the name of the first one to come.
        if (!values.length) values.push({ value, string: field.getText() });
        // The default is the first entry, not the one the palette shows. A menu that sits in an
        // input can be covered by a reporter; one that is a field of the block cannot.
        return [{ kind: "menu", place, values, defaultValue: values[0] ?? null, isRound: place.input !== undefined }];
      }
      case "number":
      case "angle":
      case "note":
        return [{ kind: "number", place, defaultValue: value }];
      case "text":
        return [{ kind: "text", place, defaultValue: value }];
      case "colour":
        return [{ kind: "colour", place, defaultValue: null, shown: value }];
      case "image": {
        // A picture without a word is left out, as there is nothing to type for it.
        const word = pictureWordOf(value);
        return word ? [say(word)] : [];
      }
      case "separator":
      case "matrix":
        return [];
      default: {
        // Labels of nothing but spaces are dropped.
        const text = field.getText();
        return text.trim() ? [text] : [];
      }
    }
  };
  const readInput = (input: Input): BlockPart[] => {
    const { connection, name, type } = input;
    // An input without a connection only carries fields, and those are read already.
    if (!connection) return [];
    const inside = insideOf(input);
    // An empty input is a mouth if it takes statements; otherwise it counts as boolean, since it
    // has no shadow to type into.
    if (!inside) {
      const kind = type === kit.INPUT_STATEMENT ? "stack" : "boolean";
      return [{ kind, place: { input: name }, defaultValue: null }];
    }
    // Whatever else an extension has put there stays as it is.
    const fields = [...inside.getFields()];
    // Only a block with exactly one field becomes a slot, and its place names both the input and
    // that field. With none or several, the input gives no part.
    return fields.length === 1 ? readField(fields[0]!, { input: name, field: fields[0]!.name }) : [];
  };
  // A block such as "say hi for 2 seconds" thus gives a label, a text slot, a label, a number slot
  // and a label.
  return block.inputList.flatMap((input) => [
    ...input.fieldRow.flatMap((field) => readField(field, { field: field.name })),
    ...readInput(input),
  ]);
}
