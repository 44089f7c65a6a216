import closedLock from "lucide-static/icons/lock.svg?raw";
import openLock from "lucide-static/icons/lock-open.svg?raw";
import { element } from "#runtime/util/element.ts";
import { greyIcon, whiteIcon } from "#widgets/icons/index.ts";
import type { Translate } from "../../api.ts";

const SVG = "http://www.w3.org/2000/svg";

/** Stands in the upper corner of the palette and keeps it open. */
export class LockButton {
  /** Goes into the drawing of the palette. */
  readonly place = document.createElementNS(SVG, "foreignObject");
  readonly #image = element("img", "za-lock-image");
  readonly #button = element("button", "za-lock-button", this.#image);

  constructor(
    private readonly msg: Translate,
    onClick: () => void,
  ) {
    this.place.classList.add("za-lock-object");
    this.place.append(this.#button);
    this.#button.type = "button";
    this.#image.alt = "";
    this.#image.draggable = false;
    // The palette would take the press for one on its background.
    this.place.addEventListener("pointerdown", (event) => event.stopPropagation());
    this.#button.addEventListener("click", onClick);
  }

  show(isLocked: boolean): void {
    this.place.classList.toggle("locked", isLocked);
    this.#button.title = this.msg(isLocked ? "unlock" : "lock");
    this.#button.setAttribute("aria-pressed", String(isLocked));
    this.#image.src = isLocked ? whiteIcon(closedLock) : greyIcon(openLock);
  }
}
