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

let isStarted = false;

/** Add-ons come when the editor can be used and the page has a moment of rest. They run once in a page. */
export async function startAddonsWhenReady(store: AppStore): Promise<void> {
  if (isStarted) return;
  isStarted = true;
  await firstProjectSettled(store);
  await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 1000 }));
  try {
    const { startAddons } = await import("#gui/addons/bridge.ts");
    await startAddons({ reload: () => reloadWithProject(store) });
  } catch (error) {
    console.error("The editor runs without add-ons:", error);
  }
}
