import type { VirtualMachine } from "#runtime/vm.ts";
import styles from "../components/gui/plain-panel.module.css";
import { Box } from "../components/widgets/box/box.tsx";

/** The costumes tab. In the page only while it is selected. */
export function ConnectedCostumeTab(_props: { vm: VirtualMachine }) {
  return <Box className={styles.panel} />;
}
