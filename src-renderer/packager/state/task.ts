import { AbortError } from "#packager/engine/errors.ts";
import { errorStore, progressStore } from "./stores.ts";

let currentTask: PackagerTask | null = null;

/** Ends what is running, without a word. */
export function abortCurrentTask(): void {
  if (!currentTask) return;
  currentTask.abort();
  currentTask = null;
  progressStore.reset();
}

/** One long job with its progress. A new one ends the one before. */
export class PackagerTask extends EventTarget {
  aborted = false;

  constructor() {
    super();
    progressStore.set({ progress: 0, visible: true, text: "" });
    currentTask?.abort();
    currentTask = this;
  }

  abort(): void {
    if (this.aborted) return;
    this.aborted = true;
    this.dispatchEvent(new Event("abort"));
  }

  private fail(error: unknown): void {
    if (this.aborted) return;
    errorStore.set(error);
    progressStore.reset();
    this.abort();
  }

  setProgress(progress: number): void {
    if (!this.aborted) progressStore.update((state) => ({ ...state, progress }));
  }

  setProgressText(text: string): void {
    if (!this.aborted) progressStore.update((state) => ({ ...state, text }));
  }

  whenAbort(listener: () => void): void {
    if (this.aborted) listener();
    else this.addEventListener("abort", listener, { once: true });
  }

  /** The result of the work. Rejects at once when the task is aborted; a failure is shown to the user. */
  do<Result>(work: Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      this.whenAbort(() => reject(new AbortError()));
      work.then(resolve, (error) => {
        // First, so that the caller hears the reason and not that it was aborted for it.
        reject(error);
        this.fail(error);
      });
    });
  }

  done(): void {
    if (this.aborted) return;
    progressStore.update((state) => ({ ...state, visible: false }));
    if (currentTask === this) currentTask = null;
  }
}
