/** A device found during a scan. */
export interface FoundDevice {
  peripheralId: string;
  name: string;
  /** Signal strength in dBm. */
  rssi: number;
}

/** A device that an extension connects to, through the companion program on the same machine. */
export interface Peripheral {
  /** A repeated scan starts anew. Found devices are told by `PERIPHERAL_LIST_UPDATE`. */
  scan(): void;
  connect(peripheralId: string): void;
  disconnect(): void;
  isConnected(): boolean;
}
