/**
 * Where a file of JSON holds a value that most readers can do without, such as a project's history: it is packed by itself,
 * so that they can pass over it. The archive's directory tells them in a field of its own, which other programs ignore.
 */
export interface Aside {
  /** Where it begins in the text, and how long it is there. */
  at: number;
  size: number;
  /** Check sum of its text. */
  crc: number;
  /** The same for the packed file. */
  packedAt: number;
  packedSize: number;
  sum: number;
}

/** Fields are told apart by such a number. */
const ID = 0x6b61;
const members = ["at", "size", "crc", "packedAt", "packedSize", "sum"] as const;

export function asideField(aside: Aside): Uint8Array {
  const view = new DataView(new ArrayBuffer(4 + 4 * members.length));
  view.setUint16(0, ID, true);
  view.setUint16(2, 4 * members.length, true);
  for (const [i, member] of members.entries()) view.setUint32(4 + 4 * i, aside[member], true);
  return new Uint8Array(view.buffer);
}

/** Finds it among the additional fields of a file. */
export function readAside(fields: Uint8Array): Aside | undefined {
  const view = new DataView(fields.buffer, fields.byteOffset, fields.length);
  for (let at = 0; at + 4 <= fields.length; at += 4 + view.getUint16(at + 2, true)) {
    if (view.getUint16(at, true) !== ID || at + 4 + 4 * members.length > fields.length) continue;
    const values = members.map((member, i) => [member, view.getUint32(at + 4 + 4 * i, true)]);
    return Object.fromEntries(values) as Aside;
  }
  return undefined;
}
