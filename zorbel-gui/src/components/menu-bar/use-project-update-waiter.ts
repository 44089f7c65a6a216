import { useEffect, useRef } from "react";
import { useEditorState } from "../../lib/store-hooks.ts";
import { getIsShowingWithId } from "../../reducers/project-state.ts";

/** Gives a function that calls back at once or, while the project is on its way to the server, when it has arrived. */
export function useProjectUpdateWaiter(onDoneUpdating: () => void): (isUpdating: boolean) => void {
  const isShowingWithId = useEditorState((state) => getIsShowingWithId(state.zorbelGui.projectState.loadingState));
  const isWaiting = useRef(false);
  const wasShowingWithId = useRef(isShowingWithId);
  const finish = () => {
    isWaiting.current = false;
    onDoneUpdating();
  };
  useEffect(() => {
    const hasArrived = isShowingWithId && !wasShowingWithId.current;
    wasShowingWithId.current = isShowingWithId;
    if (hasArrived && isWaiting.current) finish();
  });
  return (isUpdating) => {
    if (isUpdating) isWaiting.current = true;
    else finish();
  };
}
