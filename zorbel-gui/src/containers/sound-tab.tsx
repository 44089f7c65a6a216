import type { VirtualMachine } from "#runtime/vm.ts";
import { Box } from "#widgets/layout/box.tsx";
import styles from "../components/gui/plain-panel.module.css";

/** The sounds tab. In the page only while it is selected. */
export function ConnectedSoundTab(_props: { vm: VirtualMachine }) {
  return <Box className={styles.panel} />;
}
