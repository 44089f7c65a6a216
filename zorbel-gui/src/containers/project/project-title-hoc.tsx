import { defineMessages, useIntl } from "react-intl";
import type { Wrapper } from "../../lib/editor-props.ts";
import { useChanges, useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { getIsAnyCreatingNewState, getIsCreatingNew, getIsShowingWithoutId } from "../../reducers/project-state.ts";
import { setProjectTitle } from "../../reducers/project-title.ts";

const messages = defineMessages({
  defaultProjectTitle: {
    id: "pq.gui.defaultProjectTitle",
    defaultMessage: "Project",
    description: "Default title for project",
  },
});

/** Keeps the store's project title and the one that the host shows in its window in step. */
export const ProjectTitleHOC: Wrapper = (Inner) =>
  function ProjectTitle({ projectTitle, onUpdateProjectTitle, ...props }) {
    const store = useEditorStore();
    const defaultTitle = useIntl().formatMessage(messages.defaultProjectTitle);
    const storeTitle = useEditorState((state) => state.zorbelGui.projectTitle);
    const loadingState = useEditorState((state) => state.zorbelGui.projectState.loadingState);

    const now = {
      given: projectTitle,
      stored: storeTitle,
      // A project that the server refuses goes on as it was.
      isCreating: getIsAnyCreatingNewState(loadingState) && !getIsCreatingNew(loadingState),
    };
    useChanges("project-title", now, (before) => {
      // At the very first update there is no title yet, so an absent one becomes the default.
      const isFirst = before.stored === undefined;
      if (isFirst || projectTitle !== before.given) store.dispatch(setProjectTitle(projectTitle ?? defaultTitle));
      if (getIsShowingWithoutId(loadingState) && before.isCreating) {
        store.dispatch(setProjectTitle(defaultTitle));
        onUpdateProjectTitle?.(defaultTitle, true);
      } else if (!isFirst && storeTitle !== before.stored && storeTitle !== projectTitle) {
        onUpdateProjectTitle?.(storeTitle, storeTitle === defaultTitle);
      }
    });

    return <Inner {...props} />;
  };
