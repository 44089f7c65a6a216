import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { shortenTitle } from "../../lib/project/project-filename.ts";
import type { Collaboration } from "../room/room.ts";

export const readTitle = (title = ""): string | null => shortenTitle(title) || null;

export const titleOf = ({ runtime }: VirtualMachine): string | undefined =>
  AddonHooks.appStateStore?.getState().zorbelGui.projectTitle || runtime.metadata.name;

/** Lets the guests follow when the host gives the project another title. What they call their own copies is theirs. */
export function shareTitle({ edits, room, vm }: Collaboration): void {
  const store = AddonHooks.appStateStore;
  if (!store) return;
  let told = titleOf(vm);
  store.subscribe(() => {
    const title = titleOf(vm);
    if (title === told) return;
    told = title;
    if (room.isHost && title) for (const member of room.withProject) room.send("project-title", { title }, member);
  });
  room.handle("project-title", (payload) => {
    const title = readTitle(payload.title);
    // It may be that of a project which is still on its way.
    return edits.inOrder(async () => {
      const { setProjectTitle } = await import("../../reducers/project-title.ts");
      if (title !== null) store.dispatch(setProjectTitle(title));
    });
  });
}
