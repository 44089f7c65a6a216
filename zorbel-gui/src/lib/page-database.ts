import { type DBSchema, type IDBPDatabase, type IDBPTransaction, openDB, type StoreNames } from "idb";

interface Description<Schema extends DBSchema> {
  name: string;
  version: number;
  /** Begins the message of a failed opening. */
  openFailure: string;
  upgrade(database: IDBPDatabase<Schema>): void;
}

/** A database of the page, opened at its first use and held from then on. A failed opening is tried again. */
export class PageDatabase<Schema extends DBSchema> {
  readonly #description: Description<Schema>;
  #opening: Promise<IDBPDatabase<Schema>> | null = null;

  constructor(description: Description<Schema>) {
    this.#description = description;
  }

  /** Every use does this by itself. */
  open(): Promise<IDBPDatabase<Schema>> {
    const { name, version, openFailure, upgrade } = this.#description;
    if (!globalThis.indexedDB) return Promise.reject(new Error("indexedDB is not supported"));
    const forget = () => {
      this.#opening = null;
    };
    this.#opening ??= openDB<Schema>(name, version, { upgrade, terminated: forget }).catch((error) => {
      forget();
      throw new Error(`${openFailure}: ${error}`, { cause: error });
    });
    return this.#opening;
  }

  /**
   * Runs `work` in one transaction and resolves when that is written; any failure undoes all of it. `work` awaits
   * nothing but the database, or the transaction ends under it. `doing` begins the message of a failure.
   */
  async transact<Mode extends "readonly" | "readwrite", Result>(
    stores: StoreNames<Schema>[],
    mode: Mode,
    doing: string,
    work: (transaction: IDBPTransaction<Schema, StoreNames<Schema>[], Mode>) => Promise<Result>,
  ): Promise<Result> {
    const database = await this.open();
    try {
      const transaction = database.transaction(stores, mode);
      try {
        const result = await work(transaction);
        await transaction.done;
        return result;
      } catch (error) {
        transaction.done.catch(() => {});
        abort(transaction);
        throw error;
      }
    } catch (error) {
      throw new Error(`${doing}: ${error}`, { cause: error });
    }
  }
}

function abort(transaction: { abort(): void }): void {
  try {
    transaction.abort();
  } catch {
    // It has ended by itself.
  }
}

/** Asks the browser not to clear this page's data when the disk runs full. */
export function keepPageData(): void {
  navigator.storage?.persist?.().catch(() => {});
}
