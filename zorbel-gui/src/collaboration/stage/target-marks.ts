import { AddonHooks } from "../../lib/addon-hooks.ts";
import { removeSpriteEditor, setSpriteEditor } from "../../reducers/collaboration.ts";
import type { Collaboration } from "../room/room.ts";

/** Notes in the store on which sprite each of the others is working. */
export function installTargetMarks({ events, room, vm }: Collaboration) {
  const marked = new Map<string, string>();
  let told: string | null = null;

  const mark = (userId: string, targetId: string | null, name = "") => {
    const store = AddonHooks.appStateStore;
    const former = marked.get(userId);
    if (former === (targetId ?? undefined)) return;
    if (former) store?.dispatch(removeSpriteEditor(former, userId));
    marked.delete(userId);
    if (targetId === null) return;
    marked.set(userId, targetId);
    // It may come before the list of members.
    const username = room.members.get(userId)?.username ?? name.slice(0, 100);
    store?.dispatch(setSpriteEditor(targetId, { userId, username, timestamp: Date.now() }));
  };
  const tell = (isNews = false) => {
    const targetId = vm.editingTarget?.id ?? null;
    if (!room.isMember || !room.id || (targetId === told && !isNews)) return;
    told = targetId;
    const username = room.username ?? "";
    room.send("target-switch", { targetId, userId: room.id, username, timestamp: Date.now() });
  };

  const forgetThoseGone = () => {
    for (const id of [...marked.keys()]) if (!room.members.has(id)) mark(id, null);
  };

  vm.on("targetsUpdate", () => tell());
  // Newcomers want to know as well.
  events.on("user-joined", () => tell(true));
  events.listen({
    "user-left": forgetThoseGone,
    // Clients hear of a departure by the new list.
    "users-updated": forgetThoseGone,
    disconnected: forgetThoseGone,
  });
  room.handle("target-switch", ({ targetId, sender, username }) => {
    mark(sender, targetId ?? null, username ?? "");
  });
  return { onEditingTargetChange: (): void => tell(true) };
}
