import type { Costume } from "#runtime/model/records.ts";

/** Edits of the paint editor that are on their way into a costume, whoever has opened it. */
const underWay = new Map<Costume, Promise<void>>();

/** Settles when the costume has the edit that is on its way; nothing when there is none. */
export const whenStored = (costume: Costume): Promise<void> | undefined => underWay.get(costume);

export function noteUnderWay(costume: Costume, edit: Promise<void>): void {
  underWay.set(costume, edit);
}

export function noteStored(costume: Costume, edit: Promise<void>): void {
  if (underWay.get(costume) === edit) underWay.delete(costume);
}
