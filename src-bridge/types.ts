/** The operations that the pages of each window may call, and the object `pqHost` that their bridge script gives them. */

import type { ByteSource } from "./wire.ts";

/** Random id of an opened file. It means something only in the window that got it. */
export type FileId = string;

export type Texts = Record<string, string>;

export interface FileContent {
  name: string;
  type: "file" | "url" | "platform" | "sample";
  data: ArrayBuffer;
}

export interface FileChoice {
  id: FileId;
  name: string;
}

export interface Customisations {
  script: string;
  style: string;
}

export type DownloadOutcome = "saved" | "cancelled";

/** Bytes that a file is said to hold from `start` on, with this check sum (CRC-32). */
export interface StoredPiece {
  data: Uint8Array;
  start: number;
  sum: number;
}

export interface WriteStream {
  /**
   * Calls need not wait for each other. The pieces of a list never change: those that stand in the file already need not
   * be sent again.
   */
  write(data: ArrayBuffer | Uint8Array | readonly Uint8Array[]): Promise<void>;
  /** Resolves when the whole file is in place. */
  close(): Promise<void>;
  abort(): Promise<void>;
}

/** Somebody else has changed the file, and the user does not replace it: he saves elsewhere, or not at all. */
export type KeptFile = "elsewhere" | "cancelled";

export interface OpenedStream {
  stream: number;
  /** The file is still as this page has left or read it, so that stretches of it can be taken over. */
  isUntouched: boolean;
}

/** A part of a file, with its check sum (CRC-32). */
export type Stretch = [start: number, size: number, sum: number];

/** What a file gets next: so many of the bytes that come with the parts, or a stretch that the old file holds. */
export type StreamPart = number | Stretch;

/** A project as another window gets it. */
export interface ProjectFile {
  /** With its extension. */
  name: string;
  data: ArrayBuffer | Uint8Array;
  /** Code in its comments that the user was asked about, and whether it may run. */
  judgedCode: readonly (readonly [code: string, isAllowed: boolean])[];
  /** Tells a project from all others until it has a file; from then on it goes by its name. */
  unsavedId: string;
  hasFile: boolean;
}

/** Answered by the main process. In a page every operation gives a promise. */
export interface EditorOperations {
  getInitialFile(): FileId | null;
  getFile(id: FileId): FileContent;
  openedFile(id: FileId | null): void;
  setProjectChanged(flag: boolean): void;
  setStageFullScreen(flag: boolean): void;
  showOpenFilePicker(): FileChoice | null;
  showSaveFilePicker(suggestedName: string): FileChoice | null;
  setLocale(locale: string): Texts;
  openNewWindow(): void;
  openDesktopSettings(): void;
  openPrivacy(): void;
  openAbout(): void;
  /** With a text, the window searches for it. */
  openAddonSettings(search: string | null): void;
  openPackager(): void;
  /** Answers the event "exportProject", which came with this number. Null when it failed. */
  projectExported(request: number, project: ProjectFile | null): void;
  getCustomisations(): Customisations;
  /** How the download of this address ends, which begins right after the call. */
  nextDownload(address: string): DownloadOutcome;
  /** False when the system keeps no secrets; then all windows have it until the application ends. The empty text removes one. */
  putSecret(name: string, secret: string): boolean;
  readSecret(name: string): string | null;
  /** Whether a program of this machine listens on the port. */
  isListening(port: number): boolean;
  /** For each stretch that a file is said to hold, those by which it can be taken over; null when it does not hold it. */
  findStretches(id: FileId, said: Stretch[]): (Stretch[] | null)[];
  openWriteStream(id: FileId): OpenedStream | KeptFile;
  /** Gives the stretches by which the next stream can take over the parts. */
  writeParts(stream: number, bytes: Uint8Array, parts: StreamPart[]): Stretch[];
  closeWriteStream(stream: number): void;
  abortWriteStream(stream: number): void;
  mediaRefused(kind: "audio" | "video"): void;
}

export type Settings = {
  locale: string;
  lastFolder: string;
  graphicsAcceleration: boolean;
  updateChecker: "stable" | "unstable" | "security" | "never";
  ignoredUpdate: string;
  richPresence: boolean;
  dataVersion: number;
};

/** Settings that the user changes in the desktop settings window. */
export type UserSettings = Pick<Settings, "graphicsAcceleration" | "updateChecker">;

export interface AddonsOperations {
  /** Asks for a place. Rejects when the file could not be written; a user who wants none is no failure. */
  exportSettings(text: string): void;
}

export interface PackagerOperations {
  /** The project of the editor window that opened the packager, as it is now. */
  importProject(): ProjectFile;
}

export interface DesktopSettingsOperations {
  /** Without updates there is nothing to be told of. */
  getSettings(): UserSettings & { hasUpdates: boolean };
  setSetting(name: keyof UserSettings, value: unknown): void;
  openDataFolder(): void;
  restart(): void;
}

export interface AboutOperations {
  getInfo(): { version: string; distribution: string; platform: string; browser: string };
}

export interface UpdateOperations {
  getInfo(): { current: string; latest: string; unsafe: boolean };
  download(): void;
  ignore(): void;
  later(): void;
}

export interface SecurityPromptOperations {
  getRequest(): { kind: "read-clipboard" | "notifications"; text: string };
  answer(allowed: boolean): void;
}

export interface FileAccessOperations {
  getInfo(): { path: string; distribution: string };
}

export interface DataPreviewOperations {
  getAddress(): string;
}

/** What the migration page does in one step: the function of this name in `migrate/steps.js`. */
export interface MigrationStep {
  name: string;
  version: number;
}

export interface MigrateOperations {
  getStep(): MigrationStep;
  finished(error: string | null): void;
}

/** The same operations as a page sees them. */
export type Remote<Operations> = {
  readonly [Name in keyof Operations]: Operations[Name] extends (...args: infer Args) => infer Result
    ? (...args: Args) => Promise<Result>
    : never;
};

/** What the main process gives for it: the page gets what is read meanwhile as a whole. */
type Sent<Result> = {
  [Member in keyof Result]: Result[Member] extends ArrayBuffer ? Result[Member] | ByteSource : Result[Member];
};

/** The same operations as the main process answers them. */
export type Handlers<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (...args: infer Args) => infer Result
    ? (...args: Args) => Sent<Result> | Promise<Sent<Result>>
    : never;
};

type StreamOperation =
  | "findStretches"
  | "openWriteStream"
  | "writeParts"
  | "closeWriteStream"
  | "abortWriteStream"
  | "mediaRefused"
  | "projectExported";

/** What the page of each kind of window may call. Its bridge script names the same operations. */
export interface PageOperations {
  about: AboutOperations;
  addons: AddonsOperations;
  "data-preview": DataPreviewOperations;
  "desktop-settings": DesktopSettingsOperations;
  dialog: Record<"answer" | "choose" | "createFolder" | "listFolder", unknown>;
  documentation: {};
  editor: Omit<EditorOperations, StreamOperation>;
  "file-access": FileAccessOperations;
  migrate: MigrateOperations;
  packager: {};
  privacy: {};
  "security-prompt": SecurityPromptOperations;
  update: UpdateOperations;
}

/** `pqHost` in the page of the add-on settings. */
export interface AddonsHost extends Remote<AddonsOperations> {
  readonly kind: "addons";
}

/** `pqHost` in the packager's page. */
export interface PackagerHost {
  readonly kind: "packager";
  /** Of the code host: the account, and where it is asked. The token is a word that the application replaces on the way. */
  readonly environment: { readonly githubUser: string; readonly githubToken: string; readonly githubApi: string };
  /** Shows an empty page of another origin, which waits for what it is to show. */
  openPreview(title: string): Window | null;
}

/** `pqHost` in the editor page. */
export interface EditorHost extends Remote<PageOperations["editor"]> {
  readonly kind: "editor";
  /** Returns the function that removes the listener. */
  onEvent(name: string, listener: (...args: unknown[]) => void): () => void;
  readonly isInitiallyFullScreen: boolean;
  /** Where windows of several people find each other; see the product's addresses. */
  readonly collaborationServer: string | null;
  /** How other windows get this one's project. */
  setProjectExporter(exporter: () => Promise<ProjectFile>): void;
  /** Finds out which of the pieces the file really holds. They need not be sent when it is written. */
  findPieces(id: FileId, said: readonly StoredPiece[]): Promise<void>;
  /** Rejects when the file cannot be written to. */
  startWriteStream(id: FileId): Promise<WriteStream | KeptFile>;
}
