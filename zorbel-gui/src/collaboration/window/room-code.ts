import { isDesktop } from "../../lib/is-desktop.ts";

const adjectives = ["cool", "fun", "epic", "wild", "neat", "rad", "hot", "ice", "big", "tiny"];
const animals = ["cat", "dog", "owl", "fox", "bee", "ant", "fish", "bird", "frog", "duck"];

const below = (limit: number) => Math.floor(Math.random() * limit);
const oneOf = (words: string[]) => words[below(words.length)];

/** For example "cool-fox-007". */
export const generateRoomCode = () => `${oneOf(adjectives)}-${oneOf(animals)}-${String(below(1000)).padStart(3, "0")}`;

/** The page's address, leading to this room. */
export function roomAddress(roomId: string): string {
  const address = new URL(location.href);
  address.searchParams.set("room", roomId);
  address.searchParams.delete("username");
  return address.href;
}

/** What others can come in by. The address of a page on the desktop leads nowhere; there, people type the code. */
export const roomToShare = (roomId: string): string => (isDesktop() ? roomId : roomAddress(roomId));

/** What somebody has typed or pasted: a room's code, or its address. */
export function readRoomId(text: string): string {
  const typed = text.trim();
  return (URL.canParse(typed) && new URL(typed).searchParams.get("room")) || typed;
}
