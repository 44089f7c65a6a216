/*
 * Draws an empty styled panel in place of the sprites and the stage; it accepts the size and the
 * machine but reads neither.
 */
import type { VirtualMachine } from "#runtime/vm.ts";
import { Box } from "../components/box/box.tsx";
import styles from "../components/gui/plain-panel.module.css";
import type { StageDisplaySize } from "../lib/layout-constants.ts";

interface Props {
  stageSize: StageDisplaySize;
  vm: VirtualMachine;
}

/** The sprites and the stage, below the stage. */
export function ConnectedTargetPane(_props: Props) {
  return <Box className={styles.panel} />;
}
