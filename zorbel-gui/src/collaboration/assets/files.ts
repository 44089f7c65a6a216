import type { AssetLike } from "#runtime/model/records.ts";
import { assetTypeOf, splitFileName } from "#runtime/serialise/assets.ts";
import { Asset, nameByContent, toBytes } from "#runtime/storage/asset.ts";
import type { Bytes } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";

/** How long a file is waited for, in milliseconds. */
const LONGEST_WAIT = 15_000;

/** As projects name their files: what the content is called, and its format. */
export const isFileName = (value: unknown): value is string =>
  typeof value === "string" && /^[\w-]{1,100}\.\w{1,10}$/.test(value);

/** The files of costumes, sounds and fonts. Edits leave out what the project has, so a member may have to ask for one. */
export class Files {
  readonly #wanted = new Map<string, { answer: Promise<Bytes | null>; settle(data: Bytes | null): void }>();

  constructor(private readonly collaboration: Collaboration) {
    const { events, room } = collaboration;
    // What was asked or answered over a lost connection is lost as well, and all other edits wait for it.
    events.on("join-approved", () => {
      for (const name of this.#wanted.keys()) room.send("file-request", { name });
    });
    // The edits of the next room would wait for it.
    events.on("disconnected", () => {
      for (const { settle } of this.#wanted.values()) settle(null);
    });
    room.handle("file-request", ({ name }, from) => {
      // Of the open project alone: the storage may hold more than the others are to see.
      room.send("file-data", { name, data: this.#findInProject(name)?.data ?? null }, from);
    });
    room.handle("file-data", ({ name, data }) => this.#wanted.get(name)?.settle(data));
  }

  #findInProject(name: string): AssetLike | undefined {
    return this.collaboration.vm.assets.find(({ assetId, dataFormat }) => name === `${assetId}.${dataFormat}`);
  }

  /** From what came along, else from the project, else from the host. Null when nobody has it. */
  async find(name: string, given: unknown): Promise<AssetLike | null> {
    const known = this.#findInProject(name);
    if (known) return known;
    const data = isBytes(given) ? given : await this.#ask(name);
    if (!data) return null;
    const { id, format } = splitFileName(name);
    const asset = await this.take(format, data);
    // Files of old projects may have another name. The storage must not know them by it, or anybody could replace its files.
    return asset.assetId === id ? asset : new Asset(assetTypeOf(format), format, asset.data, id);
  }

  /**
   * The same, or what stands in for a file that nobody here has. It is not looked for elsewhere, since the edits that
   * follow would wait for the answer. Whoever has it gives it to the host soon (`parts.ts`).
   */
  async findOrStandIn(name: string, given: unknown): Promise<AssetLike | null> {
    return (await this.find(name, given)) ?? this.standIn(name);
  }

  standIn(name: string): AssetLike | null {
    return this.collaboration.vm.storage?.getDefaultAsset(assetTypeOf(splitFileName(name).format)) ?? null;
  }

  /** Makes an asset of bytes from outside, named by its content. */
  async take(format: string, given: Bytes | ArrayBuffer | string): Promise<AssetLike> {
    const data = toBytes(given);
    const type = assetTypeOf(format);
    await nameByContent(data);
    return this.collaboration.vm.storage?.createAsset(type, format, data, null, true) ?? new Asset(type, format, data);
  }

  /** The host has carried out before what is carried out here, so it answers at once. */
  #ask(name: string): Promise<Bytes | null> {
    const { room } = this.collaboration;
    if (room.isHost || !room.isMember) return Promise.resolve(null);
    const asked = this.#wanted.get(name);
    if (asked) return asked.answer;
    let settle!: (data: Bytes | null) => void;
    const answer = new Promise<Bytes | null>((resolve) => {
      settle = (data) => {
        clearTimeout(timer);
        this.#wanted.delete(name);
        resolve(isBytes(data) ? data : null);
      };
    });
    const timer = setTimeout(() => settle(null), LONGEST_WAIT);
    this.#wanted.set(name, { answer, settle });
    room.send("file-request", { name });
    return answer;
  }
}

const isBytes = (value: unknown): value is Bytes =>
  value instanceof Uint8Array || value instanceof ArrayBuffer || (Array.isArray(value) && value.length > 0);
