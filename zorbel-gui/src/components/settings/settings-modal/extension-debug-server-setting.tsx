/*
 * Shows whether the extension debug service is connected and offers a button to connect. The
 * service is looked up on the global object and may be absent. The row copies the service's
 * answers into its own state, once on mount and again at each extensionDebugStatus event on the
 * window, and the status text is chosen from that copy. Pressing the button changes no state here;
 * the text waits for the next event.
 */
import { useEffect, useState } from "react";
import { FormattedMessage } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import styles from "./settings-modal.module.css";

/** The service that loads extensions under development, as far as this row needs it. */
interface ExtensionDebugService {
  connect(): void;
  isConnected(): boolean;
  isConnectionFailed(): boolean;
}

/**
 * Looks the service up anew at each call, so one that is registered after this module has loaded
 * is still found.
 */
const findService = () => (globalThis as { ZorbelExtensionDebug?: ExtensionDebugService }).ZorbelExtensionDebug;

/**
 * Tells only that the service is present at the moment of the call, not that it is connected.
 */
export const hasExtensionDebugService = (): boolean => findService() !== undefined;

export function ExtensionDebugServerSetting() {
  const [status, setStatus] = useState({ isConnected: false, isFailed: false });
  useEffect(() => {
    const showStatus = () => {
      const service = findService();
      // Both answers are stored together, so the text never mixes an old one with a new one.
      // Without a service the state stays as it was, at first "not connected".
      if (service) setStatus({ isConnected: service.isConnected(), isFailed: service.isConnectionFailed() });
    };
    // The event tells only of later changes, so a connection made before the row was opened has to
    // be read here.
    showStatus();
    // A failure is followed by the end of the connection, which must not hide it: so the service is asked each time.
    window.addEventListener("extensionDebugStatus", showStatus);
    // Removal works only with the very function that was added, which is why showStatus is defined
    // inside the effect.
    return () => window.removeEventListener("extensionDebugStatus", showStatus);
  }, []);
  // A click does nothing when there is no service. The status role lets screen readers announce a
  // changed text.
  return (
    <div className={styles.setting}>
      <div className={styles.label}>
        <FormattedMessage
          defaultMessage="Kelvra VScode Toolbox Server"
          description="Setting"
          id="pq.settingsModal.extensionDebuggingServer"
        />
      </div>
      <div className={styles.extensionDebugStatus} role="status">
        <StatusText {...status} />
      </div>
      <div>
        <AccentButton className={styles.extensionDebugButton} small onClick={() => findService()?.connect()}>
          <FormattedMessage
            defaultMessage="Connect to Kelvra VScode Toolbox Server"
            description="Button"
            id="pq.settingsModal.extensionDebugConnect"
          />
        </AccentButton>
      </div>
    </div>
  );
}

/**
 * Being connected wins over an earlier failure. With neither flag set, the text is that of a
 * service not yet connected.
 */
function StatusText({ isConnected, isFailed }: { isConnected: boolean; isFailed: boolean }) {
  if (isConnected) {
    return (
      <FormattedMessage
        defaultMessage="Connected to Kelvra VScode Toolbox Server"
        description="Status"
        id="pq.settingsModal.extensionDebugConnected"
      />
    );
  }
  if (isFailed) {
    return (
      <FormattedMessage
        defaultMessage="Connection failed (server not available)"
        description="Status"
        id="pq.settingsModal.extensionDebugFailed"
      />
    );
  }
  return (
    <FormattedMessage
      defaultMessage="Not connected to Kelvra VScode Toolbox Server"
      description="Status"
      id="pq.settingsModal.extensionDebugNotConnected"
    />
  );
}
