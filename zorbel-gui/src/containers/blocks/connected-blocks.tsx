import type { VirtualMachine } from "#runtime/vm.ts";
import { Box } from "../../components/box/box.tsx";
import styles from "../../components/gui/plain-panel.module.css";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import type { Theme } from "../../lib/themes/theme.ts";

export interface ConnectedBlocksProps {
  canUseCloud: boolean;
  /** It stays in the page while another tab is selected. */
  isVisible: boolean;
  options: { media: string };
  stageSize: StageDisplaySize;
  theme: Theme;
  vm: VirtualMachine;
}

/** The code area. */
export function ConnectedBlocks(_props: ConnectedBlocksProps) {
  return <Box className={styles.panel} style={{ height: "100%" }} />;
}
