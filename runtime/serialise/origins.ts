/** Bytes as an archive holds them from `start` on, and the check sum that it gives for them. */
export interface Origin {
  data: Uint8Array;
  start: number;
  sum: number;
}

const origins = new WeakMap<Uint8Array, Origin>();

export const setOrigin = (data: Uint8Array, start: number, sum: number): void =>
  void origins.set(data, { data, start, sum });

/** Where the bytes came from, for those that came out of an archive. It is told once. */
export function takeOrigins(all: readonly Uint8Array[]): Origin[] {
  const found = all.flatMap((data) => origins.get(data) ?? []);
  for (const { data } of found) origins.delete(data);
  return found;
}
