/*
 * Asks in a dialog whether usage data may be shared and passes the answer to the embedding page.
 * The answer is not stored here: a click calls onOptIn or onOptOut, and the radio buttons change
 * when isTelemetryEnabled comes back with a new value. A short notice, timed by useNotice,
 * confirms the click meanwhile. The dialog can be dismissed at any time, but its Close button
 * waits for an answer.
 */
import { useEffect, useRef, useState } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { DialogWindow } from "#widgets/dialogs/dialog-window.tsx";
import modalStyles from "#widgets/dialogs/modal.module.css";
import illustration from "./illustration.svg";
import styles from "./telemetry-modal.module.css";

const messages = defineMessages({
  label: {
    id: "gui.telemetryOptIn.label",
    defaultMessage: "Report statistics to improve Zorbel",
    description: "Title of the dialog",
  },
});

/**
 * Drawn in this order. Each value is compared with isTelemetryEnabled, so neither button is
 * checked while that is undefined.
 */
const choices = [
  {
    value: true,
    text: {
      id: "gui.telemetryOptIn.optInText",
      defaultMessage: "Share my usage data with the Zorbel Team",
      description: "Choice",
    },
    tooltip: { id: "gui.telemetryOptIn.optInTooltip", defaultMessage: "Enable telemetry", description: "Tooltip" },
  },
  {
    value: false,
    text: {
      id: "gui.telemetryOptIn.optOutText",
      defaultMessage: "Do not share my usage data with the Zorbel Team",
      description: "Choice",
    },
    tooltip: { id: "gui.telemetryOptIn.optOutTooltip", defaultMessage: "Disable telemetry", description: "Tooltip" },
  },
];

/** How long the notice about a new choice takes to fade. */
const NOTICE_TIME = 3000;

interface Props {
  isRtl: boolean;
  /** Absent until the user has chosen. */
  isTelemetryEnabled?: boolean;
  /**
   * Follows onRequestClose when the window itself asks to close. The Close button does not call
   * it.
   */
  onCancel?: () => void;
  /**
   * Without this callback, choosing to share does nothing and shows no notice; the same holds for
   * onOptOut and the other choice.
   */
  onOptIn?: () => void;
  onOptOut?: () => void;
  onRequestClose: () => void;
  /**
   * Called in addition to opening the policy, which the link does by itself.
   */
  onShowPrivacyPolicy?: () => void;
}

/** Asks whether usage statistics may be shared. An embedding page records the answer. */
export function TelemetryModal(props: Props) {
  const { isRtl, isTelemetryEnabled, onCancel, onOptIn, onOptOut, onRequestClose, onShowPrivacyPolicy } = props;
  const intl = useIntl();
  const [notice, showNotice] = useNotice();
  const choose = (isEnabled: boolean) => {
    const record = isEnabled ? onOptIn : onOptOut;
    // No notice may claim an update that nobody has recorded.
    if (!record) return;
    record();
    showNotice();
  };
  // false is an answer too. A plain test for truth would keep the Close button disabled after
  // opting out.
  const isChosen = typeof isTelemetryEnabled === "boolean";

  return (
    <DialogWindow
      className={classNames(modalStyles.modalContent, styles.modalContent)}
      label={intl.formatMessage(messages.label)}
      overlayClassName={modalStyles.modalOverlay}
      onRequestClose={() => {
        // The dialog's state in the store is changed before the embedding page hears of it.
        onRequestClose();
        onCancel?.();
      }}
    >
      <div dir={isRtl ? "rtl" : "ltr"}>
        <div className={styles.illustration}>
          <img alt="" draggable={false} src={illustration} />
        </div>
        <div className={styles.body}>
          <Explanation onShowPrivacyPolicy={onShowPrivacyPolicy} />
          <div className={styles.radioButtons}>
            {choices.map(({ value, text, tooltip }) => (
              <label
                className={classNames(isTelemetryEnabled === value && styles.selected)}
                key={text.id}
                title={intl.formatMessage(tooltip)}
              >
                <input
                  checked={isTelemetryEnabled === value}
                  name="optInOut"
                  type="radio"
                  value={String(value)}
                  onChange={() => choose(value)}
                />
                <FormattedMessage {...text} />
              </label>
            ))}
          </div>
          <div className={styles.bottomRow}>
            {notice > 0 && (
              <span className={styles.settingWasUpdated} key={notice}>
                <FormattedMessage
                  defaultMessage="Your setting was updated."
                  description="Fades away"
                  id="gui.telemetryOptIn.settingWasUpdated"
                />
              </span>
            )}
            <AccentButton className={styles.closeButton} disabled={!isChosen} onClick={() => onRequestClose()}>
              <FormattedMessage defaultMessage="Close" description="Button" id="gui.telemetryOptIn.buttonClose" />
            </AccentButton>
          </div>
        </div>
      </div>
    </DialogWindow>
  );
}

/** A new number at each call, which starts the fading anew, and 0 when the time is over. */
function useNotice(): [number, () => void] {
  const [notice, setNotice] = useState(0);
  // Goes on counting after the notice is back at 0, so a number does not come twice while the
  // dialog is mounted. As the key of the notice, a new number makes React build a new element, and
  // its fading starts from the beginning.
  const count = useRef(0);
  useEffect(() => {
    if (notice === 0) return;
    // A second choice after 2 seconds changes the number, which clears this timer and starts
    // another: the notice then goes 5 seconds after the first choice, not 3.
    const timer = setTimeout(() => setNotice(0), NOTICE_TIME);
    return () => clearTimeout(timer);
  }, [notice]);
  // Counts up before the value is read, so the first notice is 1 and 0 keeps its meaning of none.
  return [notice, () => setNotice(++count.current)];
}

function Explanation({ onShowPrivacyPolicy }: Pick<Props, "onShowPrivacyPolicy">) {
  // Stands inside the sentence as a link if the product has an address for the policy, and as
  // plain words if not, so the sentence is whole either way.
  const policy = <FormattedMessage defaultMessage="Privacy Policy" id="gui.telemetryOptIn.privacyPolicyLink" />;
  return (
    <>
      <p>
        <FormattedMessage
          defaultMessage="The Zorbel Team is always looking to better understand how Zorbel is used around the world. To help support this effort, you can allow Zorbel to automatically send usage information to the Zorbel Team."
          description="First part of the question"
          id="gui.telemetryOptIn.body1"
        />
      </p>
      <p>
        <FormattedMessage
          defaultMessage="The information we collect includes language selection, blocks usage, and some events like saving, loading, and uploading a project. We DO NOT collect any personal information. Please see our {privacyPolicyLink} for more information."
          description="Second part of the question"
          id="gui.telemetryOptIn.body2"
          values={{
            privacyPolicyLink: addresses.privacyPolicy ? (
              <a
                href={addresses.privacyPolicy}
                rel="noopener noreferrer"
                target="_blank"
                onClick={() => onShowPrivacyPolicy?.()}
              >
                {policy}
              </a>
            ) : (
              policy
            ),
          }}
        />
      </p>
    </>
  );
}
