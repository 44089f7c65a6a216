/*
 * Runs the dialog in which the device of an extension is searched for, connected and given up. One
 * phase decides what is on show. It is moved by the handlers given to the dialog's component and
 * by events of the vm, which are heard as long as this is mounted. The vm does the connecting
 * itself; the store supplies the extension's id and is told when the dialog closes.
 */
import { useLayoutEffect, useState } from "react";
import { useIntl } from "react-intl";
import { addresses } from "#distribution/product.ts";
import {
  ConnectionModal,
  type ConnectionPhase,
} from "../../components/extensions/connection-modal/connection-modal.tsx";
import { extensionLibraryContent } from "../../lib/libraries/extensions/index.ts";
import { guiLog } from "../../lib/log.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { reportUsage } from "../../lib/usage.ts";
import { closeConnectionModal } from "../../reducers/modals.ts";

/**
 * Unless all three hold, the dialog gets neither of the update handlers.
 */
const canUpdate = (extensionId: string): boolean =>
  extensionId === "microbit" && "usb" in navigator && addresses.microbitFirmware !== null;

/** Connects the device of an extension. The connection outlives the dialog. */
export function ConnectionModalContainer() {
  const { dispatch } = useEditorStore();
  const intl = useIntl();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  // With an empty id no extension is found, and the name, pictures and help link stay undefined.
  const extensionId = useEditorState((state) => state.zorbelGui.connectionModal.extensionId) ?? "";
  const extension = extensionLibraryContent.find((item) => item.extensionId === extensionId);
  // Worked out once, when the dialog is mounted: a device that is connected already skips the
  // search.
  const [phase, setPhase] = useState<ConnectionPhase>(() =>
    vm.getPeripheralIsConnected(extensionId) ? "connected" : "scanning",
  );

  // A layout effect: the first step begins its search in an ordinary one, and may fail at once.
  useLayoutEffect(
    () =>
      vm.listen({
        PERIPHERAL_CONNECTED: () => {
          setPhase("connected");
          reportUsage("extensions", "connected", extensionId);
        },
        // Counts only for this extension's device, and only once it was connected: a loss reported
        // while "scanning" leaves the search as it is.
        PERIPHERAL_CONNECTION_LOST_ERROR: (lost) => {
          if (lost.extensionId === extensionId) setPhase((before) => (before === "connected" ? "error" : before));
        },
        PERIPHERAL_REQUEST_ERROR: () =>
          setPhase((before) => {
            // The phase before tells what failed. From "scanning" the search itself did, and a
            // repeated error stays "unavailable"; from "connecting" it becomes "error".
            if (before === "scanning" || before === "unavailable") return "unavailable";
            reportUsage("extensions", "connecting error", extensionId);
            return "error";
          }),
      }),
    [extensionId, vm],
  );

  // Cancelling passes true only while no device is connected, which ends a search or an attempt
  // but spares a working connection. An error from disconnecting is logged, and the dialog closes
  // all the same.
  const close = (disconnects: boolean) => {
    try {
      if (disconnects) vm.disconnectPeripheral(extensionId);
    } catch (error) {
      guiLog.error(`The device of ${extensionId} could not be disconnected:`, error);
    }
    dispatch(closeConnectionModal());
  };
  const handleConnecting = (peripheralId: string) => {
    vm.connectPeripheral(extensionId, peripheralId);
    setPhase("connecting");
    reportUsage("extensions", "connecting", extensionId);
  };
  const handleHelp = () => {
    window.open(extension?.helpLink, "_blank");
    reportUsage("extensions", "help", extensionId);
  };
  // Only turns to the update's page; nothing is sent before `handleSendUpdate` is called.
  const handleUpdatePeripheral = () => {
    setPhase("updatePeripheral");
    reportUsage("extensions", "enter peripheral update flow", extensionId);
  };
  // The update's code is loaded when it is first needed. If loading or sending fails, the returned
  // promise rejects, and the caller has to deal with it.
  const handleSendUpdate = async (onProgress: (progress: number) => void) => {
    reportUsage("extensions", "send update to peripheral", extensionId);
    const { updateMicroBit } = await import("../../lib/microbit-update/update.ts");
    await updateMicroBit(onProgress);
  };
  // Names come as plain strings or as messages to be translated.
  const name = extension && (typeof extension.name === "string" ? extension.name : intl.formatMessage(extension.name));
  return (
    <ConnectionModal
      connectingMessage={extension?.connectingMessage}
      connectionIconURL={extension?.connectionIconURL}
      connectionSmallIconURL={extension?.connectionSmallIconURL}
      connectionTipIconURL={extension?.connectionTipIconURL}
      extensionId={extensionId}
      name={name}
      phase={phase}
      useAutoScan={extension?.useAutoScan}
      vm={vm}
      onCancel={() => close(!vm.getPeripheralIsConnected(extensionId))}
      onConnecting={handleConnecting}
      onDisconnect={() => close(true)}
      onHelp={extension?.helpLink ? handleHelp : undefined}
      onScanning={() => setPhase("scanning")}
      {...(canUpdate(extensionId) && {
        onSendPeripheralUpdate: handleSendUpdate,
        onUpdatePeripheral: handleUpdatePeripheral,
      })}
    />
  );
}
