import { startAddons } from "#gui/addons/bridge.ts";
import { getIsError, getIsShowingProject } from "#gui/reducers/project-state.ts";
import type { AppStore } from "#gui/reducers/store.ts";
import { reloadWithProject } from "./kept-project.ts";

/** Until the window's first project is there, or has failed to load. */
function firstProjectSettled(store: AppStore): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      const { loadingState } = store.getState().zorbelGui.projectState;
      if (!getIsShowingProject(loadingState) && !getIsError(loadingState)) return;
      stop();
      resolve();
    };
    const stop = store.subscribe(check);
    check();
  });
}

async function editorAtRest(store: AppStore): Promise<void> {
  await firstProjectSettled(store);
  await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 1000 }));
}

let isStarted = false;

/** Add-ons come when the editor can be used and the page has a moment of rest. They run once in a page. */
export async function startAddonsWhenReady(store: AppStore): Promise<void> {
  if (isStarted) return;
  isStarted = true;
  try {
    await startAddons({ reload: () => reloadWithProject(store), ready: editorAtRest(store) });
  } catch (error) {
    console.error("The editor runs without add-ons:", error);
  }
}
