/*
 * Drives one browser window over DevTools and talks with its page over a WebSocket bridge. The
 * constructor registers the secret and the built-in operations; prepare() must follow before the
 * window is moved, closed on request or reloaded, and showPage() then loads the real address.
 * Calls from the page are unpacked, handed to the handler of their operation and answered on the
 * same socket. Large byte arrays travel apart from the messages, which only name them, and wait in
 * two maps until they are taken.
 */
import { randomBytes } from "node:crypto";
import { EventEmitter } from "node:events";
import type { WebSocket } from "ws";
import { type Answer, type ByteSource, type Bytes, type Call, CONTENT, pack, unpack } from "#bridge/wire.ts";
import type {
  Bounds,
  Download,
  PageRequest,
  Permission,
  RequestRule,
  ShellWindow,
  Size,
  WindowOptions,
} from "../types.ts";
import { toSchemeAddress, toWebAddress } from "./addresses.ts";
import type { Session } from "./devtools.ts";
import { watchDrops } from "./drops.ts";
import { watchLeaving } from "./leaving.ts";
import { interceptRequests } from "./requests.ts";
import type { PageServer } from "./server.ts";
import { takeSharedBytes } from "./shared-file.ts";

type Handler = (...args: never[]) => unknown;

export interface PageTarget {
  targetId: string;
  session: Session;
  browser: Session;
}

export class BrowserWindow extends EventEmitter implements ShellWindow {
  onWindowOpen: (url: string) => void = () => {};
  /**
   * By default every navigation that the request rules ask about is aborted, and its address goes
   * to onWindowOpen instead.
   */
  onNavigate: (url: string) => boolean = () => false;
  onRequest: ((request: PageRequest) => RequestRule | Promise<RequestRule>) | null = null;
  onRequestHeaders: ShellWindow["onRequestHeaders"] = null;
  /**
   * While this is null, foreign answers are not held back and preflights get no answer of our own.
   */
  onResponse: ShellWindow["onResponse"] = null;
  onPermission: (permission: Permission) => Promise<boolean> = async () => false;
  onDownload: (download: Download) => void = () => {};
  onLeave: () => Promise<boolean> = async () => true;
  onDrop: (paths: string[]) => void = () => {};

  /**
   * Stays the same for the life of the window, so a page that is loaded anew can connect again.
   */
  readonly secret = randomBytes(16).toString("hex");
  isClosed = false;
  lastFocus = Date.now();

  private readonly handlers = new Map<string, Handler>();
  private socket: WebSocket | null = null;
  /** Bytes on their way between the messages that name them. */
  private readonly received = new Map<string, Bytes>();
  /**
   * Filled by transmit() and emptied as the page fetches each entry, or at once when the current
   * socket closes.
   */
  private readonly sent = new Map<string, Bytes | ByteSource>();
  private lastSent = 0;
  private readonly giveBack: (bytes: Bytes) => void;
  private readonly forgetSecret: () => void;
  /**
   * Set by prepare(); requestClose() and reload() fail before that.
   */
  private leaving!: ReturnType<typeof watchLeaving>;
  /**
   * Holds no real id until prepare() has asked the browser, and all calls about bounds depend on
   * it.
   */
  private windowId = 0;

  constructor(
    readonly options: WindowOptions,
    readonly page: PageTarget,
    private readonly server: PageServer,
    readonly isHeadless: boolean,
    private readonly log: (message: string, data?: unknown) => void,
  ) {
    super();
    this.forgetSecret = this.server.addWindow(this.secret, {
      connect: (socket) => this.connect(socket),
      keepBytes: (name, bytes) => this.received.set(name, bytes),
      takeBytes: (name) => take(this.sent, name),
    });
    this.handle("shell.open", (url: string) => this.onWindowOpen(toSchemeAddress(url)));
    this.handle("shell.permission", (permission: Permission) => this.onPermission(permission));
    // Only the height follows the page; the width stays the one from the options.
    this.handle("shell.fit", (height: number) => this.fitContent({ ...this.options.size, height }));
    this.giveBack = takeSharedBytes(this, (name, bytes) => this.received.set(name, bytes));
    this.handle("shell.focus", () => {
      this.lastFocus = Date.now();
      this.emit("focus");
    });
  }

  /** Puts the bridge, the rules and the size in place, then goes from the waiting page to the real one. */
  async prepare(): Promise<void> {
    const { session, browser, targetId } = this.page;
    this.leaving = watchLeaving(this);
    // All of this must be in force before the real page loads. The window id that arrives here is
    // needed by fitContent() below.
    await Promise.all([
      session.send("Page.enable"),
      session.send("Page.addScriptToEvaluateOnNewDocument", { source: this.bridgeScript() }),
      interceptRequests(this),
      watchDrops(this),
      this.isHeadless && session.send("Emulation.setFocusEmulationEnabled", { enabled: true }),
      browser.send("Browser.getWindowForTarget", { targetId }).then(({ windowId }) => (this.windowId = windowId)),
    ]);
    await this.waitingPageLoaded();
    await this.fitContent(this.options.size);
    if (this.options.fullscreen) await this.setFullScreen(true);
  }

  /**
   * Replacing leaves no history entry for the waiting page, whose token the server accepts only
   * once.
   */
  async showPage(address = this.options.address): Promise<void> {
    await this.evaluate(`location.replace(${JSON.stringify(toWebAddress(address))})`);
  }

  /**
   * The browser runs this in every new document, frames included. The condition keeps the secret
   * from embedded frames, from pages of another origin and from the waiting page.
   */
  private bridgeScript(): string {
    const origin = JSON.stringify(new URL(toWebAddress(this.options.address)).origin);
    const values = JSON.stringify({
      secret: this.secret,
      fixedTitle: this.options.fixedTitle ? this.options.title : null,
      values: this.options.values,
    });
    // The secret is an argument, so that no function of the bridge shows it as part of its text.
    return `if (window === window.top && location.origin === ${origin} && location.pathname !== "/.wait") {
(function (pqBridge) {
${this.options.bridge}
})(${values});
}`;
  }

  // Bridge

  handle(operation: string, handler: Handler): void {
    // A second handler for the same operation replaces the first.
    this.handlers.set(operation, handler);
  }

  /**
   * Gives false when no page is connected; the event is then dropped, not kept for later.
   */
  send(event: string, ...args: unknown[]): boolean {
    return this.transmit({ event, args }, this.socket);
  }

  private connect(socket: WebSocket): void {
    // The new socket takes its place before the old one reports its close, so that the old one's
    // close handler leaves the byte maps alone.
    this.socket?.terminate();
    this.socket = socket;
    // Calls begin in the order in which they were sent: one without bytes would else overtake one with them.
    let last: Promise<unknown> = Promise.resolve();
    socket.on("message", async (data) => {
      const taken: Bytes[] = [];
      // Only the unpacking waits its turn. Handlers may overlap, so a quick second call can be
      // answered before a slow first one.
      const unpacking = last.then(() =>
        unpack<Call>(String(data), (name) => {
          // Such a name carries the bytes themselves, one character for each. They are in no map
          // and are not given back.
          if (name.startsWith(CONTENT)) return Buffer.from(name.slice(CONTENT.length), "latin1");
          const bytes = take(this.received, name)!;
          taken.push(bytes);
          return bytes;
        }),
      );
      // A message that cannot be unpacked must not stop those after it; the error itself is still
      // caught below.
      last = unpacking.catch(() => {});
      try {
        // A failing handler already becomes an error answer in answer(), so the catch here is for
        // messages that cannot be unpacked or sent. The socket is passed along so that a late
        // answer never reaches a newer page.
        this.transmit(await this.answer(await unpacking), socket);
      } catch (error) {
        this.log("A message of the page was not understood", String(error));
      }
      // A handler may use them until it has answered.
      taken.forEach(this.giveBack);
    });
    socket.on("close", () => {
      if (this.socket === socket) {
        this.socket = null;
        this.received.clear();
        this.sent.clear();
      }
      this.emit("unloaded");
    });
  }

  private transmit(message: object, socket: WebSocket | null): boolean {
    // The page may have gone meanwhile.
    if (!socket || socket !== this.socket) return false;
    // Bytes get the names "1", "2" and so on, and are stored before the message leaves, so the
    // page can fetch them as soon as it reads it.
    const text = pack<Bytes | ByteSource>(message, (bytes) => {
      const name = String(++this.lastSent);
      this.sent.set(name, bytes);
      return name;
    });
    socket.send(text);
    return true;
  }

  /**
   * Never rejects because of a handler: an unknown operation or a thrown error is logged and goes
   * back under the call's id, reduced to name and message.
   */
  private async answer({ id, operation, args }: Call): Promise<Answer> {
    try {
      const handler = this.handlers.get(operation);
      if (!handler) throw new Error(`This window has no operation ${operation}`);
      return { id, result: await handler(...(args as never[])) };
    } catch (error) {
      const { name, message } = error instanceof Error ? error : new Error(String(error));
      this.log(`${operation} failed`, `${name}: ${message}`);
      return { id, error: { name, message } };
    }
  }

  // Window

  async focus(): Promise<void> {
    await this.page.session.send("Page.bringToFront");
  }

  async close(): Promise<void> {
    if (this.isClosed) return;
    // Listening starts before the request, or a quick close would be missed and the wait would
    // never end. It is handleClosed() that emits the event.
    const closed = new Promise<void>((resolve) => this.once("closed", resolve));
    await this.page.browser.send("Target.closeTarget", { targetId: this.page.targetId }).catch(() => {});
    await closed;
  }

  requestClose(): Promise<boolean> {
    return this.leaving.requestClose();
  }

  async reload(): Promise<void> {
    await this.leaving.reload();
  }

  /**
   * The page sets its own title, so without a connection nothing changes.
   */
  setTitle(text: string): void {
    this.send("shell.title", text);
  }

  async setFullScreen(flag: boolean): Promise<void> {
    const windowState = flag ? "fullscreen" : "normal";
    await this.page.browser.send("Browser.setWindowBounds", { windowId: this.windowId, bounds: { windowState } });
  }

  // The browser's title bar has no place for these two.
  setRepresentedFile(): void {}
  setEdited(): void {}

  async getBounds(): Promise<Bounds> {
    const { bounds } = await this.page.browser.send("Browser.getWindowBounds", { windowId: this.windowId });
    return { x: bounds.left ?? 0, y: bounds.top ?? 0, width: bounds.width ?? 0, height: bounds.height ?? 0 };
  }

  async setBounds({ x, y, width, height }: Partial<Bounds>): Promise<void> {
    const bounds = { left: x, top: y, width, height };
    await this.page.browser.send("Browser.setWindowBounds", { windowId: this.windowId, bounds });
  }

  /** The asked size is that of the content; the frame around it is known only once the window stands. */
  private async fitContent(size: Size): Promise<void> {
    // The promise is kept rather than its result, so the window is measured once even when two
    // calls overlap.
    this.surroundings ??= this.measureSurroundings();
    const { frame, screen } = await this.surroundings;
    // Content of 800 by 600 with a frame of 16 by 88 gives 816 by 688. On a screen of 1920 by 1040
    // that is centred at 552, 176.
    const width = Math.min(size.width + frame.width, screen.width);
    const height = Math.min(size.height + frame.height, screen.height);
    if (this.isHeadless) return this.setBounds({ width, height });
    const around = this.options.over ? await this.options.over.getBounds() : { x: 0, y: 0, ...screen };
    // A window wider than the one it lies over could get a negative place, and is moved to the
    // edge instead.
    const x = Math.max(0, Math.round(around.x + (around.width - width) / 2));
    const y = Math.max(0, Math.round(around.y + (around.height - height) / 2));
    await this.setBounds({ x, y, width, height });
  }

  private surroundings: Promise<{ frame: Size; screen: Size }> | null = null;

  private async measureSurroundings(): Promise<{ frame: Size; screen: Size }> {
    const expression = "[outerWidth - innerWidth, outerHeight - innerHeight, screen.availWidth, screen.availHeight]";
    const [frameWidth, frameHeight, width, height] = (await this.evaluate(expression)) as number[];
    // Without a real screen nothing limits the size.
    const screen = this.isHeadless ? { width: Infinity, height: Infinity } : { width, height };
    return { frame: { width: frameWidth, height: frameHeight }, screen };
  }

  private async evaluate(expression: string): Promise<unknown> {
    const { result } = await this.page.session.send("Runtime.evaluate", { expression, returnByValue: true });
    return result.value;
  }

  /** Until then the window has no final size, and a new address would be lost to the one that is still loading. */
  private async waitingPageLoaded(): Promise<void> {
    for (;;) {
      // Listening begins before the question is asked: a load that ends in between would otherwise
      // go unnoticed. The event may belong to another document, so the loop asks again.
      const loaded = new Promise<void>((resolve) => {
        const stop = this.page.session.on("Page.loadEventFired", () => {
          stop();
          resolve();
        });
      });
      if (await this.evaluate("location.pathname === '/.wait' && document.readyState === 'complete'")) return;
      await loaded;
    }
  }

  /** The browser has closed the window. */
  handleClosed(): void {
    // The secret goes first, so that no late connection finds the window; the event comes last and
    // lets close() resolve.
    this.isClosed = true;
    this.forgetSecret();
    this.socket?.terminate();
    this.socket = null;
    this.emit("closed");
  }
}

/**
 * Removes what it returns, so a name works once and a second try gives undefined.
 */
function take<Kind>(bytes: Map<string, Kind>, name: string): Kind | undefined {
  const found = bytes.get(name);
  bytes.delete(name);
  return found;
}
