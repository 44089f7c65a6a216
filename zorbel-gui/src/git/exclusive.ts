// One thing at a time happens to the repository. The git window may be closed and opened again while an operation goes on,
// and another project may be opened.

let last: Promise<unknown> = Promise.resolve();
let requests = new AbortController();

let unpackHistory: (() => Promise<unknown>) | null = null;

/** What the next one to need the repository has to do first; never rejects. */
export function unpackLater(work: typeof unpackHistory): void {
  unpackHistory = work;
}

/** Does the work when all that was asked for before is done. */
export function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const done = last.then(work);
  last = done.catch(() => {});
  return done;
}

/** The same for work with the repository. */
export const exclusively = <T>(work: () => Promise<T>): Promise<T> =>
  inTurn(async () => {
    const unpack = unpackHistory;
    unpackHistory = null;
    await unpack?.();
    return work();
  });

/** Ends with the operation, however long a server would take. */
export const requestSignal = (): AbortSignal => requests.signal;

export function endRequests(): void {
  requests.abort();
  requests = new AbortController();
}

/** Waits for a server. Meanwhile others may use the repository, so whoever goes on with it must look at it again. */
export async function awaitServer<T>(work: () => Promise<T>): Promise<T> {
  const signal = requestSignal();
  const answer = await work();
  if (signal.aborted) throw new Error("Another project was opened meanwhile");
  return answer;
}
