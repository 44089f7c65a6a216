/** How long a server may take to tell what it offers, in milliseconds. */
const PATIENCE = 15_000;

/** Asks a server on which something else waits, be it another gallery or the user. */
export const request = (address: string, patience = PATIENCE): Promise<Response> =>
  fetch(address, { signal: AbortSignal.timeout(patience) });
