/*
 * Connects the collaboration window to the one service that holds the room, and to the store.
 * Clicks go through attempt or leaveBy to the room operations, which call the service and write
 * the outcome into the store. The service is a mutable object outside React, so its events and
 * some handlers force a redraw, in which its phase and join requests are read afresh. The
 * component's own state holds what was typed and the error shown, and it survives closing the
 * window because the component then stays mounted and merely draws nothing.
 */
import { useEffect, useReducer, useRef, useState } from "react";
import { collaborationServer } from "../../lib/collaboration-server.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import {
  setCollaborationConnected,
  setCollaborationError,
  setCollaborationRoomId,
  setCollaborationRoomPrivacy,
  setCollaborationUsers,
} from "../../reducers/collaboration.ts";
import { openUsernameModal } from "../../reducers/modals.ts";
import type { AppStore } from "../../reducers/store.ts";
import type { RoomPrivacy } from "../messages.ts";
import { CancelledError } from "../room/live-room.ts";
import { plainRoomId } from "../room/peer-ids.ts";
import type { Phase } from "../room/stay.ts";
import type { CollaborationService } from "../service.ts";
import { CollaborationModal } from "./collaboration-modal.tsx";
import { copyText } from "./copy-text.ts";
import { followService } from "./follow-service.ts";
import { generateRoomCode, readRoomId, roomAddress, roomToShare } from "./room-code.ts";
import { getInstance } from "./service-instance.ts";
import { useAutoJoin } from "./use-auto-join.ts";

/** Hosts of public rooms answer sooner; the question would only flash up. */
const QUICK_ANSWER = 500;

/**
 * Belongs to the module and not to a component, so mounting again doesn't attach a second set of
 * listeners to the same service.
 */
let isStarted = false;

function startService(store: AppStore): CollaborationService {
  const service = getInstance();
  if (!isStarted) {
    isStarted = true;
    service.init(store.getState().zorbelGui.vm);
    followService(service, store);
    // The others would wait for somebody who has gone.
    window.addEventListener("pagehide", () => service.disconnect());
  }
  return service;
}

/** What the window's controls do. Failures are shown in the window. */
function roomOperations(service: CollaborationService, { dispatch, getState }: AppStore) {
  const username = () => getState().zorbelGui.pq.username;
  const refreshMembers = () => {
    dispatch(setCollaborationUsers(service.getConnectedUsers()));
  };
  // The room id reaches the store only after the connection stands. If connecting fails, the error
  // goes to the caller and the store keeps its former id.
  const connect = async (roomId: string, isHost: boolean) => {
    dispatch(setCollaborationError(null));
    await service.connectToRoom(roomId, username(), isHost);
    dispatch(setCollaborationRoomId(roomId));
  };
  const create = async (roomId: string) => {
    await connect(roomId, true);
    dispatch(setCollaborationConnected(true));
    dispatch(setCollaborationRoomPrivacy(service.getRoomPrivacy()));
    refreshMembers();
    // Replaces the current history entry, so reloading leads to this room and the back button
    // gains no extra step.
    history.replaceState(history.state, "", roomAddress(roomId));
  };
  /** There are not so many codes that nobody else ever has the same one. */
  const createNew = async (triesLeft = 3): Promise<void> => {
    try {
      await create(generateRoomCode());
    } catch (error) {
      // Only a taken code is worth another try. Counting down from 3, there are at most four
      // attempts, and the error of the last one is passed on.
      if (triesLeft === 0 || !/taken/.test((error as Error).message)) throw error;
      await createNew(triesLeft - 1);
    }
  };
  return {
    onJoinRoom: async (text: string) => {
      const roomId = readRoomId(text);
      // The message is meant for the user: attempt catches it and shows it in the window.
      if (!plainRoomId(roomId)) throw new Error("Please enter a room ID");
      await connect(roomId, false);
    },
    // Without an id a new code is generated, and with one exactly that room is opened, without
    // trying others.
    onCreateRoom: (roomId?: string) => (roomId === undefined ? createNew() : create(roomId)),
    onLeaveRoom: () => service.disconnect(),
    onCancelRequest: () => service.cancelJoinRequest(),
    onKickUser: (id: string) => service.kickUser(id),
    onApprove: (id: string) => service.approveJoinRequest(id),
    onDeny: (id: string) => service.denyJoinRequest(id),
    onChangePrivacy: (privacy: RoomPrivacy) => {
      service.changeRoomPrivacy(privacy);
      // The window reads the privacy from the store, so telling the service alone would leave the
      // old setting on display.
      dispatch(setCollaborationRoomPrivacy(privacy));
    },
    onCopyRoomUrl: () => copyText(roomToShare(service.roomId ?? "")),
    onChangeUsername: () => void dispatch(openUsernameModal()),
  };
}
export type RoomOperations = ReturnType<typeof roomOperations>;

/** The service, drawn anew whenever something happens in the room. */
function useService(store: AppStore): { service: CollaborationService; refresh: () => void } {
  // As an initializer, startService runs when the component mounts and not at each redraw.
  const [service] = useState(() => startService(store));
  // The count itself is never read; raising it is what makes React draw again.
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  useEffect(
    () =>
      service.listen({
        "join-request-received": refresh,
        "join-request-cancelled": refresh,
        "awaiting-approval": refresh,
        "connection-failed": refresh,
        disconnected: refresh,
        "connected-to-host": refresh,
      }),
    [service],
  );
  return { service, refresh };
}

/**
 * Passes "waiting" off as "connecting" for the first 500 ms. An answer after 200 ms leads straight
 * from "connecting" to "in", while one after 800 ms shows "waiting" from 500 ms on.
 */
function usePhase(phase: Phase): Phase {
  const [isPatient, setPatient] = useState(false);
  useEffect(() => {
    if (phase !== "waiting") return undefined;
    const timer = setTimeout(() => setPatient(true), QUICK_ANSWER);
    return () => {
      clearTimeout(timer);
      // Without this reset, the next request would show "waiting" at once.
      setPatient(false);
    };
  }, [phase]);
  return phase === "waiting" && !isPatient ? "connecting" : phase;
}

/** Stays in place once it was needed: a room goes on when its window is closed, and the window finds it again. */
export function CollaborationModalContainer({ onRequestClose }: { onRequestClose: () => void }) {
  const store = useEditorStore();
  const { connectedUsers, connectionError, modalVisible, roomId, roomPrivacy } = useEditorState(
    (state) => state.zorbelGui.collaboration,
  );
  const username = useEditorState((state) => state.zorbelGui.pq.username);
  const { service, refresh } = useService(store);
  const operations = useRef<RoomOperations>(null);
  operations.current ??= roomOperations(service, store);
  const phase = usePhase(service.phase);
  const hasBeenIn = useRef(false);
  // Other phases leave the flag alone, so it stays true while a lost room is being reconnected and
  // false during a first attempt. The step below relies on this difference.
  if (phase === "in" || phase === "out") hasBeenIn.current = phase === "in";

  // It outlives the closing of the window.
  const [typedRoomId, setTypedRoomId] = useState("");
  useEffect(() => {
    // An id that is cleared in the store doesn't wipe out what the user has typed.
    if (roomId) setTypedRoomId(roomId);
  }, [roomId]);

  const [error, setError] = useState<string | null>(null);
  useEffect(() => {
    // Only a new message is copied. Clearing the store's error leaves this one standing, so
    // attempt, leaveBy and the phase "in" each reset it themselves.
    if (connectionError) setError(connectionError);
  }, [connectionError]);
  useEffect(() => {
    if (phase === "in") setError(null);
  }, [phase]);

  // The service goes on trying for a while, but whoever mistyped a room can correct it at once.
  const step = phase === "connecting" && error && !hasBeenIn.current ? "out" : phase;

  /** Shows at once that it has begun, and then what came of it. */
  const attempt = async (act: () => Promise<void>) => {
    setError(null);
    // Calling act runs it up to its first await, so the refresh that follows can already draw the
    // service's new phase.
    const done = act();
    refresh();
    await done.catch((failure: Error) => {
      // The user cancelled it himself, so there is nothing to report.
      if (failure instanceof CancelledError) return;
      store.dispatch(setCollaborationError(failure.message));
      // The store alone is not enough: a second blank entry yields the same message,
      // connectionError doesn't change, and the effect above would not run.
      setError(failure.message);
    });
    refresh();
  };
  const { onCancelRequest, onCreateRoom, onJoinRoom, onLeaveRoom } = operations.current;
  const leaveBy = (leave: () => void) => () => {
    store.dispatch(setCollaborationError(null));
    setError(null);
    leave();
  };
  // Gets the service's real phase, not the one that usePhase holds back for the display.
  useAutoJoin({ phase: service.phase, roomId, username }, (join) => attempt(() => join(onJoinRoom, onCreateRoom)));

  // Stands after all the hooks, so joining by itself and following errors go on while the window
  // is hidden.
  if (!modalVisible) return null;
  return (
    <CollaborationModal
      {...operations.current}
      currentUserId={service.id}
      error={error}
      hasServer={collaborationServer() !== null}
      joinRequests={service.getPendingJoinRequests()}
      members={connectedUsers}
      phase={step}
      privacy={roomPrivacy}
      roomId={roomId ?? service.roomId ?? ""}
      typedRoomId={typedRoomId}
      username={username}
      onCancelConnection={leaveBy(onLeaveRoom)}
      onCancelRequest={leaveBy(onCancelRequest)}
      onClose={onRequestClose}
      onCreateRoom={() => attempt(() => onCreateRoom())}
      onDeny={(id) => {
        operations.current!.onDeny(id);
        // A denial is not among the events that useService listens to, so the list has to be
        // redrawn here.
        refresh();
      }}
      onJoinRoom={() => attempt(() => onJoinRoom(typedRoomId))}
      onLeaveRoom={leaveBy(() => {
        onLeaveRoom();
        // Only leaving empties the field. Cancelling a connection keeps the text, so that a
        // mistyped id can be corrected.
        setTypedRoomId("");
      })}
      onTypeRoomId={setTypedRoomId}
    />
  );
}
