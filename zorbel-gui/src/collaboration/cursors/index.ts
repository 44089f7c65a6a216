import { AddonHooks } from "../../lib/addon-hooks.ts";
import type { Payloads } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { CursorLayer, LONGEST_CHAT, type RemoteCursor } from "./cursor-layer.ts";

/** What somebody's pointer was last seen at. */
type Seen = Omit<RemoteCursor, "name"> & Pick<Payloads["cursor-move"], "targetName" | "isStage">;

/** The pointers of all members over the code area, each in that of the sprite on which its owner works. */
export function installCursors({ events, room, vm }: Collaboration): void {
  let layer: CursorLayer | null = null;
  const seen = new Map<string, Seen>();

  const show = (id: string) => {
    const cursor = seen.get(id);
    const target = vm.editingTarget;
    const isHere = cursor && (!target || !cursor.targetName || isSameTarget(cursor));
    layer?.show(id, isHere ? { ...cursor, name: room.members.get(id)?.username ?? "" } : null);
  };
  const isSameTarget = ({ targetName, isStage }: Seen) =>
    isStage === vm.editingTarget!.isStage && (isStage || targetName === vm.editingTarget!.getName());
  const showAll = () => {
    for (const id of seen.keys()) show(id);
  };
  const forgetThoseGone = () => {
    for (const id of [...seen.keys()]) {
      if (room.members.has(id)) continue;
      seen.delete(id);
      layer?.forget(id);
    }
    showAll();
  };

  /** The code area is made anew for another language. */
  const attach = () => {
    const workspace = room.isMember ? AddonHooks.blocklyWorkspace : null;
    if (layer?.workspace === workspace) return;
    layer?.remove();
    layer = workspace && new CursorLayer(workspace, tellers);
    showAll();
  };
  const tellers: ConstructorParameters<typeof CursorLayer>[1] = {
    onMove({ x, y }) {
      const target = vm.editingTarget;
      room.send("cursor-move", { x, y, targetName: target?.getName() ?? null, isStage: target?.isStage ?? false });
    },
    onLeave: () => room.send("cursor-leave", {}),
    onChat: (text) => room.send("cursor-chat", { text }),
  };

  vm.on("ZORBEL_BLOCKS_READY", attach);
  vm.on("WORKSPACE_SHOWN", showAll);
  events.listen({
    "room-created": attach,
    "join-approved": attach,
    "connected-to-host": attach,
    "users-updated": forgetThoseGone,
    "user-left": forgetThoseGone,
    "username-changed": showAll,
    disconnected() {
      seen.clear();
      layer?.remove();
      layer = null;
    },
  });

  room.handle("cursor-move", ({ x, y, targetName, isStage, sender }) => {
    const { chat = "" } = seen.get(sender) ?? {};
    seen.set(sender, { place: { x, y }, chat, targetName, isStage: isStage === true });
    show(sender);
  });
  room.handle("cursor-leave", ({ sender }) => {
    seen.delete(sender);
    show(sender);
  });
  room.handle("cursor-chat", ({ text, sender }) => {
    const cursor = seen.get(sender);
    if (!cursor) return;
    cursor.chat = text?.slice(0, LONGEST_CHAT) ?? "";
    show(sender);
  });
}
