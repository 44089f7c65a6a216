// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, test } from "vitest";
import { setPictureFonts } from "../../lib/costume-url.ts";
import { render } from "../../testing/render.tsx";
import { ConnectedSpriteSelectorItem } from "./sprite-selector-item.tsx";

test("a tile shows its costume with the fonts that the project has now", () => {
  const text = '<svg xmlns="http://www.w3.org/2000/svg"><text font-family="Mine">a</text></svg>';
  const asset = { assetId: "a", dataFormat: "svg", decodeText: () => text, encodeDataURI: () => "" };
  const page = render(
    <ConnectedSpriteSelectorItem asset={asset} dragType="COSTUME" id={0} index={0} name="a" onClick={() => {}} />,
  );
  const address = () => decodeURIComponent(document.querySelector("img")!.src);
  expect(address()).not.toContain("@font-face");
  const font = { system: false, name: "Mine", family: "Mine", data: Uint8Array.of(1), format: "ttf" };
  act(() => setPictureFonts([font]));
  expect(address()).toContain('@font-face{font-family:"Mine"');
  act(() => setPictureFonts([]));
  expect(address()).not.toContain("@font-face");
  page.unmount();
});
