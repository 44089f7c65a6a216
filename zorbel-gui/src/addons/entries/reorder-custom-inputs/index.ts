import type { FieldTextInputRemovable } from "#block-kit/fields/field-text-input-removable.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./arrows.css?inline";

const ARROW = "blocklyTextShiftArrow";
/** Where an arrow stands from the middle of the text, in pixels, and its lines. */
const sides = {
  left: { offset: -20, name: "←", path: "M12.5 14.5l-6.5 8.5 6.5 8.5" },
  right: { offset: 20, name: "→", path: "M12.5 14.5l6.5 8.5-6.5 8.5" },
};

function drawShiftArrow(side: keyof typeof sides, shift: () => void): HTMLElement {
  const { offset, name, path } = sides[side];
  const arrow = document.createElement("button");
  arrow.className = `${ARROW} za-${side}`;
  arrow.ariaLabel = name;
  arrow.style.left = `calc(50% + ${offset}px)`;
  arrow.innerHTML = `<svg width="20" height="40" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"><path d="${path}"/></svg>`;
  // The text stays open until it is moved.
  arrow.addEventListener("pointerdown", (press) => {
    press.preventDefault();
    press.stopPropagation();
  });
  arrow.addEventListener("click", shift);
  return arrow;
}

/** Moves the label or argument to which a text belongs by one place, as far as there is one. */
function shiftInput(field: FieldTextInputRemovable, by: number): void {
  const { declaration_: declaration } = field;
  const from = declaration.indexOfPart_(field);
  const to = from + by;
  if (from >= 0 && to >= 0 && to < declaration.inputList.length) declaration.movePart_(from, to);
}

async function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const { FieldTextInputRemovable, Procedures, WidgetDiv } = await tab.traps.getBlockly();
  /** The text that was opened last. */
  let selected: FieldTextInputRemovable | null = null;

  tab.wrap(FieldTextInputRemovable.prototype, "showEditor_", function (next, event) {
    next(event);
    selected = this;
    // Blocks of languages that are read from the right begin there.
    const toLeft = this.declaration_.RTL ? 1 : -1;
    WidgetDiv.DIV!.querySelector(".blocklyTextRemove")!.before(
      drawShiftArrow("left", () => shiftInput(this, toLeft)),
      drawShiftArrow("right", () => shiftInput(this, -toLeft)),
    );
  });
  tab.wrap(Procedures, "placeOfNewPart_", (next, declaration) => {
    const place = selected && settings.get("InsertInputsAfter") ? declaration.indexOfPart_(selected) : -1;
    return place < 0 ? next(declaration) : place + 1;
  });
  tab.whileEnabled(() => () => {
    for (const arrow of document.querySelectorAll(`.${ARROW}`)) arrow.remove();
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "arrows.css": style };
