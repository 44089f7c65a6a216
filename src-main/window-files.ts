import type { FileId, KeptFile, OpenedStream, StreamPart, Stretch } from "#bridge/types.ts";
import { findStretches, type KnownFile, openWriteStream, type WriteStream } from "./atomic-write.ts";
import { translate } from "./l10n/index.ts";
import { type OpenedFile, readOpenedFile } from "./opened-files.ts";
import { isPathRefused } from "./save-guard.ts";

/** What the user wants when a file holds something that his window has neither read nor written. */
export type ForeignFileWish = KeptFile | "replace";

/** The files of one window, which its pages read and write by their ids. Other windows cannot use these. */
export class WindowFiles {
  private readonly files = new Map<FileId, OpenedFile>();
  /** The files as pages of this window know them. */
  private readonly known = new Map<FileId, KnownFile>();
  private readonly streams = new Map<number, WriteStream>();
  private lastStream = 0;
  private readonly questions = new Map<FileId, Promise<ForeignFileWish>>();
  /** How many pages have gone: the window shows another one after each reload. */
  private leftPages = 0;

  constructor(private readonly askAboutForeign: (name: string) => Promise<ForeignFileWish>) {}

  add(file: OpenedFile): FileId {
    this.files.set(file.id, file);
    return file.id;
  }

  get(id: FileId): OpenedFile {
    const file = this.files.get(id);
    if (!file) throw new Error("This window has no such file");
    return file;
  }

  async read(id: FileId) {
    this.known.delete(id);
    return readOpenedFile(this.get(id), (version) => this.known.set(id, { version }));
  }

  async findStretches(id: FileId, said: Stretch[]) {
    const file = this.get(id);
    const version = this.known.get(id)?.version;
    return file.type === "file" && version ? findStretches(file.path, version, said) : said.map(() => null);
  }

  async openStream(id: FileId): Promise<OpenedStream | KeptFile> {
    const file = this.get(id);
    if (file.type !== "file") throw new Error(`${file.name} cannot be saved to where it came from`);
    if (isPathRefused(file.path)) throw new Error(translate("file-dialog.refused"));
    const { leftPages } = this;
    const known = this.known.get(id) ?? {};
    this.known.set(id, known);
    let stream = await openWriteStream(file.path, known);
    if (stream.isForeign) {
      // Nobody else is to wait for the answer.
      await stream.abort();
      const wish = await this.wishFor(file);
      if (wish !== "replace") return wish;
      known.version = undefined;
      stream = await openWriteStream(file.path, known);
    }
    if (leftPages !== this.leftPages) {
      // Nobody would ever finish it, and all other windows would wait for that.
      await stream.abort();
      throw new Error("The window has closed");
    }
    this.streams.set(++this.lastStream, stream);
    return { stream: this.lastStream, isUntouched: stream.isUntouched };
  }

  /** Whoever saves again before the user has answered gets the same answer. */
  private wishFor({ id, name }: OpenedFile): Promise<ForeignFileWish> {
    const question = this.questions.get(id) ?? this.askAboutForeign(name).finally(() => this.questions.delete(id));
    this.questions.set(id, question);
    return question;
  }

  private stream(id: number): WriteStream {
    const stream = this.streams.get(id);
    if (!stream) throw new Error("The file is not open for writing");
    return stream;
  }

  async write(stream: number, bytes: Uint8Array, parts?: readonly StreamPart[]): Promise<Stretch[]> {
    return this.stream(stream).write(bytes, parts);
  }

  async closeStream(stream: number): Promise<void> {
    await this.stream(stream).close();
    this.streams.delete(stream);
  }

  async abortStream(stream: number): Promise<void> {
    await this.streams.get(stream)?.abort();
    this.streams.delete(stream);
  }

  /** A page that has gone can no longer finish its files. */
  leavePage(): void {
    this.leftPages++;
    for (const stream of this.streams.values()) void stream.abort();
    this.streams.clear();
  }
}
