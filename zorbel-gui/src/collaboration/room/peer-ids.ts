import { FILE_PREFIX } from "#distribution/product.ts";

/** The part of a room's code that counts: "Cool-Cat-123" and "coolcat123" name one room. */
export const plainRoomId = (roomId: string) => roomId.replace(/[^A-Za-z0-9]/g, "").toLowerCase();

/** The host's id follows from the code alone, and only one peer can hold it: whoever does is the room. */
export function generatePeerId(roomId?: string | null, isHost = false): string {
  const room = plainRoomId(roomId ?? "");
  if (!room) throw new Error("roomId is required for generatePeerId");
  const random = Math.random().toString(36).slice(2, 11);
  return `${FILE_PREFIX}-collab-${room}-${isHost ? "host" : `user-${Date.now()}-${random}`}`;
}
