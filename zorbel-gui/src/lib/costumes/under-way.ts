import type { Costume } from "#runtime/model/records.ts";

/** Edits of the paint editor that are on their way into a costume, whoever has opened it. */
const underWay = new Map<Costume, Promise<void>>();

/** Settles when the costume has the edit that is on its way; nothing when there is none. */
export const whenStored = (costume: Costume): Promise<void> | undefined => underWay.get(costume);

/** Settles when nothing is on its way. What others have drawn is put in place only then: an edit would wipe it out. */
export async function allStored(costume: Costume): Promise<void> {
  while (underWay.has(costume)) await underWay.get(costume)!.catch(() => {});
}

export function noteUnderWay(costume: Costume, edit: Promise<void>): void {
  underWay.set(costume, edit);
}

export function noteStored(costume: Costume, edit: Promise<void>): void {
  if (underWay.get(costume) === edit) underWay.delete(costume);
}
