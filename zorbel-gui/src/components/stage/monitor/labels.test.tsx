// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it } from "vitest";
import { MonitorRecord } from "#runtime/engine/monitors.ts";
import { render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { useMonitorLabel } from "./labels.ts";

const monitor = MonitorRecord({ id: "tempo", opcode: "music_getTempo" });
const Label = () => useMonitorLabel(monitor).label;

it("follows an extension that tells its texts in another language", () => {
  let label = "Music: tempo";
  const vm = Object.assign(createFakeVm(), { getLabelForOpcode: () => ({ label }) });
  const page = render(<Label />, createTestStore({ vm }));
  expect(document.body.textContent).toBe("Music: tempo");
  label = "Musik: Tempo";
  act(() => void vm.runtime.emit("TOOLBOX_EXTENSIONS_NEED_UPDATE"));
  expect(document.body.textContent).toBe("Musik: Tempo");
  page.unmount();
});
