/*
 * Wraps the two ways in which the VM gets a new sprite: added ones are rewritten by `placed`, and
 * copies get a place as an extra argument. Settings are read at each call, so a change counts from
 * the next sprite on.
 */
import type { Point } from "#widgets/geometry.ts";
import { randomizeSpritePosition } from "../../../lib/libraries/random-position.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { placed } from "./placement.ts";

function userscript({ addon: { settings, tab } }: AddonPublicAPI) {
  const { vm } = tab.traps;
  const chosen = (): Point => ({ x: settings.get("x"), y: settings.get("y") });

  // Gives undefined in "keep" mode if no target has this id.
  const placeOfCopy = (id: string): Point | undefined => {
    const original = vm.runtime.getTargetById(id);
    switch (settings.get("duplicate")) {
      case "custom":
        return chosen();
      case "keep":
        return original && { x: original.x, y: original.y };
    }
    // Reached by "randomize", or by whatever is neither of the cases above; the helper writes into
    // the object it is given.
    const place = { x: 0, y: 0 };
    randomizeSpritePosition(place);
    return place;
  };

  tab.wrap(vm, "addSprite", (next, sprite, rename) => next(placed(sprite, chosen(), settings.get("library")), rename));
  tab.wrap(vm, "duplicateSprite", (next, id) => next(id, placeOfCopy(id)));
}

export const resources: AddonResources = { "userscript.js": userscript };
