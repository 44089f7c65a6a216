/*
 * Renders the full GUI into a fresh element of the page and resolves once a project is showing and
 * the code area exists. The component asks for the default project after its first render, and the
 * waiting loop sees the outcome through the store and workspace that AddonHooks shares.
 */
import { useEffect } from "react";
import { createRoot } from "react-dom/client";
import GUI, { AppStateHOC } from "../../index.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { loadFonts } from "../../lib/fonts/pq-zorbel-render-fonts.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { defaultProjectId, getIsShowingProject, setProjectId } from "../../reducers/project-state.ts";

/** Opens the whole editor without a host, with the default project. */
export async function showEditor(): Promise<void> {
  void loadFonts();
  const root = document.body.appendChild(Object.assign(document.createElement("div"), { id: "app" }));
  createRoot(root).render(<Editor backpackHost="_local_" backpackVisible canUseCloud />);
  // Until the store is there, `state` is undefined and the loop simply goes on.
  const isOpen = () => {
    const state = AddonHooks.appStateStore?.getState().zorbelGui.projectState;
    return state && getIsShowingProject(state.loadingState) && AddonHooks.blocklyWorkspace;
  };
  while (!isOpen()) await new Promise((resolve) => requestAnimationFrame(resolve));
}

const Editor = AppStateHOC((props) => {
  const { dispatch } = useEditorStore();
  useEffect(() => void dispatch(setProjectId(defaultProjectId)), [dispatch]);
  return <GUI {...props} />;
});
