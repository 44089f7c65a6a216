/*
 * Fills the place of the cards when there are none, in one of three states. Loading wins and shows
 * just a spinner; otherwise a failure or an empty result chooses the title, the text and the
 * button together, so that they always tell the same story. The one button hands control back to
 * the parent through a callback, and nothing is remembered here.
 */
import { defineMessages, FormattedMessage } from "react-intl";
import { Spinner } from "#widgets/progress/spinner.tsx";
import styles from "./extension-library.module.css";

const messages = defineMessages({
  emptyTitle: {
    id: "pq.extensionLibrary.emptyTitle",
    defaultMessage: "No extensions match those filters",
    description: "In place of the cards",
  },
  emptyDescription: {
    id: "pq.extensionLibrary.emptyDescription",
    defaultMessage: "Try another source, clear a filter, or search for a different keyword.",
    description: "In place of the cards",
  },
  clearFilters: {
    id: "pq.extensionLibrary.clearFilters",
    defaultMessage: "Clear filters",
    description: "Shows all extensions again",
  },
  failedTitle: {
    id: "pq.extensionLibrary.failedTitle",
    defaultMessage: "These extensions could not be loaded",
    description: "In place of the cards of an online gallery",
  },
  failedDescription: {
    id: "pq.extensionLibrary.failedDescription",
    defaultMessage: "Check your internet connection, or come back later. All other extensions are still there.",
    description: "In place of the cards of an online gallery",
  },
  retry: { id: "pq.extensionLibrary.retry", defaultMessage: "Try again", description: "Asks an online gallery again" },
});

interface Props {
  /**
   * Has no effect while isLoading is true, so a parent that sets both during a retry gets the
   * spinner and not the old failure.
   */
  hasFailed?: boolean;
  isLoading?: boolean;
  onClearFilters: () => void;
  /**
   * Takes the place of onClearFilters on the button once hasFailed is set.
   */
  onRetry: () => void;
}

/** Why there are no cards, and what can be done about it. */
export function EmptyState({ hasFailed, isLoading, onClearFilters, onRetry }: Props) {
  if (isLoading) {
    return (
      <div className={styles.emptyState}>
        <Spinner large level="primary" />
      </div>
    );
  }
  // The status role lets screen readers announce the text without moving the focus. A missing
  // hasFailed counts as false and leads to the texts about filters.
  return (
    <div className={styles.emptyState} role="status">
      <div className={styles.emptyTitle}>
        <FormattedMessage {...(hasFailed ? messages.failedTitle : messages.emptyTitle)} />
      </div>
      <div className={styles.emptyDescription}>
        <FormattedMessage {...(hasFailed ? messages.failedDescription : messages.emptyDescription)} />
      </div>
      <button className={styles.primaryPill} type="button" onClick={hasFailed ? onRetry : onClearFilters}>
        <FormattedMessage {...(hasFailed ? messages.retry : messages.clearFilters)} />
      </button>
    </div>
  );
}
