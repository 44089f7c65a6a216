import { getIsFetching, getIsLoadingWithId } from "./project-state.ts";
import type { RootState } from "./store.ts";

/** The loading screen covers the editor. */
export const isLoadingScreenShown = ({ zorbelGui: { modals, projectState } }: RootState): boolean =>
  modals.loadingProject || getIsFetching(projectState.loadingState) || getIsLoadingWithId(projectState.loadingState);
