/*
 * Runs a WebSocket server on the loopback address through which clients of one project share their
 * variables. A message may hold several lines of JSON; each is parsed, noted in `received` and
 * then handled. Rooms, keyed by project id, keep the values and the sockets that have shaken
 * hands. A handshake brings a client the values known so far, and from then on it hears what
 * others create or set.
 */
import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { type WebSocket, WebSocketServer } from "ws";

interface Message {
  method: string;
  project_id?: string | number;
  name?: string;
  new_name?: string;
  value?: unknown;
}

export interface CloudServer {
  address: string;
  port: number;
  /** What has arrived, in order. */
  received: Message[];
  /** Ends all connections, with a reason that the clients understand. */
  dismiss(code: number): void;
  stop(): Promise<void>;
}

/** Shares cloud variables between all with the same project, for this computer only. When it stops it forgets them. */
export async function startCloudServer(port = 0): Promise<CloudServer> {
  const server = new WebSocketServer({ host: "127.0.0.1", port });
  // With port 0 the system picks a free one, which `address()` can tell only once the server
  // listens.
  await once(server, "listening");
  const rooms = new Map<string, { values: Map<string, unknown>; people: Set<WebSocket> }>();
  const received: Message[] = [];

  const tell = (person: WebSocket, name: string, value: unknown) =>
    person.send(`${JSON.stringify({ method: "set", name, value })}\n`);

  const handle = (sender: WebSocket, { method, project_id, name = "", new_name = "", value }: Message) => {
    // An id may come as number or text; 7 and "7" have to meet in one room.
    const id = String(project_id);
    const room = rooms.get(id) ?? { values: new Map<string, unknown>(), people: new Set<WebSocket>() };
    rooms.set(id, room);
    if (method === "handshake") {
      room.people.add(sender);
      sender.once("close", () => room.people.delete(sender));
      for (const [known, itsValue] of room.values) tell(sender, known, itsValue);
    }
    // The value is copied before the old name is deleted below. Neither a rename nor a delete is
    // passed on; they show in what the next handshake gets.
    if (method === "rename") room.values.set(new_name, room.values.get(name));
    if (method === "rename" || method === "delete") room.values.delete(name);
    if (method !== "create" && method !== "set") return;
    room.values.set(name, value);
    for (const person of room.people) if (person !== sender) tell(person, name, value);
  };

  server.on("connection", (socket) => {
    socket.on("message", (data) => {
      for (const line of String(data).split("\n").filter(Boolean)) {
        const message = JSON.parse(line) as Message;
        received.push(message);
        handle(socket, message);
      }
    });
  });

  return {
    address: `ws://127.0.0.1:${(server.address() as AddressInfo).port}`,
    port: (server.address() as AddressInfo).port,
    received,
    dismiss(code) {
      for (const socket of server.clients) socket.close(code);
    },
    async stop() {
      // `close` calls back only when all connections have ended, so they are cut first.
      for (const socket of server.clients) socket.terminate();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
