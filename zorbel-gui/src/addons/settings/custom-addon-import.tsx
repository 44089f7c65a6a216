import { useEffect, useState } from "react";
import { PlainButton, PlainFileButton } from "#widgets/buttons/plain-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { chooseFolder } from "../custom/choose-folder.ts";
import { installAddon, RefusedAddon } from "../custom/install-addon.ts";
import { type AddonPackage, readZip } from "../custom/read-package.ts";
import styles from "./custom-addon-import.module.css";
import { text } from "./texts.ts";

/** Where the name of a new add-on waits while the page loads anew with it. */
const IMPORTED = "pq:importedAddon";
const SUCCESS_TIME = 5000;

interface Message {
  text: string;
  isError: boolean;
}

/** Takes in add-ons of the user's own, from a folder or an archive. */
export function CustomAddonImport({ onImportSuccess }: { onImportSuccess: () => void }) {
  const [isImporting, setImporting] = useState(false);
  const [message, setMessage] = useState<Message | null>(takeSuccess);

  useEffect(() => {
    if (!message || message.isError) return;
    const timer = setTimeout(() => setMessage(null), SUCCESS_TIME);
    return () => clearTimeout(timer);
  }, [message]);

  const importFrom = async (read: () => Promise<AddonPackage | null>) => {
    setImporting(true);
    setMessage(null);
    try {
      const addon = await read();
      if (!addon) return;
      const name = await installAddon(addon, (id) => confirm(text("customAddonConfirmReplace", { id })));
      sessionStorage.setItem(IMPORTED, name);
      onImportSuccess();
    } catch (error) {
      const { message: reason } = error as Error;
      if (!(error instanceof RefusedAddon)) console.error("Error loading addon:", error);
      setMessage({ text: error instanceof RefusedAddon ? reason : `Failed to load addon: ${reason}`, isError: true });
    } finally {
      setImporting(false);
    }
  };

  return (
    <section className={styles.panel}>
      <div className={styles.row}>
        <span className={styles.hint}>{text("customAddonHint")}</span>
        <span className={styles.buttons}>
          <PlainButton disabled={isImporting} onClick={() => void importFrom(chooseFolder)}>
            {text(isImporting ? "customAddonImporting" : "customAddonSelectFolder")}
          </PlainButton>
          <PlainFileButton
            accept=".zip"
            disabled={isImporting}
            onChoose={(archive) => void importFrom(() => readZip(archive))}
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
  sessionStorage.removeItem(IMPORTED);
  return name === null ? null : { text: text("customAddonImported", { name }), isError: false };
}
