import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { activateTab, BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { stateBridge } from "../tab/state-bridge.ts";

/** Shows the code area, with the blocks of another sprite if one is given. */
export async function showCode(targetId?: string): Promise<void> {
  const areBlocksThere = targetId !== undefined && codeHooks.showTarget(targetId);
  // The window of that sprite may have its costumes or sounds open.
  const isHidden = stateBridge.state.zorbelGui.editorTab.activeTabIndex !== BLOCKS_TAB_INDEX;
  if (isHidden) stateBridge.dispatch(activateTab(BLOCKS_TAB_INDEX));
  await areBlocksThere;
  if (isHidden) await new Promise(requestAnimationFrame);
}
