/*
 * Shows one dialog for the whole way to a connected device and picks its content from `phase`. It
 * keeps no state of its own: the steps report what the user does through the callbacks, and the
 * owner answers with another phase.
 */
import type { MessageDescriptor } from "react-intl";
import { Modal } from "#widgets/dialogs/modal.tsx";
import styles from "./connection-modal.module.css";
import { ConnectedStep, ConnectingStep, ErrorStep, UnavailableStep } from "./connection-steps.tsx";
import { AutoScanningStep, type ScanningProps, ScanningStep } from "./scanning-steps.tsx";
import { UpdatePeripheralStep } from "./update-peripheral-step.tsx";

/**
 * Each phase has its step in `CurrentStep`. With no default there, a phase added here without a
 * case would show an empty dialog.
 */
export type ConnectionPhase = "scanning" | "connecting" | "connected" | "error" | "unavailable" | "updatePeripheral";

interface Props extends ScanningProps {
  connectingMessage?: MessageDescriptor;
  connectionIconURL?: string;
  name?: string;
  phase: ConnectionPhase;
  /**
   * Decides between the two searching steps and has no meaning in the other phases.
   */
  useAutoScan?: boolean;
  onCancel: () => void;
  /**
   * Serves two steps: it gives up a connection that is being made and ends one that exists.
   */
  onDisconnect: () => void;
  onHelp?: () => void;
  onScanning: () => void;
  onSendPeripheralUpdate?: (onProgress: (progress: number) => void) => Promise<void>;
}

/** Leads from the search for a device to its connection. */
export function ConnectionModal(props: Props) {
  // A device without a name goes by the id of its extension, so the dialog has a label in any
  // case.
  const { connectionSmallIconURL, extensionId, name = extensionId, onCancel } = props;
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={name}
      headerClassName={styles.header}
      headerImage={connectionSmallIconURL}
      id="connectionModal"
      onRequestClose={onCancel}
    >
      <CurrentStep {...props} />
    </Modal>
  );
}

/**
 * The three props named here steer the choice; the rest goes to the step, which picks out what it
 * needs.
 */
function CurrentStep({ phase, useAutoScan, onSendPeripheralUpdate, ...props }: Props) {
  switch (phase) {
    case "scanning":
      return useAutoScan ? <AutoScanningStep {...props} /> : <ScanningStep {...props} />;
    case "connecting":
      return <ConnectingStep {...props} />;
    case "connected":
      return <ConnectedStep {...props} />;
    case "error":
      return <ErrorStep {...props} />;
    case "unavailable":
      return <UnavailableStep {...props} />;
    case "updatePeripheral":
      // Without a function that sends the update the step could do nothing, so the dialog stays
      // empty. The check also narrows the type, as the step requires the function.
      return (
        onSendPeripheralUpdate && <UpdatePeripheralStep {...props} onSendPeripheralUpdate={onSendPeripheralUpdate} />
      );
  }
}
