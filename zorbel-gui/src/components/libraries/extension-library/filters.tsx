/*
 * Draws two groups of controls for the extension list, both steered wholly by their parent. The
 * quick filters are toggles built from a table of messages, and a click on one sends a new filters
 * object upwards; the other group clears or imports what is marked. Neither keeps state, so a
 * button looks different only after the parent has passed new props.
 */
import { defineMessages, FormattedMessage } from "react-intl";
import type { ExtensionFilters } from "../../../lib/libraries/extensions/listing.ts";
import styles from "./extension-library.module.css";

const description = "Button that narrows the list of extensions";

/**
 * The keys are more than names for texts: they set which buttons exist, their order and the
 * property of the filters that each one flips. A new key therefore has to be a property of
 * ExtensionFilters too.
 */
const filterMessages = defineMessages({
  favorites: { id: "pq.extensionLibrary.quickFilter.favorites", defaultMessage: "Favorites", description },
  selected: { id: "pq.extensionLibrary.quickFilter.selected", defaultMessage: "Selected", description },
  compatible: { id: "pq.extensionLibrary.quickFilter.compatible", defaultMessage: "Zorbel-compatible", description },
  native: { id: "pq.extensionLibrary.quickFilter.native", defaultMessage: "Native only", description },
  custom: { id: "pq.extensionLibrary.quickFilter.custom", defaultMessage: "Custom only", description },
});

interface FiltersProps {
  filters: ExtensionFilters;
  /**
   * Gets a copy with one flag flipped, and the old object stays as it was. With favorites on and
   * native off, a click on native sends both as true.
   */
  onChange: (filters: ExtensionFilters) => void;
}

/** Each narrows the list further. */
export function QuickFilters({ filters, onChange }: FiltersProps) {
  const names = Object.keys(filterMessages) as (keyof ExtensionFilters)[];
  return (
    <div className={styles.quickFilters}>
      {names.map((name) => (
        <button
          aria-pressed={filters[name]}
          className={styles.pill}
          key={name}
          type="button"
          onClick={() => onChange({ ...filters, [name]: !filters[name] })}
        >
          <FormattedMessage {...filterMessages[name]} />
        </button>
      ))}
    </div>
  );
}

interface SelectionProps {
  /**
   * Goes into the label alone. Whether the buttons appear at all is up to the parent, since 0
   * would still be drawn as a number.
   */
  count: number;
  /** Their addresses are being asked for. */
  isPreparing: boolean;
  onClear: () => void;
  onImport: () => void;
}

/** What can be done with the marked extensions. */
export function SelectionButtons({ count, isPreparing, onClear, onImport }: SelectionProps) {
  // Preparing disables the import button, so a second import cannot be started from it meanwhile,
  // while clearing the selection stays possible.
  return (
    <>
      <button className={styles.pill} type="button" onClick={onClear}>
        <FormattedMessage
          defaultMessage="Clear selection"
          description="Takes the marks of all extensions away"
          id="pq.extensionLibrary.clearSelection"
        />
      </button>
      <button className={styles.primaryPill} disabled={isPreparing} type="button" onClick={onImport}>
        <FormattedMessage
          defaultMessage="Batch import {count} extensions"
          description="Adds all marked extensions"
          id="pq.extensionLibrary.batchImport"
          values={{ count }}
        />
      </button>
    </>
  );
}
