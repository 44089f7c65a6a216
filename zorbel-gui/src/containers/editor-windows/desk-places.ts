import type { Size } from "#widgets/geometry.ts";
import {
  type Arrangement,
  EDITOR,
  firstPlaces,
  fitStageWindow,
  nextPlace,
  type Place,
  type Places,
  refit,
  SPRITES,
  STAGE,
  withinReach,
} from "./places.ts";
import { readArrangement, saveArrangement } from "./stored-windows.ts";

/** What the places depend on. */
export interface Surroundings {
  desktop: Size;
  /** The window that the stage needs in the size that was chosen for it. */
  stage: Size;
  isRtl: boolean;
}

/** Where the windows of the editor stand. */
export class DeskPlaces {
  #surroundings: Surroundings;
  /** Null while everything stands where it was at first: the places then follow the desktop in every way. */
  #arrangement: Arrangement | null = null;
  /** The stage follows its window, and not the other way round. */
  isStageFitted = false;

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings;
    this.#arrangement = readArrangement(surroundings.desktop, this.#all());
  }

  get desktop(): Size {
    return this.#surroundings.desktop;
  }

  /** What the user has arranged, on the desktop as it was then. */
  get arrangement(): Arrangement | null {
    return this.#arrangement;
  }

  #stageOn(desktop: Size): Size {
    return fitStageWindow(desktop, this.#surroundings.stage);
  }

  #all(desktop = this.desktop): Places {
    const { stage, isRtl } = this.#surroundings;
    if (!this.#arrangement) return firstPlaces(desktop, stage, isRtl);
    return refit(this.#arrangement, desktop, this.isStageFitted ? undefined : this.#stageOn(desktop));
  }

  /** Where the window stands while it does not fill the desktop. */
  get(id: string): Place {
    const all = this.#all();
    return all[id] ?? all[EDITOR];
  }

  /** Where these windows are on screen. */
  shown(ids: readonly string[], filling: readonly string[]): Places {
    const { desktop } = this;
    const all = this.#all();
    const place = (id: string): Place => {
      if (!filling.includes(id)) return withinReach(all[id] ?? all[EDITOR], desktop);
      // The sprites leave a border in which what lies below can be reached.
      const border = id === SPRITES ? 50 : 0;
      return { x: border, y: border, width: desktop.width - 2 * border, height: desktop.height - 2 * border };
    };
    return Object.fromEntries([STAGE, SPRITES, ...ids].map((id) => [id, place(id)]));
  }

  /** From now on all windows keep their places. */
  set(changes: Places): void {
    const { desktop } = this;
    const before = this.#all();
    this.#arrangement = { desktop, stage: this.#stageOn(desktop), places: { ...before, ...changes } };
    saveArrangement(this.#arrangement, before);
  }

  /** Finds a place for another editor window. */
  open(id: string, others: readonly string[]): void {
    if (others.length === 0) return;
    const open = others.map((other) => this.get(other));
    this.set({ [id]: nextPlace(this.get(EDITOR), open, this.#surroundings.isRtl), [others[0]]: open[0] });
  }

  /** The window stands where the first one does. */
  forget(id: string): void {
    if (!this.#arrangement) return;
    const { [id]: _place, ...places } = this.#arrangement.places;
    this.#arrangement = { ...this.#arrangement, places };
  }

  /** Windows that are gone never come back under the same id. */
  keepOnly(open: readonly string[]): void {
    if (!this.#arrangement) return;
    const kept = Object.entries(this.#arrangement.places).filter(
      ([id]) => id === STAGE || id === SPRITES || id === EDITOR || open.includes(id),
    );
    this.#arrangement = { ...this.#arrangement, places: Object.fromEntries(kept) };
  }

  setSurroundings(surroundings: Surroundings): void {
    this.#surroundings = surroundings;
  }

  /** Puts windows to where they stood on a desktop that may have had another size. */
  bringBack({ desktop, places }: Arrangement): void {
    this.#arrangement = { desktop, stage: this.#stageOn(desktop), places: { ...this.#all(desktop), ...places } };
  }

  reset(): void {
    this.#arrangement = null;
  }
}
