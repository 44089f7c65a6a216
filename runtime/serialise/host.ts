import type { MonitorFields, MonitorUpdate } from "../engine/monitors.ts";
import type { ExtensionManager } from "../extensions/manager.ts";
import type { FontManager } from "../fonts/font-manager.ts";
import type { BitmapAdapterLike, RuntimeHost } from "../model/host.ts";
import type { ProjectOptions } from "../options.ts";

/** What reading and writing of projects asks of the runtime, beyond what targets ask of it. */
export interface ProjectRuntime extends RuntimeHost {
  v2BitmapAdapter: BitmapAdapterLike | null;
  extensionManager: ExtensionManager;
  fontManager: FontManager;
  /** Free for extensions; saved with the project. */
  extensionStorage: Record<string, unknown>;
  finishedAssetRequests: number;
  totalAssetRequests: number;
  requestAddMonitor(monitor: MonitorUpdate): void;
  getMonitorState(): { values(): Iterable<Readonly<MonitorFields>> };
  _generateAllProjectOptions(): ProjectOptions;
}
