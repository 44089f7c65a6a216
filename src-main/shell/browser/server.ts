import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { type WebSocket, WebSocketServer } from "ws";
import { type Hello, Unpacker } from "#bridge/wire.ts";
import type { SchemeHandler } from "../types.ts";
import { hostOfScheme, schemeOfHost } from "./addresses.ts";

const WAITING_PATH = "/.wait";
const BRIDGE_PATH = "/.bridge";

/**
 * Serves the pages of all schemes on the loopback interface. Any program of this machine can reach it, so it answers
 * only the exact host names, gives out nothing but the application's own files, and takes bridge calls only from
 * connections that know the secret of a window.
 */
export class PageServer {
  private readonly server: Server;
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: 2 ** 31, perMessageDeflate: false });
  private readonly handlers = new Map<string, SchemeHandler>();
  private readonly waiting = new Map<string, { title: string; background: string }>();
  private readonly windows = new Map<string, (socket: WebSocket) => void>();

  constructor(private readonly log: (message: string, data?: unknown) => void) {
    this.server = createServer((request, response) => {
      this.answer(request, response).catch((error) => {
        this.log(`Request failed: ${request.url}`, String(error));
        if (!response.headersSent) response.writeHead(500);
        response.end();
      });
    });
    this.server.on("upgrade", (request, socket, head) => {
      const scheme = schemeOfHost(request.headers.host);
      const isOwnPage = scheme !== null && request.headers.origin === `http://${hostOfScheme(scheme)}`;
      if (!isOwnPage || request.url !== BRIDGE_PATH) return void socket.destroy();
      this.sockets.handleUpgrade(request, socket, head, (webSocket) => this.greet(webSocket));
    });
  }

  async start(): Promise<number> {
    await new Promise<void>((resolve, reject) => {
      this.server.once("error", reject);
      this.server.listen(0, "127.0.0.1", resolve);
    });
    return (this.server.address() as AddressInfo).port;
  }

  stop(): void {
    for (const socket of this.sockets.clients) socket.terminate();
    this.server.close();
    this.server.closeAllConnections();
  }

  handle(scheme: string, handler: SchemeHandler): void {
    this.handlers.set(scheme, handler);
  }

  /** Address of the empty page that a new window shows until its bridge is in place. */
  addWaitingPage(scheme: string, token: string, page: { title: string; background: string }): string {
    this.waiting.set(token, page);
    return `http://${hostOfScheme(scheme)}${WAITING_PATH}?${token}`;
  }

  /** Connections that know the secret go to the window. The returned function forgets it. */
  addWindow(secret: string, connect: (socket: WebSocket) => void): () => void {
    this.windows.set(secret, connect);
    return () => this.windows.delete(secret);
  }

  private greet(socket: WebSocket): void {
    const deadline = setTimeout(() => socket.terminate(), 10_000);
    socket.on("error", () => socket.terminate());
    socket.once("message", (data, isBinary) => {
      clearTimeout(deadline);
      let connect: ((socket: WebSocket) => void) | undefined;
      try {
        if (!isBinary) connect = this.windows.get(new Unpacker<Hello>().take(String(data))?.secret ?? "");
      } catch {
        // Not one of our pages.
      }
      if (connect) connect(socket);
      else socket.terminate();
    });
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const scheme = schemeOfHost(request.headers.host);
    const handler = scheme !== null && this.handlers.get(scheme);
    if (!handler) return void response.writeHead(404).end();
    const url = request.url ?? "/";
    if (url.startsWith(`${WAITING_PATH}?`)) return this.answerWaiting(url.slice(WAITING_PATH.length + 1), response);
    const answer = await handler({
      url: `${scheme}://.${url}`,
      method: request.method ?? "GET",
      headers: request.headers,
    });
    response.writeHead(answer.status, answer.headers);
    if (answer.body instanceof Readable) await pipeline(answer.body, response);
    else response.end(answer.body);
  }

  private answerWaiting(token: string, response: ServerResponse): void {
    const page = this.waiting.get(token);
    this.waiting.delete(token);
    if (!page) return void response.writeHead(404).end();
    const title = page.title.replace(/[&<]/g, (c) => (c === "&" ? "&amp;" : "&lt;"));
    response.writeHead(200, { "content-type": "text/html; charset=utf-8", "cache-control": "no-store" });
    const head = `<meta name="color-scheme" content="light dark"><link rel="icon" href="data:,"><title>${title}</title>`;
    response.end(`<!doctype html>${head}<body style="background:${page.background}">`);
  }
}
