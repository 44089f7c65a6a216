import { expect, test } from "vitest";
import { openEditor } from "../../../testing/open-editor.ts";

test("the button stays beside the tabs when another language makes these anew", async () => {
  const { dispatch, page } = await openEditor({ kelvraagent: {} }, { windows: false });
  const place = () => page.getByRole("button", { name: "KelvraAgent" }).boundingBox();
  const before = await place();
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByText("Skripte").waitFor();
  await page.setViewportSize({ width: 1380, height: 800 });
  await expect.poll(place).toEqual({ ...before, x: before!.x + 100 });
});
