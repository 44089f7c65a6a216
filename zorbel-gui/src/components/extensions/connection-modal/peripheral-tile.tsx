/*
 * Draws one found device as a row with its picture, its name, the strength of its signal and a
 * button to connect it. It holds no state; the button passes the device's id to `onConnecting`,
 * and what follows is up to the owner.
 */
import { FormattedMessage } from "react-intl";
import type { FoundDevice } from "#runtime/io/device-link.ts";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import styles from "./connection-modal.module.css";

/** Above each of these, in dBm, one more bar is lit. */
const strengths = [-80, -60, -40, -20];

interface Props {
  connectionSmallIconURL?: string;
  /**
   * One entry of the list that the scan reports. `ScanningStep` uses its `peripheralId` as the key
   * as well.
   */
  device: FoundDevice;
  onConnecting: (peripheralId: string) => void;
}

/** A device that can be connected. */
export function PeripheralTile({ connectionSmallIconURL, device, onConnecting }: Props) {
  // `rssi` may be missing, and then there is no meter at all. The check is against undefined, so a
  // reading of 0 still counts and lights all four bars. At −50 two bars are lit, since it is above
  // −80 and −60; at exactly −60 it is one, because the comparison is strict.
  const { name, peripheralId, rssi } = device;
  return (
    <div className={styles.peripheralTile}>
      <div className={styles.peripheralTileName}>
        <img alt="" className={styles.peripheralTileImage} draggable={false} src={connectionSmallIconURL} />
        <div className={styles.peripheralTileNameWrapper}>
          <div className={styles.peripheralTileNameLabel}>
            <FormattedMessage
              defaultMessage="Device name"
              description="Above the name of a found device"
              id="gui.connection.peripheral-name-label"
            />
          </div>
          <div className={styles.peripheralTileNameText} dir="auto">
            {name}
          </div>
        </div>
      </div>
      <div className={styles.peripheralTileWidgets}>
        {rssi !== undefined && (
          <div className={styles.signalStrengthMeter}>
            {strengths.map((strength) => (
              <div className={classNames(styles.signalBar, rssi > strength && styles.greenBar)} key={strength} />
            ))}
          </div>
        )}
        <AccentButton small onClick={() => onConnecting(peripheralId)}>
          <FormattedMessage
            defaultMessage="Connect"
            description="Connects a found device"
            id="gui.connection.connect"
          />
        </AccentButton>
      </div>
    </div>
  );
}
