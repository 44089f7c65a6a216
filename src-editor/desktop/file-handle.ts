import type { FileId, WriteStream } from "#bridge/types.ts";
import { KeptFileError } from "#gui/lib/project/kept-file-error.ts";
import type { ProjectSource } from "#gui/reducers/pq.ts";
import { host } from "../host.ts";

/** A file of this computer that the user has chosen. It stays good while the window lives, reloads included. */
export class WrappedFileHandle {
  constructor(
    readonly id: FileId,
    /** With its extension. */
    readonly name: string,
  ) {}

  /** A large file would take seconds to read and to be put into one of the page's own. */
  async getFile(): Promise<ProjectSource> {
    return { name: this.name, arrayBuffer: async () => (await host.getFile(this.id)).data };
  }

  async createWritable(): Promise<WrappedFileWritable> {
    return new WrappedFileWritable(this.id);
  }
}

/** The file changes only when `close` has finished. A problem with opening it is reported by the first call. */
export class WrappedFileWritable {
  private readonly stream: Promise<WriteStream>;

  constructor(id: FileId) {
    this.stream = host.startWriteStream(id).then((stream) => {
      if (typeof stream === "string") throw new KeptFileError(stream);
      return stream;
    });
    this.stream.catch(() => {});
  }

  async write(data: Blob | ArrayBuffer | Uint8Array | readonly Uint8Array[]): Promise<void> {
    if (data instanceof Blob) throw new Error("Should never receive a Blob here.");
    await (await this.stream).write(data);
  }

  async close(): Promise<void> {
    await (await this.stream).close();
  }

  async abort(): Promise<void> {
    const stream = await this.stream.catch(() => null);
    await stream?.abort();
  }
}

function nothingSelected(): Error {
  const error = new Error("No file selected");
  error.name = "AbortError";
  return error;
}

export async function showOpenFilePicker(): Promise<WrappedFileHandle[]> {
  const choice = await host.showOpenFilePicker();
  if (!choice) throw nothingSelected();
  return [new WrappedFileHandle(choice.id, choice.name)];
}

export async function showSaveFilePicker(options?: { suggestedName?: string }): Promise<WrappedFileHandle> {
  const choice = await host.showSaveFilePicker(options?.suggestedName ?? "");
  if (!choice) throw nothingSelected();
  return new WrappedFileHandle(choice.id, choice.name);
}
