/*
 * Guides the user through updating a board: instructions first, then a progress ring, then the
 * outcome. One state value picks what is shown, and handleUpdate moves it forward while the
 * promise from the caller runs. That promise reports progress through a callback, and its
 * rejection becomes the failure text. After a failure the same handler can run again, and going
 * back is left to the caller.
 */
import { useState } from "react";
import { defineMessages, FormattedMessage } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { classNames } from "#widgets/class-names.ts";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { ProgressRing } from "#widgets/progress/progress-ring.tsx";
import styles from "./connection-modal.module.css";
import { backIcon, refreshIcon } from "./icons.ts";
import { HelpStep, Step, StepButton, StepText } from "./step.tsx";

/**
 * Texts without values stand here. Those that need the device's name or the percentage are written
 * where they are used.
 */
const messages = defineMessages({
  pressUpdate: {
    id: "gui.connection.updatePeripheral.pressUpdate",
    defaultMessage: 'Press "Do Update" and allow the update to complete.',
    description: "How a device is updated",
  },
  successful: {
    id: "gui.connection.updatePeripheral.updateSuccessful",
    defaultMessage: "Update successful!",
    description: "The device has been updated",
  },
  failed: {
    id: "gui.connection.updatePeripheral.updateFailed",
    defaultMessage: "Update failed.",
    description: "The reason follows",
  },
  goBack: {
    id: "gui.connection.updatePeripheral.goBackButton",
    defaultMessage: "Go Back",
    description: "Leads back to the search for devices",
  },
  updateNow: {
    id: "gui.connection.updatePeripheral.updateNowButton",
    defaultMessage: "Do Update",
    description: "Updates the device",
  },
  updateAgain: {
    id: "gui.connection.updatePeripheral.updateAgainButton",
    defaultMessage: "Try Again",
    description: "Updates the device after a failure",
  },
});

/** What the client says when the board's own interface is too old for it. */
const OLD_INTERFACE = "No valid interfaces found.";

/**
 * The large icon illustrates the second instruction and the small one the first. The name fills
 * the {extensionName} placeholder in the texts.
 */
interface Props {
  connectionIconURL?: string;
  connectionSmallIconURL?: string;
  name?: string;
  /**
   * Called by the Go Back button, which shows before an update and after it, but not while one
   * runs.
   */
  onScanning: () => void;
  /** Progress goes from 0 to 1. */
  onSendPeripheralUpdate: (onProgress: (progress: number) => void) => Promise<void>;
}

/** Writes the firmware that the extension needs onto the board. */
export function UpdatePeripheralStep(props: Props) {
  const { connectionIconURL, connectionSmallIconURL, name, onScanning, onSendPeripheralUpdate } = props;
  // Goes from getReady to sendUpdate to results. A retry leads from results back to sendUpdate,
  // never to getReady.
  const [activity, setActivity] = useState<"getReady" | "sendUpdate" | "results">("getReady");
  // In percent, from 0 to 100 in steps of one half, not the 0 to 1 that the callback reports.
  const [progressPercentage, setProgressPercentage] = useState(0);
  // Null means no failure, which counts as success once the activity is results. An empty string
  // is still a failure, so test against null and not for truth.
  const [failure, setFailure] = useState<string | null>(null);

  // Never rejects, since whatever the update throws is caught, so the click handlers can drop its
  // promise with void.
  const handleUpdate = async () => {
    setActivity("sendUpdate");
    // Clears what an earlier attempt left, or a retry would start with the old percentage and
    // could end with the old failure.
    setProgressPercentage(0);
    setFailure(null);
    try {
      // Rounds down to half percents, so many small reports lead to the same state and no new
      // drawing. For 0.337, 67.4 becomes 67 and then 33.5: the ring stands at 33.5 while the text
      // says 33%.
      await onSendPeripheralUpdate((progress) => setProgressPercentage(Math.floor(progress * 200) / 2));
    } catch (error) {
      // Takes the message of an Error and turns anything else that was thrown into text. Even a
      // thrown undefined becomes the string "undefined", so it still differs from null.
      setFailure(String((error as Error)?.message ?? error));
    }
    // Reached after success and failure alike. The failure must be set by then, because results
    // with a null failure reads as success.
    setActivity("results");
  };

  // Picks the upper part of the page from the activity, and in the results from the failure as
  // well.
  const renderActivity = () => {
    if (activity === "getReady") {
      return (
        <div className={styles.zorbelLinkHelp}>
          <HelpStep
            image={<img alt="" className={styles.helpStepImage} draggable={false} src={connectionSmallIconURL} />}
            number={1}
          >
            <FormattedMessage
              defaultMessage="Connect your {extensionName} to this device using a USB cable."
              description="How a device is updated"
              id="gui.connection.updatePeripheral.microBitConnect"
              values={{ extensionName: name }}
            />
          </HelpStep>
          <HelpStep
            image={<img alt="" className={styles.boardPicture} draggable={false} src={connectionIconURL} />}
            number={2}
          >
            <FormattedMessage {...messages.pressUpdate} />
          </HelpStep>
        </div>
      );
    }
    if (activity === "sendUpdate") {
      return (
        <div className={styles.centeredRow} role="status">
          <ProgressRing max={100} sizePx={36} value={progressPercentage} />
          <FormattedMessage
            defaultMessage="Updating {progressPercentage}%"
            description="While a device is updated"
            id="gui.connection.updatePeripheral.progress"
            values={{ progressPercentage: Math.floor(progressPercentage) }}
          />
        </div>
      );
    }
    // Only results is left at this point, so a null failure can no longer mean that nothing has
    // been tried.
    if (failure === null) return <FormattedMessage {...messages.successful} />;
    // The whole message must match exactly. With any other wording the user sees the raw reason in
    // place of the link.
    return failure === OLD_INTERFACE ? <InterfaceNote /> : <Failure reason={failure} />;
  };

  // Keeps the retry button away after a success. It does show beside the firmware link, so the
  // user can try again once the board's interface is updated.
  const hasFailed = activity === "results" && failure !== null;
  return (
    <Step
      activity={renderActivity()}
      buttons={
        activity !== "sendUpdate" && (
          <>
            <StepButton icon={backIcon} isBackIcon isIconFirst text={messages.goBack} onClick={onScanning} />
            {activity === "getReady" && <StepButton text={messages.updateNow} onClick={() => void handleUpdate()} />}
            {hasFailed && (
              <StepButton icon={refreshIcon} text={messages.updateAgain} onClick={() => void handleUpdate()} />
            )}
          </>
        )
      }
    >
      {activity !== "results" && (
        <StepText>
          <FormattedMessage
            defaultMessage="Do not leave or reload Zorbel or disconnect your {extensionName} until the update is complete."
            description="Before and while a device is updated"
            id="gui.connection.updatePeripheral.doNotDisconnect"
            values={{ extensionName: name }}
          />
        </StepText>
      )}
    </Step>
  );
}

/**
 * Stands in for the raw message when the failure equals OLD_INTERFACE. The link opens in a new
 * tab, so the editor with its project stays open.
 */
const InterfaceNote = () => (
  <div className={styles.balanced}>
    <FormattedMessage
      defaultMessage="Please visit this link to update your micro:bit firmware: {microBitFirmwareLink}"
      description="The board's interface is too old to be updated"
      id="gui.connection.updatePeripheral.updateMicroBitFirmware"
      values={{
        microBitFirmwareLink: (
          <a dir="ltr" href={addresses.microbitFirmwareHelp} rel="noopener noreferrer" target="_blank">
            {addresses.microbitFirmwareHelp}
          </a>
        ),
      }}
    />
  </div>
);

/**
 * Shows the reason in a read-only field, from which it can be selected and copied. It stays left
 * to right whatever the language of the interface.
 */
const Failure = ({ reason }: { reason: string }) => (
  <div className={styles.zorbelLinkError}>
    <FormattedMessage {...messages.failed} />
    <textarea
      className={classNames(textStyles.field, styles.zorbelLinkErrorDetails)}
      dir="ltr"
      readOnly
      value={reason}
    />
  </div>
);
