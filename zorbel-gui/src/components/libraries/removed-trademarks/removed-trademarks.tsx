/*
 * Renders a fixed, translatable note in a styled block; it takes no props, keeps no state and
 * reacts to nothing.
 */
import { FormattedMessage } from "react-intl";
import styles from "./removed-trademarks.module.css";

export function RemovedTrademarks() {
  return (
    <div className={styles.removedTrademarks}>
      <FormattedMessage
        defaultMessage="Some items that contained Zorbel trademarks are no longer listed here."
        description="Note at the end of a library"
        id="pq.removedTrademarks"
      />
    </div>
  );
}
