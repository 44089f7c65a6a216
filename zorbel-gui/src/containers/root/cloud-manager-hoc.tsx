import { useEffect, useMemo, useRef } from "react";
import { WebSocketCloudProvider } from "#runtime/io/cloud-socket.ts";
import type { Wrapper } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { showAlertWithTimeout } from "../../reducers/alerts.ts";
import { openUsernameModal } from "../../reducers/modals.ts";
import { setCloudHost, setUsernameInvalid } from "../../reducers/pq.ts";
import { getIsShowingWithId } from "../../reducers/project-state.ts";

/** Those who meet on the server: all that run the same project. */
interface Room {
  hosts: string;
  projectId: string | number;
  username: string;
}

/**
 * Keeps the project's cloud variables on a server, where the page around the editor names one and allows it. The
 * desktop application does neither: there, the windows of one computer share them.
 */
export const CloudManagerHOC: Wrapper = (Inner) =>
  function CloudManager({ cloudHost = "", hasCloudPermission = false, ...props }) {
    const { dispatch } = useEditorStore();
    const { cloud: isWanted, cloudHost: storedHost, username } = useEditorState((state) => state.zorbelGui.pq);
    const projectId = useEditorState((state) => state.zorbelGui.projectState.projectId);
    // Whoever has seen the editor could have changed the project, and spoil the values of all others.
    const hasSeenEditor = useEditorState((state) => state.zorbelGui.mode.hasEverEnteredEditor);
    const canModifyCloudData = !hasSeenEditor || Boolean(props.canSave);

    const room = useMemo(() => {
      if (!cloudHost || !projectId || !username || !hasCloudPermission || !isWanted) return null;
      return { hosts: cloudHost, projectId, username };
    }, [cloudHost, projectId, username, hasCloudPermission, isWanted]);
    useCloudServer(canModifyCloudData ? room : null);

    useEffect(() => {
      if (storedHost !== cloudHost) dispatch(setCloudHost(cloudHost));
    }, [dispatch, storedHost, cloudHost]);
    return <Inner {...props} canUseCloud={props.canUseCloud ?? room !== null} />;
  };

/** Joins the room as soon as the project has cloud variables, and stays until it has none or the room changes. */
function useCloudServer(room: Room | null): void {
  const store = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const isShowing = useEditorState((state) => getIsShowingWithId(state.zorbelGui.projectState.loadingState));
  const provider = useRef<WebSocketCloudProvider | null>(null);

  useEffect(() => {
    if (!room) return;
    const leave = () => {
      if (!provider.current) return;
      provider.current.requestCloseConnection();
      provider.current = null;
      vm.setCloudProvider(null);
    };
    const stop = vm.listen({ HAS_CLOUD_DATA_UPDATE: (hasCloudData) => void (hasCloudData || leave()) });
    return () => {
      stop();
      leave();
    };
  }, [vm, room]);

  // Apart from the above: while the project is being saved nobody joins, but nobody leaves either.
  useEffect(() => {
    if (!room || !isShowing) return;
    const join = () => {
      provider.current = new WebSocketCloudProvider({
        ...room,
        onUpdate: (name, value) => vm.postIOData("cloud", { varUpdate: { name, value } }),
        onInvalidUsername() {
          store.dispatch(setUsernameInvalid(true));
          store.dispatch(openUsernameModal());
        },
      });
      vm.setCloudProvider(provider.current);
    };
    // Loading a project closes the connection of the last one.
    const isJoined = () => Boolean(provider.current?.connection);
    if (vm.runtime.hasCloudData() && !isJoined()) join();
    return vm.listen({
      HAS_CLOUD_DATA_UPDATE(hasCloudData) {
        if (!hasCloudData || isJoined()) return;
        showAlertWithTimeout(store.dispatch, "cloudInfo");
        // At once: the server has to hear of the new variable too.
        join();
      },
    });
  }, [store, vm, room, isShowing]);
}
