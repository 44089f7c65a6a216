import { type IDBPDatabase, type IDBPObjectStore, type IDBPTransaction, openDB } from "idb";

/** What goes on longer than this has hung, in milliseconds. */
const LONGEST_TRANSACTION = 10_000;

type Mode = "readonly" | "readwrite";

export interface OpenTransaction<M extends Mode> {
  db: IDBPDatabase;
  transaction: IDBPTransaction<unknown, string[], M>;
  store: IDBPObjectStore<unknown, string[], string, M>;
}

const open = new Set<LocalDatabase>();
// An open database would keep a newer page from changing it.
globalThis.addEventListener?.("pagehide", () => {
  for (const database of open) database.close();
});

/** A database of the browser with one store, whose records are found by `id`. It opens when it is used. */
export class LocalDatabase {
  private opening: Promise<IDBPDatabase> | null = null;

  constructor(
    private readonly name: string,
    private readonly version: number,
    private readonly storeName: string,
  ) {}

  open(): Promise<IDBPDatabase> {
    if (!globalThis.indexedDB) return Promise.reject(new Error("indexedDB is not supported"));
    if (this.opening) return this.opening;
    const { storeName } = this;
    const opening: Promise<IDBPDatabase> = openDB(this.name, this.version, {
      upgrade(db) {
        if (!db.objectStoreNames.contains(storeName)) db.createObjectStore(storeName, { keyPath: "id" });
      },
      blocking: () => this.close(),
      terminated: () => this.forget(opening),
    }).catch((error) => {
      this.forget(opening);
      throw new Error(`IDB Error ${error}`);
    });
    this.opening = opening;
    open.add(this);
    return opening;
  }

  private forget(opening: Promise<IDBPDatabase>): void {
    if (this.opening === opening) this.opening = null;
  }

  /** The next use opens it again. */
  close(): void {
    this.opening?.then(
      (db) => db.close(),
      () => {},
    );
    this.opening = null;
    open.delete(this);
  }

  async createTransaction<M extends Mode>(mode: M): Promise<OpenTransaction<M>> {
    const db = await this.open();
    const transaction = db.transaction([this.storeName], mode);
    return { db, transaction, store: transaction.objectStore(this.storeName) };
  }

  /** Does something in one transaction, which fails when it hangs. */
  async run<M extends Mode, Result>(
    mode: M,
    act: (store: OpenTransaction<M>["store"]) => Promise<Result>,
  ): Promise<Result> {
    const { store, transaction } = await this.createTransaction(mode);
    return new Promise<Result>((resolve, reject) => {
      LocalDatabase.setTransactionErrorHandler(transaction, reject);
      act(store)
        .then(async (result) => {
          await transaction.done;
          resolve(result);
        })
        .catch(reject);
    });
  }

  deleteEverything(): Promise<void> {
    return this.run("readwrite", (store) => store.clear!());
  }

  /** `reject` is called when the transaction fails, or neither ends nor fails in time. */
  static setTransactionErrorHandler(
    transaction: Pick<IDBPTransaction<unknown, string[], Mode>, "abort" | "done" | "error">,
    reject: (error: Error) => void,
  ): void {
    const timer = setTimeout(() => {
      reject(new Error("Transaction timed out"));
      transaction.abort();
    }, LONGEST_TRANSACTION);
    transaction.done
      .catch((error) => {
        reject(new Error(transaction.error ? `Transaction error: ${error}` : "Transaction aborted"));
      })
      .finally(() => clearTimeout(timer));
  }
}
