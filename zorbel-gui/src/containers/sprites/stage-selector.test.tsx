// @vitest-environment fresh-jsdom
import { expect, test, vi } from "vitest";
import type { AssetLike } from "#runtime/model/records.ts";
import { render } from "../../testing/render.tsx";
import type { SpriteActions } from "./sprite-actions.ts";
import { ConnectedStageSelector } from "./stage-selector.tsx";

// jsdom has no CSS.escape. The stub gives a text back unchanged, which is enough for an id as
// plain as "stage".
vi.stubGlobal("CSS", { escape: String });

test("backdrops that change many times a second are counted at once, and not encoded before they show", () => {
  // One object for all draws: the handlers are memoized on it, and new handlers would count as a
  // change that draws the tile at once.
  const actions = {} as SpriteActions;
  const encoded: string[] = [];
  const tile = (assetId: string, backdropCount: number) => {
    const encodeDataURI = () => {
      encoded.push(assetId);
      return `data:,${assetId}`;
    };
    const asset = { assetId, dataFormat: "png", encodeDataURI } as unknown as AssetLike;
    return (
      <ConnectedStageSelector
        actions={actions}
        asset={asset}
        backdropCount={backdropCount}
        id="stage"
        selected={false}
      />
    );
  };
  const page = render(tile("a", 2));
  // Only the asset differs here, so b, c and d are held back as long as they come within 500 ms of
  // the first draw.
  for (const assetId of ["b", "c", "d"]) page.draw(tile(assetId, 2));
  expect(encoded).toEqual(["a"]);
  // The count goes from 2 to 3, which draws at once and takes the newest asset along; b, c and d
  // are never encoded.
  page.draw(tile("e", 3));
  expect(encoded).toEqual(["a", "e"]);
  expect(document.body.textContent).toContain("3");
  page.unmount();
});
