/*
 * Draws the steps that follow the search: connecting, connected, failed, and no device within
 * reach at all. All are built on `Step`, which takes a picture or hint, the buttons and the state
 * of the dots, and none holds state. Their buttons call back to the owner of the dialog, which
 * then moves it to another phase or closes it.
 */
import { defineMessages, FormattedMessage, type MessageDescriptor } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import styles from "./connection-modal.module.css";
import { bluetoothIcon, helpIcon, refreshIcon } from "./icons.ts";
import { BusyButton } from "./scanning-steps.tsx";
import { HelpStep, Step, StepButton, StepText } from "./step.tsx";

/**
 * The texts for trying again and for help occur twice, the same in English but under different
 * ids, so a translation can word them differently for a failed connection and for an unreachable
 * device.
 */
const messages = defineMessages({
  connecting: {
    id: "gui.connection.connecting-cancelbutton",
    defaultMessage: "Connecting...",
    description: "While the connection is made",
  },
  connected: { id: "gui.connection.connected", defaultMessage: "Connected", description: "The device is connected" },
  disconnect: { id: "gui.connection.disconnect", defaultMessage: "Disconnect", description: "Ends the connection" },
  goToEditor: { id: "gui.connection.go-to-editor", defaultMessage: "Go to Editor", description: "Closes the dialog" },
  error: {
    id: "gui.connection.error.errorMessage",
    defaultMessage: "Oops, looks like something went wrong.",
    description: "The connection has failed",
  },
  tryAgain: { id: "gui.connection.error.tryagainbutton", defaultMessage: "Try again", description: "Searches again" },
  help: { id: "gui.connection.error.helpbutton", defaultMessage: "Help", description: "Opens a page about the device" },
  enableBluetooth: {
    id: "gui.connection.unavailable.enablebluetooth",
    defaultMessage: "Check that Bluetooth is enabled",
    description: "When no device can be reached",
  },
  unavailableTryAgain: {
    id: "gui.connection.unavailable.tryagainbutton",
    defaultMessage: "Try again",
    description: "Searches again",
  },
  unavailableHelp: {
    id: "gui.connection.unavailable.helpbutton",
    defaultMessage: "Help",
    description: "Opens a page about the device",
  },
});

/** The device, with a sign of its connection where there is one. */
const DevicePicture = ({ badge, src }: { badge?: string; src?: string }) => (
  <div className={styles.peripheralActivity}>
    <img alt="" className={styles.peripheralActivityIcon} draggable={false} src={src} />
    {badge && <img alt="" className={badge} draggable={false} src={bluetoothIcon} />}
  </div>
);

interface ConnectingProps {
  /**
   * A descriptor, not a finished text, so it is translated here. Without one the text area is
   * still drawn, but empty.
   */
  connectingMessage?: MessageDescriptor;
  connectionIconURL?: string;
  /**
   * Here it cancels the attempt, before there is a connection.
   */
  onDisconnect: () => void;
}

/**
 * The cross of the busy button calls `onDisconnect`, not the callback that closes the dialog, so
 * the attempt itself is ended. The counter of 1 puts this step after the search, whose steps pass
 * 0.
 */
export const ConnectingStep = ({ connectingMessage, connectionIconURL, onDisconnect }: ConnectingProps) => (
  <Step
    activity={<DevicePicture badge={styles.bluetoothConnectingIcon} src={connectionIconURL} />}
    buttons={<BusyButton text={messages.connecting} onCancel={onDisconnect} />}
    dots={{ counter: 1 }}
  >
    <StepText>{connectingMessage && <FormattedMessage {...connectingMessage} />}</StepText>
  </Step>
);

interface ConnectedProps {
  connectionIconURL?: string;
  /**
   * The same callback that the dialog uses for its own closing.
   */
  onCancel: () => void;
  onDisconnect: () => void;
}

/**
 * Two ways out: the red button ends the connection, while the other leaves the dialog and does not
 * touch the connection. The badge differs from that of `ConnectingStep` in its class alone; the
 * image is the same.
 */
export const ConnectedStep = ({ connectionIconURL, onCancel, onDisconnect }: ConnectedProps) => (
  <Step
    activity={<DevicePicture badge={styles.bluetoothConnectedIcon} src={connectionIconURL} />}
    buttons={
      <>
        <StepButton className={styles.redButton} text={messages.disconnect} onClick={onDisconnect} />
        <StepButton text={messages.goToEditor} onClick={onCancel} />
      </>
    }
    dots={{ success: true }}
    hasCornerButtons
  >
    <StepText>
      <FormattedMessage {...messages.connected} />
    </StepText>
  </Step>
);

/**
 * Shared by both failures. `UnavailableStep` leaves out the picture of the device, as it shows a
 * hint about Bluetooth in its place.
 */
interface FailureProps {
  connectionIconURL?: string;
  /** Absent when there is no page that helps. */
  onHelp?: () => void;
  /**
   * Leads back to the search, whichever failure came before.
   */
  onScanning: () => void;
}

/**
 * No badge is passed, so the device appears without the Bluetooth sign that the two steps before
 * it carry. The help button is drawn only when there is a callback for it, so it cannot lead
 * nowhere.
 */
export const ErrorStep = ({ connectionIconURL, onHelp, onScanning }: FailureProps) => (
  <Step
    activity={<DevicePicture src={connectionIconURL} />}
    buttons={
      <>
        <StepButton icon={refreshIcon} isIconFirst text={messages.tryAgain} onClick={onScanning} />
        {onHelp && <StepButton icon={helpIcon} isIconFirst text={messages.help} onClick={onHelp} />}
      </>
    }
    dots={{ error: true }}
  >
    <StepText>
      <FormattedMessage {...messages.error} />
    </StepText>
  </Step>
);

/**
 * Depends on no props, so one element made at load time serves all renders.
 */
const hintIcon = (
  <img
    alt=""
    className={classNames(styles.helpStepImage, styles.zorbelLinkIcon)}
    draggable={false}
    src={bluetoothIcon}
  />
);

/** No device can be reached at all. */
export const UnavailableStep = ({ onHelp, onScanning }: Omit<FailureProps, "connectionIconURL">) => (
  <Step
    activity={
      <div className={styles.zorbelLinkHelp}>
        <HelpStep image={hintIcon}>
          <FormattedMessage {...messages.enableBluetooth} />
        </HelpStep>
      </div>
    }
    buttons={
      <>
        <StepButton icon={refreshIcon} isIconFirst text={messages.unavailableTryAgain} onClick={onScanning} />
        {onHelp && <StepButton icon={helpIcon} isIconFirst text={messages.unavailableHelp} onClick={onHelp} />}
      </>
    }
    dots={{ error: true }}
  />
);
