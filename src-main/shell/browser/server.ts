import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { type WebSocket, WebSocketServer } from "ws";
import { BRIDGE_PATH, ByteSource, type Bytes, type Hello, SECRET_HEADER } from "#bridge/wire.ts";
import type { SchemeHandler } from "../types.ts";
import { hostOfScheme, schemeOfHost } from "./addresses.ts";

const WAITING_PATH = "/.wait";
/** The editor's address may hold a whole project, and browsers take addresses of two megabytes. */
const MOST_HEADER_BYTES = 2 ** 21 + 2 ** 16;

/** What a window takes from its page once the page has shown the secret. */
export interface PageConnection {
  connect(socket: WebSocket): void;
  /** Bytes that a coming message names. */
  keepBytes(name: string, bytes: Uint8Array): void;
  /** Bytes that a sent message has named; each can be taken once. */
  takeBytes(name: string): Bytes | ByteSource | undefined;
}

/**
 * Serves the pages of all schemes on the loopback interface. Any program of this machine can reach it, so it answers
 * only the exact host names, gives out nothing but the application's own files, and takes bridge calls only from
 * connections that know the secret of a window.
 */
export class PageServer {
  private readonly server: Server;
  private readonly sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false });
  private readonly handlers = new Map<string, SchemeHandler>();
  private readonly waiting = new Map<string, { title: string; background: string }>();
  private readonly windows = new Map<string, PageConnection>();

  constructor(private readonly log: (message: string, data?: unknown) => void) {
    this.server = createServer({ maxHeaderSize: MOST_HEADER_BYTES }, (request, response) => {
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
  addWindow(secret: string, connection: PageConnection): () => void {
    this.windows.set(secret, connection);
    return () => this.windows.delete(secret);
  }

  private greet(socket: WebSocket): void {
    // A busy computer may take long to start a page.
    const deadline = setTimeout(() => socket.terminate(), 60_000);
    socket.on("error", () => socket.terminate());
    socket.once("message", (data) => {
      clearTimeout(deadline);
      const connection = this.windows.get(secretOf(String(data)));
      if (connection) connection.connect(socket);
      else socket.terminate();
    });
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const scheme = schemeOfHost(request.headers.host);
    const handler = scheme !== null && this.handlers.get(scheme);
    if (!handler) return void response.writeHead(404).end();
    const url = request.url ?? "/";
    if (url.startsWith(`${WAITING_PATH}?`)) return this.answerWaiting(url.slice(WAITING_PATH.length + 1), response);
    if (url.startsWith(`${BRIDGE_PATH}/`))
      return this.exchangeBytes(url.slice(BRIDGE_PATH.length + 1), request, response);
    const answer = await handler({
      url: `${scheme}://.${url}`,
      method: request.method ?? "GET",
      headers: request.headers,
    });
    response.writeHead(answer.status, answer.headers);
    if (answer.body instanceof Readable) await pipeline(answer.body, response);
    else response.end(answer.body);
  }

  private async exchangeBytes(name: string, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const connection = this.windows.get(String(request.headers[SECRET_HEADER]));
    if (!connection) return void response.writeHead(404).end();
    if (request.method === "PUT") {
      const parts: Buffer[] = [];
      for await (const part of request) parts.push(part);
      connection.keepBytes(name, Buffer.concat(parts));
      response.writeHead(204).end();
      return;
    }
    const bytes = connection.takeBytes(name);
    if (!bytes) return void response.writeHead(404).end();
    response.writeHead(200, { "content-length": bytes.byteLength, "cache-control": "no-store" });
    if (bytes instanceof ByteSource) await pipeline(bytes.read(), response);
    else response.end(bytes instanceof ArrayBuffer ? new Uint8Array(bytes) : bytes);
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

function secretOf(hello: string): string {
  try {
    return (JSON.parse(hello) as Hello).secret;
  } catch {
    return "";
  }
}
