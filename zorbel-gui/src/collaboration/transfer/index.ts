/*
 * Connects one sender and one receiver of projects to the messages and events of a room. A
 * member's sync-request goes to the sender, which is told of the outcome by client-sync-complete;
 * the start, data and end of an arriving project go to the receiver. Both are made in each window,
 * host or not.
 */
import type { Collaboration } from "../room/room.ts";
import { watchProjectLoading } from "./project-loading.ts";
import { ProjectReceiver } from "./receiver.ts";
import { ProjectSender } from "./sender.ts";
import { shareTitle } from "./title.ts";

/** Brings the host's project to all members. */
export function installTransfer(collaboration: Collaboration) {
  const { room, edits, events } = collaboration;
  const sender = new ProjectSender(collaboration);
  const receiver = new ProjectReceiver(collaboration);
  watchProjectLoading(collaboration, sender, receiver);
  shareTitle(collaboration);

  events.on("join-approved", () => receiver.handleApproval());
  events.on("user-left", ({ id }) => {
    sender.handleDeparture(id);
    void edits.inOrder(() => edits.forget(id));
  });
  // Both transfers are stopped before the edits are reset.
  events.on("disconnected", () => {
    sender.stop();
    receiver.stop();
    edits.reset();
  });

  room.handle("sync-request", ({ project, unconfirmed }, from) => {
    sender.handleWish(from, unconfirmed ?? [], project);
  });
  // Only a plain true counts as failed; a message without the field settles as a success.
  room.handle("client-sync-complete", ({ failed }, from) => sender.settle(from, failed === true));
  room.handle("project-kept", (payload) => receiver.handleKept(payload));
  room.handle("project-copied", () => receiver.handleCopied());
  // Stream and sync messages share their handlers, though only the stream has an end message here.
  room.handle("project-stream-start", (payload) => receiver.handleStart(payload));
  room.handle("project-sync-start", (payload) => receiver.handleStart(payload));
  room.handle("project-stream-data", (payload) => receiver.handleData(payload));
  room.handle("project-sync-chunk", (payload) => receiver.handleData(payload));
  room.handle("project-stream-end", (payload) => receiver.handleEnd(payload));
  room.handle("session-ready", () => receiver.handleReady());
  room.handle("host-loading-start", () => receiver.handleHostLoading(true));
  room.handle("host-loading-progress", ({ progress }) => void events.emit("host-loading-progress", { progress }));
  room.handle("host-loading-complete", () => receiver.handleHostLoading(false));

  // For sendProjectSync, null has the type "object" too, and so reaches serveNow as undefined,
  // just like no target.
  return {
    /** On the host. A member may be named by its id or by its connection. */
    sendProjectSync: (target?: string | { peer: string } | null): Promise<boolean> =>
      sender.serveNow(typeof target === "object" ? target?.peer : target),
    /** On a client: asks for a fresh copy. */
    requestProjectSync(reason = "unspecified"): void {
      // Does nothing outside a room or on the host, whose project is the one that is handed out.
      if (room.isMember && !room.isHost) receiver.requestSoon(reason, true);
    },
  };
}
