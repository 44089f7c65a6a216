/*
 * Searches for devices in two ways. `ScanningStep` starts at once and lists what it finds for the
 * user to choose from; `AutoScanningStep` waits for a click and then takes the first device
 * reported. Both listen to the virtual machine before they ask it to scan, hand the chosen id to
 * `onConnecting`, and treat the scan's timeout as the end of the search. The listeners have to be
 * removed when a step goes away, which each does in an effect's cleanup.
 */
import { useEffect, useRef, useState } from "react";
import { defineMessages, FormattedMessage } from "react-intl";
import type { FoundDevice } from "#runtime/io/device-link.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import styles from "./connection-modal.module.css";
import { bluetoothIcon, cancelIcon, nothingFoundIcon, radarIcon, refreshIcon } from "./icons.ts";
import { PeripheralTile } from "./peripheral-tile.tsx";
import { Step, StepButton, StepText } from "./step.tsx";

const messages = defineMessages({
  looking: {
    id: "gui.connection.scanning.lookingforperipherals",
    defaultMessage: "Looking for devices",
    description: "While no device has been found yet",
  },
  noneFound: {
    id: "gui.connection.scanning.noPeripheralsFound",
    defaultMessage: "No devices found",
    description: "After a search for devices",
  },
  instructions: {
    id: "gui.connection.scanning.instructions",
    defaultMessage: "Select your device in the list above.",
    description: "Below the found devices",
  },
  updatePrompt: {
    id: "gui.connection.scanning.updatePeripheralPrompt",
    defaultMessage: "If you don't see your device, you may need to update it to work with Zorbel.",
    description: "Above the button that updates a device",
  },
  search: { id: "gui.connection.search", defaultMessage: "Refresh", description: "Searches for devices again" },
  update: {
    id: "gui.connection.scanning.updatePeripheralButton",
    defaultMessage: "Update my Device",
    description: "Leads to the update of a device",
  },
  prescan: {
    id: "gui.connection.auto-scanning.prescan",
    defaultMessage: "Have your device nearby, then begin searching.",
    description: "Before a search that takes the first device",
  },
  startSearch: {
    id: "gui.connection.auto-scanning.start-search",
    defaultMessage: "Start Searching",
    description: "Searches for the device",
  },
  pressButton: {
    id: "gui.connection.auto-scanning.pressbutton",
    defaultMessage: "Press the button on your device.",
    description: "While the device is searched for",
  },
  searching: {
    id: "gui.connection.connecting-searchbutton",
    defaultMessage: "Searching...",
    description: "While the device is searched for",
  },
  autoNoneFound: {
    id: "gui.connection.auto-scanning.noPeripheralsFound",
    defaultMessage: "No devices found",
    description: "After a search for the device",
  },
  tryAgain: {
    id: "gui.connection.auto-scanning.try-again",
    defaultMessage: "Try again",
    description: "Goes back to the beginning of the search",
  },
  autoUpdatePrompt: {
    id: "gui.connection.auto-scanning.updatePeripheralPrompt",
    defaultMessage: "If you don't see your device, you may need to update it to work with Zorbel.",
    description: "Above the button that updates a device",
  },
  autoUpdate: {
    id: "gui.connection.auto-scanning.updatePeripheralButton",
    defaultMessage: "Update my Device",
    description: "Leads to the update of a device",
  },
});

export interface ScanningProps {
  connectionSmallIconURL?: string;
  connectionTipIconURL?: string;
  /**
   * Tells the virtual machine which extension the scan is for.
   */
  extensionId: string;
  vm: VirtualMachine;
  /**
   * Called with the id of a device, by a click in the list or by the automatic search.
   */
  onConnecting: (peripheralId: string) => void;
  /** Present for devices that can be updated. */
  onUpdatePeripheral?: () => void;
}

/** Lists the devices nearby. */
export function ScanningStep(props: ScanningProps) {
  const { connectionSmallIconURL, extensionId, vm, onConnecting, onUpdatePeripheral } = props;
  // True from the beginning, since the effect below starts a scan as soon as the step is mounted.
  const [scanning, setScanning] = useState(true);
  const [peripheralList, setPeripheralList] = useState<FoundDevice[]>([]);
  useEffect(() => {
    // The listeners come before the scan, so that no report is missed, not even one sent during
    // the call.
    const stopListening = vm.listen({
      // The event brings an object, of which the values are the devices. They replace the list and
      // are not added to it, so a device that is no longer reported disappears and none is shown
      // twice.
      PERIPHERAL_LIST_UPDATE: (devices) => setPeripheralList(Object.values(devices)),
      // Both states change together: the radar stops, and with an empty list the pane says that no
      // devices were found.
      PERIPHERAL_SCAN_TIMEOUT: () => {
        setScanning(false);
        setPeripheralList([]);
      },
    });
    vm.scanForPeripheral(extensionId);
    // Runs when the step goes away, and also before the effect starts anew for another extension
    // or virtual machine, so there is one set of listeners at a time.
    return stopListening;
  }, [extensionId, vm]);

  // The listeners of the effect are still in place, so another scan is all it takes. Emptying the
  // list keeps devices of the last search from being offered in the new one.
  const handleRefresh = () => {
    vm.scanForPeripheral(extensionId);
    setScanning(true);
    setPeripheralList([]);
  };
  const hasDevices = peripheralList.length > 0;
  // The update is offered once the search is over, when the user may wonder why a device is
  // absent. Without a callback the value is undefined, which React does not draw.
  const canUpdate = onUpdatePeripheral && !scanning;
  // Devices go before everything else: if there are any, the tiles are shown whether or not the
  // scan still runs. Otherwise the same row serves for searching and for having found nothing. Its
  // `status` role lets a screen reader announce the change.
  return (
    <Step
      activity={
        hasDevices ? (
          <div className={styles.peripheralTilePane}>
            {peripheralList.map((device) => (
              <PeripheralTile
                connectionSmallIconURL={connectionSmallIconURL}
                device={device}
                key={device.peripheralId}
                onConnecting={onConnecting}
              />
            ))}
          </div>
        ) : (
          <div className={styles.centeredRow} role="status">
            <ThemedImage
              className={classNames(styles.radarSmall, scanning && styles.radarSpin)}
              draggable={false}
              src={scanning ? radarIcon : nothingFoundIcon}
            />
            <FormattedMessage {...(scanning ? messages.looking : messages.noneFound)} />
          </div>
        )
      }
      buttons={
        <>
          <StepButton icon={refreshIcon} text={messages.search} onClick={handleRefresh} />
          {canUpdate && <StepButton text={messages.update} onClick={onUpdatePeripheral} />}
        </>
      }
      dots={{ counter: 0 }}
    >
      {(scanning || hasDevices) && (
        <StepText>
          <FormattedMessage {...messages.instructions} />
        </StepText>
      )}
      {canUpdate && (
        <StepText>
          <FormattedMessage {...messages.updatePrompt} />
        </StepText>
      )}
    </Step>
  );
}

/**
 * Goes from `prescan` to `pressbutton` on the click that starts the search, to `notfound` on a
 * timeout, and from either of these back to `prescan`.
 */
type AutoScanPhase = "prescan" | "pressbutton" | "notfound";

/** Takes the first device that is found. */
export function AutoScanningStep(props: ScanningProps) {
  const { connectionTipIconURL, extensionId, vm, onConnecting, onUpdatePeripheral } = props;
  const [phase, setPhase] = useState<AutoScanPhase>("prescan");
  // Holds what removes the current listeners. It begins as a function that does nothing, so it can
  // be called before any search has started.
  const stopListening = useRef(() => {});
  // The ref is read when the step goes away, not when it appears. Passing `stopListening.current`
  // itself as the cleanup would keep the empty first function, and the listeners would stay
  // behind.
  useEffect(() => () => stopListening.current(), []);

  // Each way out of a search passes through here, so that the listeners are gone before another
  // phase offers a new start.
  const end = (next: AutoScanPhase) => {
    stopListening.current();
    setPhase(next);
  };
  // Cancels a running search and also leads back after a failed one. Neither starts a scan; the
  // user has to click again.
  const handleRefresh = () => end("prescan");
  const handleStartScan = () => {
    // The button for this is drawn in `prescan` alone, where no listeners are left, so overwriting
    // the ref loses none. As in `ScanningStep`, the scan is asked for afterwards.
    stopListening.current = vm.listen({
      PERIPHERAL_LIST_UPDATE: (devices) => {
        // A report may be empty, and then the search simply goes on. With several devices it is
        // the order of the object's properties that decides which one is taken.
        const [first] = Object.values(devices);
        if (first) onConnecting(first.peripheralId);
      },
      PERIPHERAL_SCAN_TIMEOUT: () => end("notfound"),
    });
    vm.scanForPeripheral(extensionId);
    setPhase("pressbutton");
  };
  const texts = { prescan: messages.prescan, pressbutton: messages.pressButton, notfound: messages.autoNoneFound };
  // Offered during the search as well, not just after it as in `ScanningStep`: whoever waits here
  // sees no list that could show the device is missing.
  const canUpdate = onUpdatePeripheral && phase !== "prescan";
  // The phase picks the picture, the buttons and the text. The radar turns during the search, with
  // the tip for the device on it; before the search it carries the Bluetooth sign, and after a
  // failed one its place is taken by the icon for nothing found.
  return (
    <Step
      activity={
        <div className={styles.peripheralActivity}>
          <ThemedImage
            className={classNames(styles.radarBig, phase === "pressbutton" && styles.radarSpin)}
            draggable={false}
            src={phase === "notfound" ? nothingFoundIcon : radarIcon}
          />
          {phase === "prescan" && <img alt="" className={styles.bluetoothCenteredIcon} src={bluetoothIcon} />}
          {phase === "pressbutton" && <img alt="" className={styles.connectionTipIcon} src={connectionTipIconURL} />}
        </div>
      }
      buttons={
        <>
          {phase === "prescan" && <StepButton text={messages.startSearch} onClick={handleStartScan} />}
          {phase === "pressbutton" && <BusyButton text={messages.searching} onCancel={handleRefresh} />}
          {phase === "notfound" && <StepButton icon={refreshIcon} text={messages.tryAgain} onClick={handleRefresh} />}
          {canUpdate && <StepButton text={messages.autoUpdate} onClick={onUpdatePeripheral} />}
        </>
      }
      dots={{ counter: 0 }}
    >
      <StepText>
        <FormattedMessage {...texts[phase]} />
      </StepText>
      {canUpdate && (
        <StepText>
          <FormattedMessage {...messages.autoUpdatePrompt} />
        </StepText>
      )}
    </Step>
  );
}

/**
 * Two buttons side by side: the one with the text is disabled and just tells the state, the one
 * with the cross can be clicked. `ConnectingStep` uses it too.
 */
interface BusyProps {
  /**
   * Taken from the props of `StepButton`, to which it is passed unchanged, so the two types cannot
   * drift apart.
   */
  text: Parameters<typeof StepButton>[0]["text"];
  onCancel: () => void;
}

/** Says what is going on, and ends it. */
export const BusyButton = ({ text, onCancel }: BusyProps) => (
  <div className={styles.segmentedButton}>
    <StepButton disabled text={text} />
    <AccentButton className={styles.connectionButton} small onClick={onCancel}>
      <img alt="✕" className={styles.abortConnectingIcon} draggable={false} src={cancelIcon} />
    </AccentButton>
  </div>
);
