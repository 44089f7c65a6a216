import { roomHooks } from "../../lib/editor-hooks/room.ts";
import {
  openCollaborationModal,
  setCollaborationConnected,
  setCollaborationError,
  setCollaborationLoading,
  setCollaborationRoomId,
  setCollaborationRoomPrivacy,
  setCollaborationUsers,
  setHostLoadingProgress,
} from "../../reducers/collaboration.ts";
import { setUsername } from "../../reducers/pq.ts";
import type { AppStore } from "../../reducers/store.ts";
import type { CollaborationService } from "../service.ts";
import { NotificationToast } from "./notification-toast.ts";
import { inLanguage } from "./room-texts.ts";
import { WaitingOverlay } from "./waiting-overlay.ts";

const SHORTLY = 3000;
const REMOVED = "You have been removed from the collaboration room by the host.";

/**
 * Shows in the store, in notices and over the window what happens in the room. It belongs to the page and not to a
 * component: a change of language mounts all components anew, and the room goes on.
 */
export function followService(service: CollaborationService, { dispatch, getState, subscribe }: AppStore): void {
  const overlay = new WaitingOverlay();
  const say = (text: string) => inLanguage(text, getState().locales.messages);
  const cover = (title: string, progress?: number, detail = "") =>
    overlay.show({ title: say(title), detail: say(detail), progress });
  /** The notice of people who wait for an answer. It stays until they have one, or their list is open. */
  let question: { text: string; notice: HTMLElement } | null = null;
  const askForAnswer = () => {
    const [first, ...others] = service.getPendingJoinRequests();
    const isListed = !first || getState().zorbelGui.collaboration.modalVisible;
    const text = others.length
      ? `${others.length + 1} people want to join the collaboration room`
      : `${first?.username} wants to join the collaboration room`;
    if (question && !isListed && question.text === text) return;
    if (question) NotificationToast.dismiss(question.notice);
    const open = () => void dispatch(openCollaborationModal());
    question = isListed ? null : { text, notice: NotificationToast.info(say(text), 0, open) };
  };
  const username = () => getState().zorbelGui.pq.username;
  const refreshMembers = () => {
    dispatch(setCollaborationUsers(service.getConnectedUsers()));
  };
  const leave = () => {
    dispatch(setCollaborationConnected(false));
    dispatch(setCollaborationRoomId(null));
    dispatch(setCollaborationUsers([]));
  };
  /** The notice of why the room can't be reached. */
  let trouble: HTMLElement | null = null;
  /** Who has closed the window sees it too, above the notice that the room was left, which may follow at once. */
  const tellError = (text: string) => {
    const { connectionError, modalVisible } = getState().zorbelGui.collaboration;
    dispatch(setCollaborationError(text));
    // A room is looked for again and again, and the same reason is no news.
    if (modalVisible || text === connectionError) return;
    queueMicrotask(() => {
      trouble = NotificationToast.warning(say(text));
    });
  };
  const endHostLoading = () => {
    dispatch(setCollaborationLoading(false));
    overlay.remove();
  };

  /** Nobody is told that he has left a room which he never found. */
  let hasFoundRoom = false;
  const findRoom = () => {
    hasFoundRoom = true;
  };

  roomHooks.provide({
    isGuest: () => service.isMember && !service.isHost,
    isAway: () => service.isMember && service.phase !== "in",
    isApplying: () => service.edits.isApplying,
    leave: () => service.disconnect(),
  });
  service.listen({
    "room-created": findRoom,
    "awaiting-approval": findRoom,
    "user-joined": () => {
      askForAnswer();
      refreshMembers();
    },
    "users-updated": refreshMembers,
    "user-left": ({ id, username: name }) => {
      NotificationToast.info(say(`${name || id} disconnected`), SHORTLY);
      refreshMembers();
    },
    "username-changed": refreshMembers,
    "join-request-received": askForAnswer,
    "join-request-cancelled": askForAnswer,
    "kicked-from-room": () => {
      leave();
      tellError(REMOVED);
    },
    "connected-to-host": () => {
      // Lost connections clear the room in the store, and this one may be the next.
      if (service.phase === "in") {
        dispatch(setCollaborationConnected(true));
        if (trouble) NotificationToast.dismiss(trouble);
        trouble = null;
      }
      dispatch(setCollaborationRoomId(service.roomId));
      dispatch(setCollaborationRoomPrivacy(service.getRoomPrivacy()));
      if (service.username && service.username !== username()) dispatch(setUsername(service.username));
      refreshMembers();
    },
    disconnected: () => {
      askForAnswer();
      if (hasFoundRoom) NotificationToast.info(say("Disconnected from collaboration room"), SHORTLY);
      hasFoundRoom = false;
      endHostLoading();
      leave();
      dispatch(setCollaborationRoomPrivacy("public"));
    },
    "connection-failed": ({ error }) => {
      endHostLoading();
      leave();
      tellError(error);
    },
    "join-denied": (reason) => {
      leave();
      tellError(reason);
    },
    "room-privacy-changed": (privacy) => {
      dispatch(setCollaborationRoomPrivacy(privacy));
    },

    "host-loading-start": () => {
      const title = "Waiting for host to load project...";
      dispatch(setCollaborationLoading(true, title));
      dispatch(setHostLoadingProgress(0));
      cover(title, 0);
    },
    "host-loading-progress": ({ progress }) => {
      dispatch(setHostLoadingProgress(progress));
      const title = getState().zorbelGui.collaboration.collabLoadingMessage;
      if (title) cover(title, progress);
    },
    "host-loading-complete": endHostLoading,
    "project-sync-download-progress": ({ progress, message }) => {
      cover(message ?? "Receiving the project...", progress);
    },
    "sync-lock": ({ locked }) => {
      if (!locked) overlay.remove();
    },
    "project-sync-wait": ({ message }) => {
      if (!overlay.isShown) cover(message, undefined, "Synchronizing with all clients...");
    },
    "session-ready": () => overlay.remove(),
    "sync-failed": ({ isFinal }) => {
      if (!isFinal) return;
      // Whoever stayed would work on another project than the rest.
      service.disconnect();
      tellError("The project of this room could not be loaded.");
    },
  });

  // A name that is changed in a room, or on the way into one, is for the others too.
  let known = username();
  subscribe(() => {
    if (question && getState().zorbelGui.collaboration.modalVisible) askForAnswer();
    if (username() === known) return;
    known = username();
    if (service.phase !== "out" && known && known !== service.username) {
      service.changeUsername(known);
      refreshMembers();
    }
  });
}
