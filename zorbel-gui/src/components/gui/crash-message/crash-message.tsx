import { FormattedMessage } from "react-intl";
import styles from "./crash-message.module.css";

interface Props {
  errorMessage: string;
  onReload: () => void;
}

/** Takes the place of an area, or of the whole editor, that can no longer be drawn. */
export function CrashMessage({ errorMessage, onReload }: Props) {
  return (
    <div className={styles.crashWrapper}>
      {/* By its texts, since whatever knows the language's direction may be what has failed. */}
      <div className={styles.body} dir="auto">
        <h2 className={styles.title}>
          <FormattedMessage
            defaultMessage="Oops! Something went wrong."
            description="Heading of the crash screen"
            id="gui.crashMessage.label"
          />
        </h2>
        <p className={styles.description}>
          <FormattedMessage
            defaultMessage="The editor ran into an error that it cannot recover from. Reload it to go on; your latest work is kept under File, Restore points."
            description="Text of the crash screen"
            id="pq.gui.crashMessage.description"
          />
        </p>
        <pre className={styles.errorMessage} dir="ltr">
          {errorMessage}
        </pre>
        <button className={styles.reloadButton} type="button" onClick={onReload}>
          <FormattedMessage
            defaultMessage="Reload"
            description="Button of the crash screen"
            id="gui.crashMessage.reload"
          />
        </button>
      </div>
    </div>
  );
}
