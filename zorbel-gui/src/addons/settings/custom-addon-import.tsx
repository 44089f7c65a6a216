/*
 * Reads an add-on from a chosen folder or ZIP archive, installs it and then tells the caller,
 * which reloads the page. The success message has to outlive that reload, so the name waits in
 * session storage and is taken out again when the component is next mounted. Failures are shown at
 * once and stay until another import begins.
 */
import { useEffect, useState } from "react";
import { PlainButton, PlainFileButton } from "#widgets/buttons/plain-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { RefusedAddon } from "../custom/check-addon.ts";
import { chooseFolder } from "../custom/choose-folder.ts";
import { installAddon } from "../custom/install-addon.ts";
import { type AddonPackage, readFolder, readZip } from "../custom/read-package.ts";
import styles from "./custom-addon-import.module.css";
import { text } from "./texts.ts";

/** Where the name of a new add-on waits while the page loads anew with it. */
const IMPORTED = "pq:importedAddon";
/**
 * In milliseconds.
 */
const SUCCESS_TIME = 5000;

interface Message {
  text: string;
  /**
   * Decides how long the message lives as well as its style: only a success is removed by the
   * timer.
   */
  isError: boolean;
}

/** Takes in add-ons of the user's own, from a folder or an archive. */
export function CustomAddonImport({ onImportSuccess }: { onImportSuccess: () => void }) {
  // Only null leaves the buttons enabled. "choosing" blocks them while the folder is being picked
  // but does not change their labels.
  const [work, setWork] = useState<"choosing" | "importing" | null>(null);
  const [message, setMessage] = useState<Message | null>(takeSuccess);

  useEffect(() => {
    if (!message || message.isError) return;
    const timer = setTimeout(() => setMessage(null), SUCCESS_TIME);
    // Stops the timer of an earlier message, which could otherwise remove a newer one too soon.
    return () => clearTimeout(timer);
  }, [message]);

  // `read` is a function and not a promise, so that reading starts inside the `try` and its errors
  // end up in the same message as those of installing.
  const importFrom = async (source: "folder" | "ZIP", read: () => Promise<AddonPackage>) => {
    setWork("importing");
    setMessage(null);
    try {
      const name = await installAddon(await read(), (id) => confirm(text("customAddonConfirmReplace", { id })));
      // Must come before `onImportSuccess`, which may unload the page.
      sessionStorage.setItem(IMPORTED, name);
      onImportSuccess();
    } catch (error) {
      const { message: reason } = error as Error;
      // A refusal carries a reason that is shown to the user unchanged and is not logged. Anything
      // else is logged and gets a prefix.
      if (!(error instanceof RefusedAddon)) console.error(`Error loading addon from ${source}:`, error);
      setMessage({ text: error instanceof RefusedAddon ? reason : `Failed to load addon: ${reason}`, isError: true });
    } finally {
      setWork(null);
    }
  };
  const importFolder = async () => {
    setWork("choosing");
    try {
      const files = await chooseFolder();
      // Without files nothing is imported and no message appears. `importFrom` handles its own
      // failures, so the `catch` below is for those of choosing.
      if (files) await importFrom("folder", () => readFolder(files));
    } catch (error) {
      setMessage({ text: `Error: ${(error as Error).message}`, isError: true });
    } finally {
      setWork(null);
    }
  };
  const isImporting = work === "importing";

  return (
    <section className={styles.panel}>
      <div className={styles.row}>
        <span className={styles.hint}>{text("customAddonHint")}</span>
        <span className={styles.buttons}>
          <PlainButton disabled={work !== null} onClick={() => void importFolder()}>
            {text(isImporting ? "customAddonImporting" : "customAddonSelectFolder")}
          </PlainButton>
          <PlainFileButton
            accept=".zip"
            disabled={work !== null}
            onChoose={(archive) => void importFrom("ZIP", () => readZip(archive))}
          >
            {text(isImporting ? "customAddonImporting" : "customAddonImportZip")}
          </PlainFileButton>
        </span>
      </div>
      {message && (
        <p className={classNames(styles.message, message.isError && styles.error)} role="alert">
          {message.text}
        </p>
      )}
    </section>
  );
}

function takeSuccess(): Message | null {
  const name = sessionStorage.getItem(IMPORTED);
  // Removed at once, so that a later reload does not announce the same add-on again.
  sessionStorage.removeItem(IMPORTED);
  return name === null ? null : { text: text("customAddonImported", { name }), isError: false };
}
