import type { VirtualMachine } from "#runtime/vm.ts";
import { Box } from "#widgets/layout/box.tsx";
import styles from "../components/gui/plain-panel.module.css";

/** The costumes tab. In the page only while it is selected. */
export function ConnectedCostumeTab(_props: { vm: VirtualMachine }) {
  return <Box className={styles.panel} />;
}
