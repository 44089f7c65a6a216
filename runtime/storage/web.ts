import { createLogger } from "../util/logger.ts";

export const RequestMetadata = Object.freeze({ ProjectId: "X-Project-ID" });

const log = createLogger("zorbel-storage");
const metadata = new Map<string, string>();

/** The extra headers go out only from pages whose address asks for them. */
function withMetadata(options: RequestInit): RequestInit {
  const wanted = new URLSearchParams(globalThis.location?.search).get("zorbelMetadata") === "1";
  if (!wanted || metadata.size === 0) return options;
  const headers = new Headers(options.headers);
  for (const [name, value] of metadata) headers.set(name, value);
  return { ...options, headers };
}

// Downloads run beside the page, so that reading large bodies never holds up a frame.
const workerSource = `onmessage = async ({ data: { id, address, options } }) => {
  try {
    const response = await fetch(address, options);
    const body = await response.arrayBuffer();
    const { status, statusText } = response;
    postMessage({ id, status, statusText, headers: [...response.headers], body }, [body]);
  } catch (error) {
    postMessage({ id, error: String(error && error.message || error) });
  }
};`;

type Answer = {
  id: number;
  error?: string;
  status: number;
  statusText: string;
  headers: [string, string][];
  body: ArrayBuffer;
};
type Waiting = { resolve: (response: Response) => void; reject: (error: Error) => void; retry: () => void };

/**
 * In milliseconds. A worker with so little to do seldom collects its garbage, and each download leaves some 30 kB of the
 * browser's own: so it ends when it has rested for so long, and the next download starts another one.
 */
const LONGEST_REST = 5000;

class FetchWorker {
  readonly #address = URL.createObjectURL(new Blob([workerSource], { type: "text/javascript" }));
  readonly #worker = new Worker(this.#address);
  readonly #waiting = new Map<number, Waiting>();
  #lastId = 0;
  #rest: ReturnType<typeof setTimeout> | undefined;
  failed = false;

  constructor(private readonly ended: () => void) {
    this.#worker.onmessage = ({ data }: MessageEvent<Answer>) => this.#answer(data);
    // The page may forbid such workers; then everything that waits is fetched in place.
    this.#worker.onerror = () => {
      this.failed = true;
      log.warn("the fetch worker could not start, fetching in the page");
      for (const { retry } of this.#waiting.values()) retry();
      this.#waiting.clear();
    };
  }

  fetch(address: string, options: RequestInit): Promise<Response> {
    clearTimeout(this.#rest);
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      const retry = () => fetch(address, options).then(resolve, reject);
      this.#waiting.set(id, { resolve, reject, retry });
      // A worker made from text has no address of its own to resolve a relative one against.
      const absolute = new URL(address, globalThis.location?.href).href;
      const headers = options.headers ? [...new Headers(options.headers)] : undefined;
      this.#worker.postMessage({ id, address: absolute, options: { ...options, headers } });
    });
  }

  #answer({ id, error, status, statusText, headers, body }: Answer): void {
    const waiting = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (this.#waiting.size === 0) this.#rest = setTimeout(() => this.#end(), LONGEST_REST);
    if (error !== undefined) {
      waiting?.reject(new TypeError(error));
      return;
    }
    const empty = status === 204 || status === 205 || status === 304;
    waiting?.resolve(new Response(empty ? null : body, { status, statusText, headers }));
  }

  #end(): void {
    this.#worker.terminate();
    URL.revokeObjectURL(this.#address);
    this.ended();
  }
}

let worker: FetchWorker | undefined;

async function zorbelFetchRequest(address: string, options: RequestInit = {}): Promise<Response> {
  const request = withMetadata(options);
  // A signal or a stream cannot be sent to a worker.
  const sendable = !request.signal && !(request.body instanceof ReadableStream);
  if (sendable && typeof Worker === "function" && typeof URL.createObjectURL === "function") {
    worker ??= new FetchWorker(() => {
      worker = undefined;
    });
    if (!worker.failed) return worker.fetch(address, request);
  }
  return fetch(address, request);
}

/** All requests of the storage go through this. Status 404 says that a store does not have the asset. */
export const zorbelFetch = Object.assign(zorbelFetchRequest, {
  setMetadata(name: string, value: unknown): void {
    metadata.set(name, String(value));
  },
  unsetMetadata(name: string): void {
    metadata.delete(name);
  },
});
