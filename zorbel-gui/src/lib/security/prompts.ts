import type { ChangeEvent } from "react";
import type { Asker } from "#runtime/extensions/security-manager.ts";

interface Address {
  url: string;
}

interface Sandboxing {
  unsandboxed: boolean;
  /** Present when the user may choose. */
  onChangeUnsandboxed?: (event: ChangeEvent<HTMLInputElement>) => void;
}

/** What each kind of question tells the user about. */
export interface SecurityPromptData {
  LoadExtension: Address & Sandboxing;
  /** Several that a project brings. */
  LoadExtensions: Sandboxing & {
    urls: readonly string[];
    unwanted: ReadonlySet<string>;
    onChoose: (url: string, isWanted: boolean) => void;
  };
  /** Texts that stand in comments of the project. */
  RunCode: { code: readonly string[] };
  Fetch: Address;
  OpenWindow: Address;
  Redirect: Address;
  RecordAudio: object;
  RecordVideo: object;
  ReadClipboard: object;
  Notify: object;
  Geolocate: object;
  Embed: Address;
  /** `name`: the file name that the extension asks for. */
  Download: Address & { name: string };
}
export type SecurityPromptType = keyof SecurityPromptData;

export interface OpenPrompt {
  /** Each prompt has its own, so that a dialog never turns into the next one under the user's hand. */
  number: number;
  type: SecurityPromptType;
  data: SecurityPromptData[SecurityPromptType];
  answer: (isAllowed: boolean) => void;
}

export interface ModalLock {
  /** Asks, gives the lock on, and says whether the user allows it. */
  showModal<Type extends SecurityPromptType>(type: Type, data: SecurityPromptData[Type]): Promise<boolean>;
  releaseLock(): void;
}

/** Whoever was refused so often is not listened to any more: each wish puts a question in the user's way. */
const MOST_REFUSALS = 3;

export const isHeard = ({ refused, signal }: Asker): boolean => refused.count < MOST_REFUSALS && !signal?.aborted;

/** The one question that is open. Whoever wants to ask waits for his turn. */
export class SecurityPrompts {
  #open: OpenPrompt | null = null;
  #count = 0;
  #isLocked = false;
  readonly #waiting: (() => void)[] = [];
  readonly #listeners = new Set<() => void>();

  readonly get = (): OpenPrompt | null => this.#open;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #show(prompt: OpenPrompt | null): void {
    this.#open = prompt;
    for (const listener of this.#listeners) listener();
  }

  /** Null for those who are not listened to any more, or gone before their turn came. */
  async acquireModalLock(asker?: Asker): Promise<ModalLock | null> {
    if (asker && !isHeard(asker)) return null;
    if (this.#isLocked) await new Promise<void>((resolve) => this.#waiting.push(resolve));
    this.#isLocked = true;
    const releaseLock = () => {
      const next = this.#waiting.shift();
      // The dialog stays until the next one takes its place, instead of flickering.
      if (next) return next();
      this.#isLocked = false;
      this.#show(null);
    };
    if (asker && !isHeard(asker)) {
      releaseLock();
      return null;
    }
    return {
      releaseLock,
      showModal: async (type, data) => {
        const isAllowed = await new Promise<boolean>((resolve) => {
          const answer = (isAllowed: boolean) => {
            if (asker && !isAllowed) asker.refused.count++;
            resolve(isAllowed);
          };
          asker?.signal?.addEventListener("abort", () => resolve(false), { once: true });
          this.#show({ number: ++this.#count, type, data, answer });
        });
        releaseLock();
        return isAllowed;
      },
    };
  }

  /** Changes what the open prompt shows. */
  change(data: Partial<SecurityPromptData["LoadExtension" | "LoadExtensions"]>): void {
    if (this.#open) this.#show({ ...this.#open, data: { ...this.#open.data, ...data } });
  }
}
