import type { Member, RoomPrivacy } from "./messages.ts";

/** What the service tells the window and whoever else listens. */
export interface ServiceEvents {
  "room-created": [room: { roomId: string; hostId: string }];
  "user-joined": [member: Member];
  "users-updated": [list: { users: Member[] }];
  "user-left": [member: { id: string; username?: string }];
  "username-changed": [change: { id: string; username: string; sender: string }];
  "kicked-from-room": [kick: { targetId: string; sender: string }];

  /** On a client: its connection to the host is open; again when it is let in. */
  "connected-to-host": [];
  "awaiting-approval": [];
  "approval-resolved": [];
  "join-approved": [];
  "join-denied": [reason: string];
  "join-request-received": [request: { requesterId: string; requesterUsername: string }];
  "join-request-cancelled": [request: { requesterId: string; requesterUsername: string }];
  "room-privacy-changed": [privacy: RoomPrivacy];
  "connection-failed": [failure: { error: string }];
  disconnected: [];
  "message-send-failed": [failure: { type: string; error: unknown; targetId?: string; peer?: string }];

  "sync-lock": [lock: { locked: boolean }];
  /** On a client, a failure that is not final is followed by another attempt. */
  "sync-failed": [failure: { error: unknown; isFinal?: boolean }];
  "project-synced": [];
  /** On a client that was away: the host has the same project still. */
  "project-kept": [];
  "project-sync-wait": [wait: { message: string }];
  "project-sync-upload-progress": [
    upload: { progress: number; sentBytes: number; totalSize: number; chunksCompleted: number; totalChunks: number },
  ];
  "project-sync-download-start": [download: { totalSize: number; totalChunks: number }];
  "project-sync-download-progress": [
    download: {
      progress: number;
      receivedBytes?: number;
      totalSize?: number;
      phase?: "loading" | "extensions";
      message?: string;
    },
  ];
  "project-sync-download-complete": [];
  "session-ready": [];
  "host-loading-start": [];
  "host-loading-progress": [loading: { progress: number }];
  "host-loading-complete": [];

  "request-workspace-reattach": [];
  "workspace-attachment-failed": [failure: { context: string }];
}
