import type { Readable } from "node:stream";

/** What the main process asks of the program that shows its windows. Addresses are scheme addresses. */
export interface Shell {
  /** False when another instance runs and has taken over `argv` and `cwd`. */
  lockInstance(argv: string[], cwd: string): Promise<boolean>;
  start(): Promise<void>;
  quit(): Promise<void>;
  /** "second-instance" comes with the other process's `argv` and `cwd`; "exit" when the shell has ended by itself. */
  on(event: "second-instance", listener: (argv: string[], cwd: string) => void): void;
  on(event: "exit", listener: () => void): void;
  /** Answers requests for addresses of a scheme. */
  handleScheme(scheme: string, handler: SchemeHandler): void;
  openWindow(options: WindowOptions): Promise<ShellWindow>;
  /** Resolves to the index of the chosen button. */
  showMessageBox(options: MessageBoxOptions): Promise<number>;
  showOpenDialog(options: { over: ShellWindow; extensions: string[] }): Promise<string | null>;
  /** Asks before it gives the path of an existing file. */
  showSaveDialog(options: SaveDialogOptions): Promise<string | null>;
  /** Told when a disk is full, since downloads need room as well before they go to their places. */
  avoidFullDisk(): Promise<void>;
  /** Grants or denies for every page of a scheme, without a question. */
  setPermission(scheme: string, permission: Permission, allowed: boolean): Promise<void>;
  /** Name and version of the program that shows the windows. */
  readonly description: string;
}

export interface ShellOptions {
  appName: string;
  dataFolder: string;
  /** Folder with the shell's own pages. */
  dialogFolder: string;
  /** Text of the bridge script of the shell's own pages. */
  dialogBridge: string;
  graphicsAcceleration: boolean;
  /** A page may open those of this scheme itself. They get a plain window without a bridge. */
  plainScheme: string;
  /** Texts of the shell's own pages by id, in the language of the moment, and as "direction" how they are read. */
  translate(id: string): string;
  log(message: string, data?: unknown): void;
}

export interface SchemeRequest {
  url: string;
  method: string;
  headers: Record<string, string | string[] | undefined>;
}

export interface SchemeResponse {
  status: number;
  headers?: Record<string, string>;
  body?: string | Uint8Array | Readable;
}

export type SchemeHandler = (request: SchemeRequest) => Promise<SchemeResponse>;

export interface Size {
  width: number;
  height: number;
}

export interface Bounds extends Size {
  x: number;
  y: number;
}

export interface WindowOptions {
  address: string;
  /** Text of the bridge script. It runs before any script of the page, at every load. */
  bridge: string;
  /** Constants that the page has before its first render. */
  values: Record<string, unknown>;
  /** Size of the content. */
  size: Size;
  background: string;
  title: string;
  /** The title stays, whatever the page sets. */
  fixedTitle?: boolean;
  fullscreen?: boolean;
  /** The new window opens centred over this one. */
  over?: ShellWindow | null;
}

export type Permission =
  | "microphone"
  | "camera"
  | "fonts"
  | "persistent-storage"
  | "read-clipboard"
  | "write-clipboard"
  | "notifications"
  | "location";

export interface MessageBoxOptions {
  over?: ShellWindow | null;
  kind: "info" | "question" | "warning" | "error";
  message: string;
  detail?: string;
  buttons: string[];
  defaultId?: number;
  /** Answer when the box is closed without a choice. */
  cancelId?: number;
}

export interface FileType {
  name: string;
  extension: string;
}

export interface SaveDialogOptions {
  over: ShellWindow;
  title: string;
  folder: string;
  fileName: string;
  fileType?: FileType | null;
}

export interface PageRequest {
  url: string;
  method: string;
  /** False when a frame inside the page asks. */
  fromPage: boolean;
}

export type RequestRule = { redirect?: string; cancel?: boolean };

export interface Download {
  url: string;
  fileName: string;
  /** Path of the complete file; rejects when the download failed or was cancelled. */
  finished: Promise<string>;
}

/** Each hook holds one function; a missing hook means the strictest answer. */
export interface ShellWindow {
  onWindowOpen: (url: string) => void;
  /** Whether the window may go to this address. Those of its own page's origin are never asked about. */
  onNavigate: (url: string) => boolean;
  /** Hears of every request but those to the page's own origin. */
  onRequest: ((request: PageRequest) => RequestRule | Promise<RequestRule>) | null;
  onRequestHeaders: ((request: PageRequest, headers: Record<string, string>) => Record<string, string>) | null;
  onResponse: ((request: PageRequest, headers: Record<string, string>) => Record<string, string>) | null;
  onPermission: (permission: Permission) => Promise<boolean>;
  onDownload: (download: Download) => void;
  /** Asked when the page objects to being left. */
  onLeave: () => Promise<boolean>;
  onDrop: (paths: string[]) => void;
  /** "unloaded" comes whenever a page of the window has gone, "closed" once at the end. */
  on(event: "closed" | "unloaded", listener: () => void): void;
  /**
   * Goes to the window's page, or to another one of its origin. A new window shows an empty page until this is called,
   * so that its hooks are in place before any script runs.
   */
  showPage(address?: string): Promise<void>;

  /** Answers calls of the bridge script. Arguments and results may hold bytes. */
  handle(operation: string, handler: (...args: never[]) => unknown): void;
  /** False when there is no page to hear it. */
  send(event: string, ...args: unknown[]): boolean;

  focus(): Promise<void>;
  /** Closes without a question. */
  close(): Promise<void>;
  /** Closes as the user would: the page may object, then `onLeave` decides. False when the window stays. */
  requestClose(): Promise<boolean>;
  reload(): Promise<void>;
  setTitle(text: string): void;
  setFullScreen(flag: boolean): Promise<void>;
  setRepresentedFile(path: string | null): void;
  setEdited(flag: boolean): void;
  getBounds(): Promise<Bounds>;
  setBounds(bounds: Partial<Bounds>): Promise<void>;
}
