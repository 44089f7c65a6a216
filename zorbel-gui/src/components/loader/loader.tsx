/*
 * Draws a spinner above a title on a background that can be widened to the full screen. It holds
 * no state: the parent shows it by mounting it and hides it by unmounting it.
 */
import { FormattedMessage } from "react-intl";
import { classNames } from "../class-names.ts";
import { Spinner } from "../spinner/spinner.tsx";
import styles from "./loader.module.css";

interface Props {
  isFullScreen?: boolean;
  /**
   * Only `gui.loader.creating` selects "Creating Project"; any other id, or none, falls back to
   * "Loading Project".
   */
  messageId?: string;
}

/** Covers the editor, or the stage alone, while a project loads. */
export function Loader({ isFullScreen, messageId }: Props) {
  return (
    <div className={classNames(styles.background, isFullScreen && styles.fullscreen)}>
      <div className={styles.body}>
        <Spinner large />
        <div className={styles.title}>
          {messageId === "gui.loader.creating" ? (
            <FormattedMessage
              defaultMessage="Creating Project"
              description="A new project is being made"
              id="gui.loader.creating"
            />
          ) : (
            <FormattedMessage
              defaultMessage="Loading Project"
              description="A project is being loaded"
              id="gui.loader.headline"
            />
          )}
        </div>
      </div>
    </div>
  );
}
