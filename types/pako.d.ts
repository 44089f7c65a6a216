// Only what is used: it tells where packed data ends, which the platform's own streams do not.
declare module "pako" {
  export class Inflate {
    constructor(options?: { chunkSize?: number });
    /** Of the last piece that was pushed. */
    readonly strm: { avail_in: number };
    readonly ended: boolean;
    readonly err: number;
    onData: (part: Uint8Array) => void;
    push(data: Uint8Array, isLast: boolean): boolean;
  }
}
