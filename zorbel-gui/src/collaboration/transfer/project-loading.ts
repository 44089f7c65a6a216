import { newId } from "#runtime/util/ids.ts";
import type { Collaboration } from "../room/room.ts";
import type { ProjectReceiver } from "./receiver.ts";
import type { ProjectSender } from "./sender.ts";

/** The editor sets up a project that has just been loaded. */
const PAUSE_AFTER_LOAD = 500;

/** Watches for projects that are opened in this window while it is in a room. */
export function watchProjectLoading(
  { vm: { runtime }, room, events }: Collaboration,
  sender: ProjectSender,
  receiver: ProjectReceiver,
): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  events.on("disconnected", () => clearTimeout(timer));
  /** Ends the wait of the guests for the project that the host is loading. */
  let endLoad: (() => void) | null = null;

  const tellStart = (member?: string) => room.send("host-loading-start", { timestamp: Date.now() }, member);
  events.on("user-joined", ({ id, isHost }) => {
    if (endLoad && !isHost) tellStart(id);
  });

  runtime.on("PROJECT_LOADING", (data) => {
    receiver.isTaking = data === receiver.taken;
    if (!room.isHost || !room.isMember) return;
    sender.hostLoad = new Promise((resolve) => {
      endLoad = () => resolve(null);
    });
    tellStart();
  });

  runtime.on("ASSET_PROGRESS", (finished, total) => {
    if (!endLoad || total <= 0) return;
    const progress = Math.round((finished / total) * 100);
    room.send("host-loading-progress", { progress, finished, total });
  });

  runtime.on("PROJECT_LOADED", () => {
    if (receiver.isTaking || !room.isMember) return;
    // Edits of the former project end here.
    room.withProject.clear();
    if (room.isHost) {
      room.project = newId();
      clearTimeout(timer);
      timer = setTimeout(() => sender.serveAll(), PAUSE_AFTER_LOAD);
    } else if (room.project !== "") {
      // The room works on the host's project, so this one gives way again.
      room.project = "";
      receiver.requestSoon("own project");
    }
  });

  runtime.on("PROJECT_LOAD_ENDED", () => {
    receiver.isTaking = false;
    // Also when it failed: the others wait for it.
    if (endLoad) room.send("host-loading-complete", { timestamp: Date.now() });
    endLoad?.();
    endLoad = null;
  });
}
