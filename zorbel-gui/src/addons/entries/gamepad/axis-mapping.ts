/*
 * Builds the controls for one stick, which is a pair of neighbouring entries in a list of
 * mappings. Choosing from the list writes a preset into both entries and rebuilds the key fields;
 * editing a field works back from the keys to the choice. The mappings are the one state, and the
 * choice is worked out from them, not stored. Both ways end in onChange.
 */
import {
  type AxisPair,
  arrowsAxisPreset,
  cursorAxisPreset,
  emptyMapping,
  type Mapping,
  prepareMapping,
  wasdAxisPreset,
} from "#runtime/stage/gamepad/mappings.ts";
import { element } from "#runtime/util/element.ts";
import type { Translate } from "../../api.ts";
import { createButtonMapping } from "./key-input.ts";

type Choice = "none" | "cursor" | "wasd" | "arrows" | "custom";

/**
 * "custom" has no preset because it stands for whatever keys match none of these.
 */
const presets: { readonly [Name in Exclude<Choice, "custom">]: AxisPair } = {
  none: [emptyMapping(), emptyMapping()],
  cursor: cursorAxisPreset,
  wasd: wasdAxisPreset,
  arrows: arrowsAxisPreset,
};

/** The keys of both axes; it makes no difference how strongly a stick must be pushed. */
const keysOf = (pair: readonly Mapping[]): string =>
  JSON.stringify(
    pair.map((mapping) => (mapping.type === "mousedown" ? [] : [mapping.high || null, mapping.low || null])),
  );

function findChoice(pair: readonly [Mapping, Mapping]): Choice {
  // The cursor is told by its type, before any keys are compared.
  if (pair[0].type === "virtual_cursor") return "cursor";
  const keys = keysOf(pair);
  // Both axes must match: W and S with the left and right arrows give "custom".
  return (["none", "wasd", "arrows"] as const).find((name) => keysOf(presets[name]) === keys) ?? "custom";
}

interface AxisMappingOptions {
  /**
   * Entries at index and index + 1 are replaced in this very array, so its owner sees the change.
   */
  mappings: Mapping[];
  /** Of the horizontal axis. The vertical one comes after it. */
  index: number;
  msg: Translate;
  onChange(): void;
}

/** What a stick does: a list to choose from, and fields for the keys of its four directions that lie over its picture. */
export function createAxisMapping({ mappings, index, msg, onChange }: AxisMappingOptions) {
  const selector = element("select", "gamepadlib-axis-mapping");
  selector.id = `gamepadlib-axis-${index}`;
  const choices: Record<Choice, string> = {
    none: msg("axis-none"),
    cursor: msg("axis-cursor"),
    wasd: "WASD",
    arrows: msg("axis-arrows"),
    custom: msg("axis-custom"),
  };
  selector.append(...Object.entries(choices).map(([value, text]) => new Option(text, value)));
  const overlay = element("div", "gamepadlib-axis-circle-overlay");
  overlay.tabIndex = -1;

  const showChoice = () => {
    selector.value = findChoice([mappings[index]!, mappings[index + 1]!]);
  };
  const mapper = (axis: number, field: "high" | "low", direction: string) => {
    const handleChange = () => {
      // One edited key can turn "wasd" into "custom", and setting it back restores "wasd".
      showChoice();
      onChange();
    };
    const input = createButtonMapping({
      mappings,
      index: axis,
      field,
      takesClicks: false,
      msg,
      onChange: handleChange,
    });
    input.classList.add("gamepadlib-axis-mapper");
    input.ariaLabel = msg(`key-${direction}`);
    return input;
  };
  const showMappers = () => {
    // The horizontal axis speaks for both, since presets are written to the two together.
    const hasKeys = mappings[index]!.type === "key";
    overlay.replaceChildren(
      ...(hasKeys
        ? [
            mapper(index + 1, "low", "up"),
            mapper(index, "low", "left"),
            mapper(index, "high", "right"),
            mapper(index + 1, "high", "down"),
          ]
        : []),
    );
  };

  selector.addEventListener("change", () => {
    const choice = selector.value as Choice;
    // "custom" keeps keys that are there already. Coming from the cursor there are none, so the
    // arrows serve as a start. The list is not worked out again here, as it would jump from
    // "custom" to "arrows".
    if (choice !== "custom" || mappings[index]!.type !== "key") {
      const [horizontal, vertical] = presets[choice === "custom" ? "arrows" : choice];
      mappings[index] = prepareMapping(horizontal);
      mappings[index + 1] = prepareMapping(vertical);
    }
    showMappers();
    onChange();
  });
  showChoice();
  showMappers();
  return { selector, overlay };
}
