/*
 * Shows the turbo icon and, if there is room, the words beside it. It does not look up whether
 * turbo mode is on: whoever renders it decides that.
 */
import { type MessageDescriptor, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { turboIcon } from "./icons.ts";
import styles from "./turbo-mode.module.css";

const message: MessageDescriptor = {
  id: "gui.turboMode.active",
  defaultMessage: "Turbo Mode",
  description: "Shown beside the stop button while the project runs as fast as it can",
};

interface Props {
  signClass?: string;
  /** Without it there are no words. */
  wordsClass?: string;
}

/** Tells that the project runs as fast as it can. */
export function TurboModeIndicator({ signClass, wordsClass }: Props) {
  // One text serves as tooltip, alternative text and label, so the icon alone still says what it
  // means.
  const text = useIntl().formatMessage(message);
  return (
    <>
      <div className={classNames(styles.turboContainer, signClass)} title={text}>
        <img alt={text} className={styles.turboIcon} draggable={false} src={turboIcon} />
      </div>
      {wordsClass && <div className={classNames(styles.turboContainer, styles.turboLabel, wordsClass)}>{text}</div>}
    </>
  );
}
