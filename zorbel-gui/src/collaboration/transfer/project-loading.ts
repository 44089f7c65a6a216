import { VirtualMachine } from "#runtime/vm.ts";
import type { Collaboration } from "../room/room.ts";
import type { ProjectReceiver } from "./receiver.ts";
import type { ProjectSender } from "./sender.ts";

/** The editor sets up a project that has just been loaded. */
const PAUSE_AFTER_LOAD = 500;

/** Watches for projects that are opened in this window while it is in a room. */
export function watchProjectLoading(
  { vm, room, events }: Collaboration,
  sender: ProjectSender,
  receiver: ProjectReceiver,
): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  events.on("disconnected", () => clearTimeout(timer));

  vm.runtime.on("PROJECT_LOADED", () => {
    if (receiver.isTaking || !room.isMember) return;
    // Edits of the former project end here.
    room.withProject.clear();
    if (room.isHost) room.project++;
    else if (room.project > 0) {
      // The room works on the host's project, so this one gives way again.
      room.project = 0;
      receiver.requestSoon("own project");
    }
  });

  const load = async (data: unknown): Promise<void> => {
    // Add-ons may have replaced the method of the class.
    receiver.isTaking = data === receiver.taken;
    const loading = VirtualMachine.prototype.loadProject.call(vm, data).finally(() => {
      receiver.isTaking = false;
    });
    if (!room.isHost || !room.isMember) return loading;
    sender.hostLoad = loading.catch(() => {});
    clearTimeout(timer);
    const handleProgress = (finished: number, total: number) => {
      if (total <= 0) return;
      const progress = Math.round((finished / total) * 100);
      room.send("host-loading-progress", { progress, finished, total });
    };
    room.send("host-loading-start", { timestamp: Date.now() });
    vm.on("ASSET_PROGRESS", handleProgress);
    try {
      await loading;
      timer = setTimeout(() => sender.serveAll(), PAUSE_AFTER_LOAD);
    } finally {
      vm.off("ASSET_PROGRESS", handleProgress);
      // Also when it failed: the others wait for it.
      room.send("host-loading-complete", { timestamp: Date.now() });
    }
  };
  vm.loadProject = load;
}
