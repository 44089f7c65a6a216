/*
 * Ties the project state in the store to the fetching of projects. A new id in the props goes to
 * the store, and when the loading state turns to fetching, the virtual machine is cleared and the
 * data requested. Hosts and token reach the storage in layout effects declared ahead of the
 * handling that starts a fetch. When a project is showing, its stage is compared with the last one
 * shown to tell a new project from the old one.
 */
import { useLayoutEffect, useRef } from "react";
import { useIntl } from "react-intl";
import { addresses, LIBRARY_SERVER } from "#distribution/product.ts";
import type { Wrapper } from "../../lib/editor-props.ts";
import { guiLog } from "../../lib/log.ts";
import { fetchProjectData } from "../../lib/project/project-fetcher.ts";
import { guiStorage } from "../../lib/storage/gui-storage.ts";
import { useChanges, useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { activateTab, BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { setProjectUnchanged } from "../../reducers/project-changed.ts";
import {
  getIsCreatingNew,
  getIsFetching,
  getIsLoading,
  getIsShowingProject,
  onFetchedProjectData,
  projectStateError,
  setProjectId,
} from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";

async function fetchProject(store: AppStore): Promise<void> {
  // Taken before the wait, so the answer is matched with the id and loading state for which the
  // fetch began, even if the store has moved on.
  const { vm, projectState } = store.getState().zorbelGui;
  try {
    vm.clear();
    vm.quit();
    const fetched = onFetchedProjectData(await fetchProjectData(projectState.projectId), projectState.loadingState);
    if (fetched) store.dispatch(fetched);
  } catch (error) {
    store.dispatch(projectStateError(error));
    guiLog.error(error);
  }
}

/** Fetches a project whenever the store asks for one. */
export const ProjectFetcherHOC: Wrapper = (Inner) =>
  function ProjectFetcher(allProps) {
    const {
      assetHost = addresses.assetServers[0] ?? LIBRARY_SERVER,
      projectHost = addresses.projectServer,
      projectId,
      projectToken,
      ...props
    } = allProps;
    const store = useEditorStore();
    const intl = useIntl();
    const loadingState = useEditorState((state) => state.zorbelGui.projectState.loadingState);

    useLayoutEffect(() => {
      guiStorage.setProjectHost(projectHost);
      guiStorage.setAssetHost(assetHost);
      guiStorage.setProjectToken(projectToken);
    }, [assetHost, projectHost, projectToken]);

    useLayoutEffect(() => guiStorage.setTranslatorFunction(intl.formatMessage), [intl]);

    // A missing id becomes "", which is not passed on below, and a number such as 42 becomes "42",
    // so that ids are compared as strings.
    const now = {
      givenId: String(projectId ?? ""),
      isFetching: getIsFetching(loadingState),
      isShowing: getIsShowingProject(loadingState),
      isArriving: getIsLoading(loadingState) || getIsCreatingNew(loadingState),
    };
    const { runtime } = store.getState().zorbelGui.vm;
    // Undefined when nothing is showing yet, so that the first project to arrive counts as new.
    const shownStage = useRef(now.isShowing ? runtime.getTargetForStage() : undefined);
    useChanges("project-fetcher", now, (before) => {
      // Compared with the id given before, not with the one in the store: a project opened by
      // other means is not replaced just because the prop is still there. The earlier values also
      // outlast an unmount.
      if (now.givenId !== "" && now.givenId !== before.givenId) store.dispatch(setProjectId(now.givenId));
      if (now.isFetching && !before.isFetching) fetchProject(store);
      if (!now.isShowing) return;
      const stage = runtime.getTargetForStage();
      // A file that did not load, or a save that failed, leaves the open project as it was, unsaved work included.
      const isNewProject = before.isArriving && stage !== shownStage.current;
      // Updated even when the project is not new, so that the next comparison starts from the
      // stage now shown.
      shownStage.current = stage;
      if (!isNewProject) return;
      store.dispatch(setProjectUnchanged());
      store.dispatch(activateTab(BLOCKS_TAB_INDEX));
    });

    return <Inner {...props} />;
  };
