import { useLayoutEffect } from "react";
import { useIntl } from "react-intl";
import { Box } from "#widgets/layout/box.tsx";
import { ProjectFileSaver } from "../../../lib/project/project-file-saver.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { type Alert, closeAlert, filterPopupAlerts } from "../../../reducers/alerts.ts";
import { setConnectionModalExtensionId } from "../../../reducers/connection-modal.ts";
import { openConnectionModal } from "../../../reducers/modals.ts";
import { manualUpdateProject } from "../../../reducers/project-state.ts";
import { AlertView } from "./alert-view.tsx";
import styles from "./alerts.module.css";

/** The pop-up alerts over the editor. Inline ones show in the menu bar. */
export function AlertsArea({ className }: { className?: string }) {
  const alerts = useEditorState((state) => state.zorbelGui.alerts.alertsList);
  const popups = filterPopupAlerts(alerts);
  const isOpen = popups.length > 0;
  // What add-ons put over the page makes way for the buttons of the alerts.
  useLayoutEffect(() => {
    document.body.classList.toggle("alert-open", isOpen);
    return () => document.body.classList.remove("alert-open");
  }, [isOpen]);
  return (
    <Box className={className}>
      <Box className={styles.alertsInnerContainer}>
        {popups.map((alert) => (
          // The store counts all alerts, those of the menu bar included.
          <AlertContainer alert={alert} index={alerts.indexOf(alert)} key={alerts.indexOf(alert)} />
        ))}
      </Box>
    </Box>
  );
}

function AlertContainer({ alert, index }: { alert: Alert; index: number }) {
  const store = useEditorStore();
  const { dispatch } = store;
  const intl = useIntl();
  const { extensionId, extensionName } = alert;
  const handleReconnect = () => {
    if (extensionId) dispatch(setConnectionModalExtensionId(extensionId));
    dispatch(openConnectionModal());
    dispatch(closeAlert(index));
  };
  return (
    <AlertView
      {...alert}
      extensionName={typeof extensionName === "object" ? intl.formatMessage(extensionName) : extensionName}
      onCloseAlert={() => dispatch(closeAlert(index))}
      // What could not be saved elsewhere at least becomes a file.
      onDownload={() => new ProjectFileSaver(store).downloadProject()}
      onReconnect={handleReconnect}
      onSaveNow={() => dispatch(manualUpdateProject())}
    />
  );
}
