import { openEditor } from "./editor.tsx";
import { probes, told } from "./probes.ts";

async function start(): Promise<void> {
  await openEditor(probes);
  const { startAddons } = await import("../bridge.ts");
  await startAddons({ reload: () => told.push("reload") });
}

Object.assign(globalThis, { told, started: start() });
