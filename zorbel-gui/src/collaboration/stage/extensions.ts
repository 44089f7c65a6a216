import type { ExtensionRecord } from "#runtime/extensions/records.ts";
import { bringBuiltinsBack, dropExtension, namedExtensions, setExtensions } from "#runtime/serialise/extensions.ts";
import { addExtensions, noExtensions } from "#runtime/serialise/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Appliers } from "../assets/appliers.ts";
import type { AssetContext } from "../assets/context.ts";
import { stepsBetween } from "../assets/steps.ts";
import type { PartKind } from "../edits/parts.ts";
import type { Edit, EditPayloads } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";

const idsOf = ({ runtime }: VirtualMachine): string[] => runtime._blockInfo.map(({ id }: ExtensionRecord) => id);

const isText = (value: unknown): value is string => typeof value === "string" && value !== "";
const isTexts = (value: unknown): value is string[] => Array.isArray(value) && value.every(isText);

/** Whoever was refused so often is not listened to any more: each wish puts a question in the user's way. */
const MOST_REFUSALS = 3;

/** What an edit brings: opcodes of new blocks, and of those whose value it shows on the stage. */
function opcodesIn({ type, payload }: Edit): string[] {
  if (type === "block-event") {
    const xml = [payload.event, ...(payload.more ?? [])].map((event) => event.xml ?? "").join("");
    return Array.from(xml.matchAll(/ type="([^"]+)"/g), ([, opcode]) => opcode!);
  }
  const isSprite = type === "asset-event" && payload.kind === "sprite-create";
  const values = isSprite ? payload.jsonData.blocks : type === "setting-change" && Object.fromEntries(payload.entries);
  return Object.values(values || {}).flatMap((value) => (value as { opcode?: string } | null)?.opcode ?? []);
}

/** Extensions come and go with the room. Foreign code still runs only where the user of that window lets it. */
class RoomExtensions {
  #known: string[];
  #addresses: Record<string, string>;
  /** Those that a guest has brought along. They are his alone, unless the others have them too or his scripts use them. */
  #own = new Set<string>();
  /** Asked for by others, so nobody has to be told when they are there. */
  readonly #wanted = new Set<string>();
  /** Addresses that this user does not want here. */
  readonly #refused = new Set<string>();
  readonly #refusals = new Map<string, number>();
  /** One question after the other. */
  #lastQuestion: Promise<unknown> = Promise.resolve();

  constructor(private readonly collaboration: Collaboration) {
    const { edits, events, room, vm } = collaboration;
    this.#known = idsOf(vm);
    this.#addresses = vm.extensionManager.getExtensionURLs();
    events.on("room-created", () => this.#own.clear());
    events.on("join-approved", () => {
      // After a lost connection nothing is new.
      if (room.project === "") this.#own = new Set(idsOf(vm));
    });
    vm.runtime.on("TOOLBOX_EXTENSIONS_NEED_UPDATE", () => this.#tell());
    edits.watch((edit) => {
      const opcodes = opcodesIn(edit);
      if (room.isHost) this.#bringBack(edit, opcodes);
      if (edit.payload.eventOrigin !== room.id) return;
      for (const id of this.#own) {
        if (!opcodes.some((opcode) => opcode.startsWith(`${id}_`))) continue;
        this.#own.delete(id);
        this.#share(id);
      }
    });
    edits.register("extension-load", (payload, origin) => {
      // The user may be asked first, and the edits that follow do not wait for the answer.
      void this.load(payload, origin).catch((error) =>
        console.error("[Collab] Unhandled extension load error:", error),
      );
    });
  }

  #tell(): void {
    const { edits, vm } = this.collaboration;
    const now = idsOf(vm);
    const steps = stepsBetween(this.#known, now);
    this.#known = now;
    const former = this.#addresses;
    const addresses = vm.extensionManager.getExtensionURLs();
    this.#addresses = addresses;
    for (const { act, item } of steps) if (act === "delete") this.#own.delete(item);
    if (edits.isApplying) return;
    for (const step of steps) {
      const { act, item: extensionId } = step;
      if (act === "delete") {
        dropExtension(vm.runtime, extensionId);
        edits.publish("asset-event", { kind: "extension-remove", extensionId });
      } else if (act === "reorder") {
        edits.publish("asset-event", { kind: "extension-reorder", extensionId, newIndex: step.newIndex });
      } else if (!this.#wanted.delete(extensionId)) this.#share(extensionId);
    }
    for (const [id, address] of Object.entries(addresses)) {
      const isUpdate = former[id] !== undefined && former[id] !== address && !this.#own.has(id);
      if (isUpdate && !this.#wanted.delete(id)) this.#share(id, { isUpdate });
    }
  }

  /** Nobody takes away what is in use, but somebody else may have begun to use it in the same moment. */
  #bringBack({ type, payload }: Edit, opcodes: string[]): void {
    const { runtime } = this.collaboration.vm;
    const isRemoval = type === "asset-event" && payload.kind === "extension-remove";
    const used = isRemoval ? runtime.targets.flatMap(({ blocks }) => Object.values(blocks._blocks)) : [];
    bringBuiltinsBack(runtime, [...opcodes, ...used.map(({ opcode }) => opcode)]);
  }

  #share(extensionId: string, how: { isUpdate?: true } = {}): void {
    const { edits } = this.collaboration;
    const extensionURL = this.#addresses[extensionId];
    const source = extensionURL ? { extensionURL } : { isBuiltin: true as const };
    edits.publish("extension-load", { extensionId, ...source, ...how, timestamp: Date.now() });
  }

  /** Those that all have. Whether foreign ones run is for each user to say. */
  get palette(): string[] {
    const { vm } = this.collaboration;
    return idsOf(vm).filter((id) => vm.extensionManager.isBuiltinExtension(id) && !this.#own.has(id));
  }

  set palette(wanted: readonly string[]) {
    const manager = this.collaboration.vm.extensionManager;
    for (const id of this.palette) if (!wanted.includes(id)) manager.removeExtension(id);
    for (const extensionId of wanted) if (manager.isBuiltinExtension(extensionId)) void this.load({ extensionId });
    manager.arrangeExtensions(wanted);
  }

  #isLetIn(url: string, origin: string): Promise<boolean> {
    const answer = this.#lastQuestion.then(async () => {
      const refusals = this.#refusals.get(origin) ?? 0;
      if (this.#refused.has(url) || refusals >= MOST_REFUSALS) return false;
      const { securityManager } = this.collaboration.vm.extensionManager;
      if ((await securityManager.canLoadExtensionFromProject(url)) === true) return true;
      this.#refused.add(url);
      this.#refusals.set(origin, refusals + 1);
      return false;
    });
    this.#lastQuestion = answer.catch(() => {});
    return answer;
  }

  async load(
    { extensionId, extensionURL, isUpdate }: Omit<EditPayloads["extension-load"], "timestamp">,
    origin = "",
  ): Promise<void> {
    const { edits, vm } = this.collaboration;
    const manager = vm.extensionManager;
    if (isText(extensionId)) {
      this.#own.delete(extensionId);
      const isOther = isUpdate && manager.getExtensionURLs()[extensionId] !== extensionURL;
      if (manager.isExtensionLoaded(extensionId) && !isOther) return;
      if (manager.isBuiltinExtension(extensionId)) {
        edits.quietly(() => manager.loadExtensionIdSync(extensionId));
        return;
      }
    }
    if (!isText(extensionURL) || this.#refused.has(extensionURL)) return;
    if (isText(extensionId)) {
      // Saved projects lead to it, whether it is let in here or not.
      addExtensions(vm.runtime, { ...noExtensions(), urls: new Map([[extensionId, extensionURL]]) });
      this.#wanted.add(extensionId);
    }
    let isThere = false;
    try {
      if (!(await this.#isLetIn(extensionURL, origin))) return;
      await manager.loadExtensionURL(extensionURL, { refused: { count: 0 } });
      isThere = true;
    } finally {
      // Should the user load it himself later, that is news for the others.
      if (!isThere && isText(extensionId)) this.#wanted.delete(extensionId);
    }
  }
}

const part = (extensions: RoomExtensions): PartKind => ({
  name: "extensions",
  list: () => [""],
  read: (vm) => ({ ...namedExtensions(vm.runtime), palette: extensions.palette }),
  write(vm, _key, state) {
    const { ids, urls, palette } = (state ?? {}) as Partial<ReturnType<typeof namedExtensions> & { palette: string[] }>;
    if (!isTexts(ids) || !isTexts(palette) || typeof urls !== "object") return;
    const missing = ids.filter((id) => !vm.extensionManager.isExtensionLoaded(id));
    const addresses = Object.entries(urls).filter(([, url]) => isText(url));
    setExtensions(vm.runtime, { ids: new Set(ids), urls: new Map(addresses), missing: new Set(missing) });
    for (const extensionId of missing) {
      void extensions.load({ extensionId, extensionURL: urls[extensionId] }).catch(() => {});
    }
    extensions.palette = palette;
  },
});

export function installExtensions(collaboration: Collaboration): void {
  collaboration.parts.push(part(new RoomExtensions(collaboration)));
}

export const extensionAppliers: Appliers<"extension-remove" | "extension-reorder"> = {
  "extension-remove"({ extensionId }, { vm, change }: AssetContext) {
    change(() => dropExtension(vm.runtime, extensionId));
  },
  "extension-reorder"({ extensionId, newIndex }, { vm, change }: AssetContext) {
    const index = idsOf(vm).indexOf(extensionId);
    if (index < 0) console.warn("[Asset Event] Could not find extension to reorder:", extensionId);
    else if (Number.isInteger(newIndex)) change(() => vm.extensionManager.reorderExtension(index, newIndex));
  },
};
