import { isRecord } from "#runtime/serialise/stored.ts";
import {
  type CollaborationMessage,
  type Member,
  type MessageType,
  messageRules,
  type Payloads,
  type RoomPrivacy,
} from "../messages.ts";

export function envelope<Type extends MessageType>(
  type: Type,
  payload: Payloads[Type],
  sender: string,
): CollaborationMessage<Type> {
  return { type, payload, sender, timestamp: Date.now() };
}

/** A message as far as its frame goes; null for anything else. What the payload holds is its handler's to check. */
export function readMessage(value: unknown): CollaborationMessage | null {
  if (!isRecord(value) || typeof value.type !== "string" || !Object.hasOwn(messageRules, value.type)) return null;
  const { payload = {}, sender } = value;
  if (!isRecord(payload) || typeof sender !== "string") return null;
  return { type: value.type, payload, sender, timestamp: 0 } as unknown as CollaborationMessage;
}

const LONGEST_NAME = 100;

export function readUsername(value: unknown): string {
  return typeof value === "string" ? value.trim().slice(0, LONGEST_NAME) : "";
}

/** The same for names that look alike: letters that nobody sees do not count. */
const looks = (name: string): string =>
  name
    .normalize("NFKC")
    .replace(/[\p{C}\p{Z}]/gu, "")
    .toLowerCase();

/** A name that is there to be seen, and that nobody else has. */
export function ownName(name: string, taken: readonly string[]): string {
  const given = looks(name) ? name : "User";
  const used = new Set(taken.map(looks));
  let own = given;
  for (let number = 2; used.has(looks(own)); number++) own = `${given} ${number}`;
  return own;
}

export function readMember(value: unknown): Member | null {
  if (!isRecord(value) || typeof value.id !== "string") return null;
  return { id: value.id, username: readUsername(value.username), isHost: value.isHost === true };
}

export const isPrivacy = (value: unknown): value is RoomPrivacy => value === "public" || value === "private";
