// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it } from "vitest";
import { showExtensionAlert, showStandardAlert } from "../../../reducers/alerts.ts";
import { click, render } from "../../../testing/render.tsx";
import { createTestStore } from "../../../testing/store.ts";
import { AlertsArea } from "./alerts-area.tsx";

// Three alerts are stored but only two banners appear, as "saving" gets none here. A position
// among the banners is therefore not one in the list, and closing by the wrong one would remove
// "cloudInfo".
it("closes the alert that was clicked, whatever the menu bar shows besides", () => {
  const store = createTestStore();
  const page = render(<AlertsArea />, store);
  act(() => {
    store.dispatch(showStandardAlert("saving"));
    store.dispatch(showStandardAlert("cloudInfo"));
    store.dispatch(showExtensionAlert({ extensionId: "microbit" }));
  });
  const banners = document.querySelectorAll("[role=alert]");
  expect(banners).toHaveLength(2);
  expect(banners[1].textContent).toContain("Lost connection to");

  click([...banners[1].querySelectorAll("button")].find((button) => button.textContent === "Reconnect")!);
  const { alerts, connectionModal, modals } = store.getState().zorbelGui;
  // Reconnecting removes just the clicked alert, and also opens the connection dialog for the
  // extension that the alert named.
  expect(alerts.alertsList.map(({ alertId }) => alertId)).toEqual(["saving", "cloudInfo"]);
  expect([connectionModal.extensionId, modals.connectionModal]).toEqual(["microbit", true]);
  page.unmount();
});
