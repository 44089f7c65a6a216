/*
 * Draws one alert as a banner with an optional icon, a sentence and the buttons that its flags ask
 * for. It keeps no state and reports clicks through callbacks. The name of an extension takes
 * precedence over the content: it turns the sentence into the one about a lost connection and
 * gives the icon the style for devices. The message, if there is one, follows either sentence
 * after a blank.
 */
import type { ReactNode } from "react";
import { FormattedMessage } from "react-intl";
import { CloseButton, COLOR_GREEN, COLOR_NEUTRAL, COLOR_ORANGE } from "#widgets/buttons/close-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { Spinner } from "#widgets/progress/spinner.tsx";
import type { AlertLevel } from "../../../lib/alerts/definitions.tsx";
import styles from "./alert.module.css";

interface Props {
  closeButton?: boolean;
  /**
   * Ignored when the name of an extension is given.
   */
  content?: ReactNode;
  /** The extension whose device was lost. */
  extensionName?: ReactNode;
  /**
   * Independent of the icon's address; with both, the spinner stands before the picture.
   */
  iconSpinner?: boolean;
  iconURL?: string;
  level?: AlertLevel;
  /** What this alert is about, such as a file's name. */
  message?: string;
  /**
   * The flags only bring up their buttons. What a click does comes from the handler passed
   * separately, so the two belong together.
   */
  showDownload?: boolean;
  showReconnect?: boolean;
  showSaveNow?: boolean;
  onCloseAlert: () => void;
  onDownload?: () => void;
  onReconnect?: () => void;
  onSaveNow?: () => void;
}

/**
 * Looked up by level, so a new alert level needs a colour here as well as a class in the style
 * sheet.
 */
const closeColours = { success: COLOR_GREEN, info: COLOR_NEUTRAL, warn: COLOR_ORANGE } as const;

/**
 * Without a level the alert counts as a warning, which sets both its style and the colour of the
 * close button.
 */
export function AlertView({
  closeButton,
  content,
  extensionName,
  iconSpinner,
  iconURL,
  level = "warn",
  ...props
}: Props) {
  return (
    <div className={classNames(styles.alert, styles[level])} role="alert">
      {(iconSpinner || iconURL) && (
        <div className={styles.iconSection}>
          {iconSpinner && <Spinner level={level} />}
          {iconURL && (
            <img
              alt=""
              className={classNames(styles.alertIcon, Boolean(extensionName) && styles.deviceIcon)}
              draggable={false}
              src={iconURL}
            />
          )}
        </div>
      )}
      <div className={styles.alertMessage}>
        {extensionName ? (
          <FormattedMessage
            defaultMessage="Lost connection to {extensionName}."
            description="A device has gone away"
            id="pq.alerts.lostPeripheralConnection"
            values={{ extensionName }}
          />
        ) : (
          content
        )}
        {props.message && ` ${props.message}`}
      </div>
      <div className={styles.alertButtons}>
        {props.showSaveNow && (
          <button className={styles.alertConnectionButton} type="button" onClick={props.onSaveNow}>
            <FormattedMessage defaultMessage="Try Again" description="Saves again" id="gui.alerts.tryAgain" />
          </button>
        )}
        {props.showDownload && (
          <button className={styles.alertConnectionButton} type="button" onClick={props.onDownload}>
            <FormattedMessage defaultMessage="Download" description="Saves to the computer" id="gui.alerts.download" />
          </button>
        )}
        {props.showReconnect && (
          <button className={styles.alertConnectionButton} type="button" onClick={props.onReconnect}>
            <FormattedMessage
              defaultMessage="Reconnect"
              description="Connects a device again"
              id="gui.connection.reconnect"
            />
          </button>
        )}
        {closeButton && (
          <div className={styles.alertCloseButtonContainer}>
            <CloseButton className={styles.alertCloseButton} color={closeColours[level]} onClick={props.onCloseAlert} />
          </div>
        )}
      </div>
    </div>
  );
}
