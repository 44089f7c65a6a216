/*
 * Draws the whole settings window and ties its parts to the settings store, the database of custom
 * add-ons and the channel to the editors. The search text lives here: it begins with what the
 * address hash asks for and then changes through `handleSearch`, which the field, a reset of
 * everything and an import of settings all call. `useChanges` tells which add-ons changed and
 * whether the header needs its reload note. Importing or deleting a custom add-on ends in a reload
 * of this page, since the lists of add-ons are imported and not held as state.
 */
import feedbackIcon from "lucide-static/icons/message-circle.svg";
import { useEffect, useRef, useState } from "react";
import { addresses } from "#distribution/product.ts";
import { PlainButton, PlainFileButton } from "#widgets/buttons/plain-button.tsx";
import { latinKey } from "#widgets/latin-key.ts";
import type { Theme } from "../../lib/themes/theme.ts";
import { watchNumberFields } from "../../lib/watch-number-fields.ts";
import { buildId } from "../build-id.ts";
import { builtinAddonManifests } from "../catalogue.ts";
import { reloadChannel } from "../channels.ts";
import { customAddonsDB } from "../custom/custom-addons-db.ts";
import { type AddonSettingsExport, addonSettingsStore } from "../settings-store.ts";
import { AddonList } from "./addon-list.tsx";
import styles from "./addon-settings-app.module.css";
import { CustomAddonImport } from "./custom-addon-import.tsx";
import { SearchField } from "./search-field.tsx";
import { supportedAddons, unsupportedAddons } from "./shown-addons.ts";
import { addonName, text } from "./texts.ts";
import { useChanges } from "./use-changes.ts";

interface Props {
  /** In whose colours the window is; exported settings tell it. */
  theme: Theme;
  /** Rejects when the file could not be written. */
  onExportSettings: (settings: AddonSettingsExport) => Promise<void>;
}

/** The window in which add-ons are switched on and off, set, found and imported. */
export function AddonSettingsApp({ theme, onExportSettings }: Props) {
  // The function is passed uncalled, so the address is read for the first render only and later
  // typing is not overwritten.
  const [search, setSearch] = useState(findInitialSearch);
  const [isDebugging, setDebugging] = useState(false);
  const { changed, needsReload, forgetChanges } = useChanges();
  const searchField = useSearchKeys();
  useEffect(watchNumberFields, []);

  // The scroll position is left alone when the text stays the same, as when everything is reset
  // during an empty search. `replaceState` drops the hash without loading the page or adding a
  // step to the history, and the query part is kept.
  const handleSearch = (wanted: string) => {
    setSearch(wanted);
    // The best hits come first.
    if (wanted !== search) scrollTo(0, 0);
    // The next load of the page is to begin with an empty search.
    if (location.hash) history.replaceState(null, "", location.pathname + location.search);
  };
  // No answer from the editors is awaited: the changes are forgotten as soon as the message is
  // posted.
  const handleReloadNow = () => {
    reloadChannel?.postMessage(0);
    forgetChanges();
  };
  const handleResetAll = () => {
    if (!confirm(text("confirmResetAll"))) return;
    addonSettingsStore.resetAllAddons();
    handleSearch("");
  };
  // A success is silent here; only a rejected write leads to a message.
  const handleExport = () => {
    const settings = addonSettingsStore.export({ theme });
    onExportSettings(settings).catch((error) => alert(text("exportFailed", { error: error.message })));
  };
  const handleImport = async (file: File) => {
    try {
      // Parsing comes before the store is called, so a file that is not valid JSON leaves the
      // settings as they were. The search is cleared only once the import has gone through.
      addonSettingsStore.import(JSON.parse(await file.text()));
      handleSearch("");
    } catch (error) {
      console.error(error);
      alert(error);
    }
  };

  return (
    <>
      <header className={styles.header}>
        <div className={styles.headerRow}>
          <SearchField ref={searchField} value={search} onChange={handleSearch} />
          {addresses.chat && (
            <a className={styles.feedback} href={addresses.chat} rel="noreferrer" target="_blank">
              <img alt="" src={feedbackIcon} />
              {text("addonFeedback")}
            </a>
          )}
        </div>
        {needsReload && (
          <div ref={keepListInPlace} className={styles.reload} role="status">
            {text("dirty")}
            {reloadChannel && (
              <button className={styles.reloadButton} type="button" onClick={handleReloadNow}>
                {text("dirtyButton")}
              </button>
            )}
          </div>
        )}
      </header>
      <main className={styles.content}>
        <CustomAddonImport onImportSuccess={() => location.reload()} />
        <AddonList
          addons={supportedAddons}
          changed={changed}
          isDebugging={isDebugging}
          search={search}
          onDelete={deleteCustomAddon}
        />
        {supportedAddons.length > 0 && (
          <div className={styles.buttons}>
            <PlainButton onClick={handleResetAll}>{text("resetAll")}</PlainButton>
            <PlainButton onClick={handleExport}>{text("export")}</PlainButton>
            <PlainFileButton accept=".json" onChoose={handleImport}>
              {text("import")}
            </PlainFileButton>
          </div>
        )}
        <footer className={styles.footer}>
          {unsupportedAddons.length > 0 && (
            <p>
              {text("unsupported")} {unsupportedAddons.map(({ id, manifest }) => addonName(id, manifest)).join(", ")}
            </p>
          )}
          <button className={styles.version} type="button" onClick={() => setDebugging(!isDebugging)}>
            {text(isDebugging ? "versionDebug" : "version", { version: buildId })}
          </button>
        </footer>
      </main>
    </>
  );
}

/** The note pushes the page down when it comes, and lets it up again. What the user points at stays where it is. */
function keepListInPlace(note: HTMLElement | null) {
  // React calls this when the note is mounted and runs the returned function when it goes. It must
  // stay a function outside the component: one made anew in each render would count as a new ref,
  // and the page would scroll up and down every time.
  const header = note?.parentElement;
  if (!header) return;
  // Measures how far the content begins below the first row of the header. With a row 60 pixels
  // high and content that starts at 100, `room` is 40: the page scrolls down by 40 now and back up
  // by 40 at the end. This relies on the row being the header's first child and the content its
  // next sibling.
  const room =
    (header.nextElementSibling as HTMLElement).offsetTop - (header.firstElementChild as HTMLElement).offsetHeight;
  scrollBy(0, room);
  return () => scrollBy(0, -room);
}

/** The editor may have opened this window to show one add-on, whose id stands in the address. */
function findInitialSearch(): string {
  const wanted = decodeAddress(location.hash.slice(1));
  // Text that is not a built-in id, an empty hash included, is used as the search just as it
  // stands. A built-in id becomes the add-on's name if it is among the supported ones, and an
  // empty search if not. `Object.hasOwn` keeps inherited names such as "constructor" from being
  // taken for ids.
  if (!Object.hasOwn(builtinAddonManifests, wanted)) return wanted;
  const addon = supportedAddons.find(({ id }) => id === wanted);
  // A search for what is not there would show nothing at all.
  return addon ? addonName(wanted, addon.manifest) : "";
}

function decodeAddress(part: string): string {
  try {
    // Throws on a malformed escape, such as the lone percent sign in "100%"; the raw text is then
    // used instead.
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}

async function deleteCustomAddon(id: string, name: string): Promise<void> {
  if (!confirm(text("customAddonConfirmDelete", { name }))) return;
  try {
    // The reload waits until the removal has succeeded. If it fails, the page stays as it is and
    // the user gets the reason.
    await customAddonsDB.removeAddon(id);
    location.reload();
  } catch (error) {
    alert(text("customAddonDeleteFailed", { error: (error as Error).message }));
  }
}

/** What is typed anywhere goes into the search field. */
function useSearchKeys() {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => {
      const isCommand = event.ctrlKey || event.metaKey;
      // Named keys such as "Enter" have more than one character, and spreading counts a character
      // outside the basic plane as one, where `length` would give 2. Digits and signs pass as
      // well. Space is left out because it scrolls the page. The key is not cancelled, so the
      // character lands in the field that has just received the focus.
      const isLetter = [...event.key].length === 1 && event.key !== " " && !isCommand && !event.altKey;
      if (isCommand && !event.altKey && latinKey(event) === "f") {
        // With the field already focused the event is left alone, so pressing the shortcut a
        // second time opens the browser's own search.
        if (document.activeElement === field.current) return;
        event.preventDefault();
        field.current?.select();
        field.current?.focus();
      } else if (isLetter && event.target === document.body) field.current?.focus();
    };
    document.body.addEventListener("keydown", handleKeyDown);
    return () => document.body.removeEventListener("keydown", handleKeyDown);
  }, []);
  return field;
}
