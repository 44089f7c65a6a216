import type { WorkspaceSvg } from "blockly/core";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { findTarget } from "../assets/items.ts";
import type { Payloads } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { CursorLayer, LONGEST_CHAT } from "./cursor-layer.ts";

/** Between two messages about where pointers are, in milliseconds: about 30 times a second. */
const PAUSE = 33;
/** To find a code area. */
const MOST_TRIES = 10;

type Place = Payloads["cursor-move"];

/** The pointers of all members over the code area, each in that of the sprite on which its owner works. */
export function installCursors({ events, room, vm }: Collaboration) {
  let layer: CursorLayer | null = null;
  /** Where the others' pointers are, and what they say. */
  const places = new Map<string, Place>();
  const chats = new Map<string, string>();

  const show = (id: string) => {
    const place = places.get(id);
    const target = vm.editingTarget;
    const isHere = place && (!target || !place.targetName || findTarget(vm, { targetId: null, ...place }) === target);
    const name = room.members.get(id)?.username ?? "";
    layer?.show(id, isHere ? { place, name, chat: chats.get(id) ?? "" } : null);
  };
  const showAll = () => {
    for (const id of places.keys()) show(id);
  };
  const forgetThoseGone = () => {
    for (const id of new Set([...places.keys(), ...chats.keys()])) {
      if (room.members.has(id)) continue;
      places.delete(id);
      chats.delete(id);
      // Told after the departure, it would stand on the others' screens for good.
      moved.delete(id);
      layer?.forget(id);
    }
    showAll();
  };
  const take = (id: string, { isStage, targetName, x, y }: Place) => {
    if (id === room.id) return;
    places.set(id, { x, y, targetName, isStage });
    show(id);
  };

  /** What has moved since it was last told: a guest's own pointer, or on the host those of all. */
  const moved = new Map<string, Place>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastTime = 0;
  const tellSoon = (id: string | null, place: Place) => {
    if (id !== null) moved.set(id, place);
    timer ??= setTimeout(tell, Math.max(0, lastTime + PAUSE - performance.now()));
  };
  const tell = () => {
    timer = undefined;
    lastTime = performance.now();
    if (moved.size === 0) return;
    if (room.isHost) room.send("cursor-moves", { moves: Array.from(moved, ([id, place]) => ({ ...place, id })) });
    else for (const place of moved.values()) room.send("cursor-move", place);
    moved.clear();
  };

  /** The code area is made anew for another language. */
  const attachTo = (workspace: WorkspaceSvg | null) => {
    if (layer?.workspace === workspace) return;
    layer?.remove();
    layer = workspace && new CursorLayer(workspace, tellers);
    showAll();
  };
  const attach = () => attachTo(room.isMember ? AddonHooks.blocklyWorkspace : null);
  const tellers: ConstructorParameters<typeof CursorLayer>[1] = {
    onMove({ x, y }) {
      const target = vm.editingTarget;
      tellSoon(room.id, { x, y, targetName: target?.getName() ?? null, isStage: target?.isStage ?? false });
    },
    onLeave() {
      if (room.id !== null) moved.delete(room.id);
      room.send("cursor-leave", {});
    },
    onChat: (text) => room.send("cursor-chat", { text }),
  };

  vm.on("ZORBEL_BLOCKS_READY", attach);
  vm.on("WORKSPACE_SHOWN", () => {
    showAll();
    layer?.tellSoon();
  });
  events.listen({
    "room-created": () => attemptWorkspaceAttachment("Host setup"),
    "connected-to-host": () => attemptWorkspaceAttachment("Client connected"),
    "request-workspace-reattach": attach,
    "users-updated": forgetThoseGone,
    "user-left": forgetThoseGone,
    "username-changed": showAll,
    disconnected() {
      clearTimeout(timer);
      timer = undefined;
      places.clear();
      chats.clear();
      moved.clear();
      attachTo(null);
    },
  });

  room.handle("cursor-move", ({ sender, ...place }) => {
    take(sender, place);
    // Guests get it only from scripts of the host's page.
    if (room.isHost) tellSoon(sender, places.get(sender)!);
  });
  room.handle("cursor-moves", ({ moves }) => {
    for (const { id, ...place } of moves) take(id, place);
  });
  room.handle("cursor-leave", ({ sender }) => {
    moved.delete(sender);
    places.delete(sender);
    show(sender);
  });
  room.handle("cursor-chat", ({ text, sender }) => {
    // It stays while the pointer is away.
    chats.set(sender, text?.slice(0, LONGEST_CHAT) ?? "");
    show(sender);
  });

  /** Asks once a second for a code area that may not be there yet. `context` tells in the end how often. */
  const attemptWorkspaceAttachment = (context: string, triesLeft = MOST_TRIES): void => {
    attach();
    if (layer || !room.isMember) return;
    if (triesLeft <= 0) {
      events.emit("workspace-attachment-failed", { context });
      return;
    }
    const next = `${context} (retry ${MOST_TRIES + 1 - triesLeft})`;
    setTimeout(() => attemptWorkspaceAttachment(next, triesLeft - 1), 1000);
  };
  return {
    attachToWorkspace: (workspace: WorkspaceSvg | null | undefined): void => {
      if (workspace) attachTo(workspace);
    },
    detachFromWorkspace: (): void => attachTo(null),
    attemptWorkspaceAttachment,
  };
}
