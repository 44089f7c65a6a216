/*
 * Keeps the list of alerts on show and the ways to add and close them. Standard alerts are built
 * from their definition by id, those about a lost device from the library of extensions; an
 * unknown id of either kind changes nothing. New ones go to the end of the list. The reducer
 * itself knows no time: showAlertWithTimeout sets the timer that closes an alert again.
 */
import type { ReactNode } from "react";
import type { MessageDescriptor } from "react-intl";
import { action, slice } from "#widgets/slice.ts";
import { type AlertLevel, AlertTypes, alertDefinitions } from "../lib/alerts/definitions.tsx";
import { extensionLibraryContent } from "../lib/libraries/extensions/index.ts";
import type { AppStore } from "./store.ts";

/** An alert on show. Alerts about a lost device have no `alertId`, but an extension. */
export interface Alert {
  alertId?: string;
  alertType: AlertTypes;
  level: AlertLevel;
  content?: ReactNode;
  /** Follows the content: what this alert is about. */
  message?: string;
  iconURL?: string;
  iconSpinner?: boolean;
  closeButton?: boolean;
  showDownload?: boolean;
  showSaveNow?: boolean;
  showReconnect?: boolean;
  extensionId?: string;
  extensionName?: string | MessageDescriptor;
}

export interface AlertsState {
  visible: boolean;
  /** Oldest first, inline alerts included. */
  alertsList: Alert[];
}

const initialState: AlertsState = { visible: true, alertsList: [] };

export const showStandardAlert = action("zorbel-gui/alerts/SHOW_ALERT", (alertId: string, message?: string) => ({
  alertId,
  ...(message !== undefined && { data: { message } }),
}));
export const showExtensionAlert = action("zorbel-gui/alerts/SHOW_EXTENSION_ALERT", (data: { extensionId: string }) => ({
  data,
}));
/** `index` counts in the whole `alertsList`, not in a filtered one. */
export const closeAlert = action("zorbel-gui/alerts/CLOSE_ALERT", (index: number) => ({ index }));
/**
 * Closes only the oldest alert of this id; an id that is not on show changes nothing.
 */
export const closeAlertWithId = action("zorbel-gui/alerts/CLOSE_ALERT_WITH_ID", (alertId: string) => ({ alertId }));
/**
 * Closes all alerts of this id at once, for the timer.
 */
const closeAlertsWithId = action("zorbel-gui/alerts/CLOSE_ALERTS_WITH_ID", (alertId: string) => ({ alertId }));

const findDefinition = (alertId: string) => alertDefinitions.find((definition) => definition.alertId === alertId);

/**
 * Adds a standard alert and takes away those that its definition lists in clearList. An alert of
 * the same id stays beside the new one unless that list names it too.
 */
function showAlert(state: AlertsState, alertId: string, message?: string): AlertsState {
  const definition = findDefinition(alertId);
  if (!definition) return state;
  const { clearList = [], maxDisplaySecs: _seconds, ...shown } = definition;
  // Alerts without an id, as for lost devices, are never cleared this way.
  const others = state.alertsList.filter((alert) => !alert.alertId || !clearList.includes(alert.alertId));
  // The definition comes after the default type and can replace it.
  const alert: Alert = { alertType: AlertTypes.STANDARD, ...shown, ...(message !== undefined && { message }) };
  return { ...state, alertsList: [...others, alert] };
}

function showLostDevice(state: AlertsState, extensionId?: string): AlertsState {
  const extension = extensionLibraryContent.find((item) => item.extensionId === extensionId);
  if (!extension) return state;
  // Reducers must pass this object on as it is: a spread would call the getter and keep its
  // result.
  const alert: Alert = {
    alertType: AlertTypes.EXTENSION,
    closeButton: true,
    extensionId,
    // Asked for when it is shown: it may be in the language of that moment, which no reducer may look up.
    get extensionName() {
      return extension.name;
    },
    iconURL: extension.connectionSmallIconURL,
    level: "warn",
    showReconnect: true,
  };
  return { ...state, alertsList: [...state.alertsList, alert] };
}

function closeAt(state: AlertsState, index: number): AlertsState {
  return { ...state, alertsList: state.alertsList.filter((_, position) => position !== index) };
}

export const alertsReducer = slice(initialState)
  .on(showStandardAlert, (state, { alertId, data }) => showAlert(state, alertId, data?.message))
  .on(showExtensionAlert, (state, { data }) => showLostDevice(state, data?.extensionId))
  .on(closeAlert, (state, { index }) => closeAt(state, index))
  .on(closeAlertWithId, (state, { alertId }) => {
    const index = state.alertsList.findIndex((alert) => alert.alertId === alertId);
    return index === -1 ? state : closeAt(state, index);
  })
  .on(closeAlertsWithId, (state, { alertId }) => ({
    ...state,
    alertsList: state.alertsList.filter((alert) => alert.alertId !== alertId),
  }));

/** Shows an alert for as long as its definition says. The timer also closes newer alerts of the same id. */
export function showAlertWithTimeout(dispatch: AppStore["dispatch"], alertId: string, message?: string): void {
  const definition = findDefinition(alertId);
  if (!definition) return;
  dispatch(showStandardAlert(alertId, message));
  // Without a time the alert stays until something else closes it.
  if (definition.maxDisplaySecs) {
    // By id and not by index, since positions shift when other alerts close in the meantime. The
    // definition counts in seconds: 5 would give 5000 ms.
    setTimeout(() => dispatch(closeAlertsWithId(alertId)), definition.maxDisplaySecs * 1000);
  }
}

/**
 * Everything but inline alerts, those about lost devices included. Positions in the result can
 * differ from those that closeAlert takes.
 */
export const filterPopupAlerts = (alerts: Alert[]) => alerts.filter((alert) => alert.alertType !== AlertTypes.INLINE);
export const filterInlineAlerts = (alerts: Alert[]) => alerts.filter((alert) => alert.alertType === AlertTypes.INLINE);
