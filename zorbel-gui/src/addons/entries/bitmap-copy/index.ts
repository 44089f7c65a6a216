/*
 * Passes a bitmap that is copied in the paint editor on to the system's clipboard. It waits for
 * the action that sets the paint editor's own clipboard and takes the item from the state after
 * it.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

function userscript({ addon: { tab }, console }: AddonPublicAPI): void {
  const copy = async (item: readonly unknown[]): Promise<void> => {
    // An item is a pair of its kind and its record; for a Raster the record's source holds the
    // image.
    const [kind, record] = item as [kind: string, record: { source: string }];
    if (kind !== "Raster") {
      console.log("copied element is vector");
      return;
    }
    // Nobody awaits this promise, so a refused copy has to be caught here or it would end as an
    // unhandled rejection.
    try {
      await tab.copyImage(record.source);
      console.log("Image successfully copied");
    } catch (error) {
      console.error(`Image could not be copied: ${error}`);
    }
  };
  tab.whileEnabled(() =>
    tab.redux.on(["zorbel-paint/clipboard/SET"], ({ next }) => {
      const { items } = next.zorbelPaint.clipboard;
      // With several items, or none, the system's clipboard stays as it is.
      if (items.length === 1) void copy(items[0]!);
    }),
  );
}

export const resources: AddonResources = { "userscript.js": userscript };
