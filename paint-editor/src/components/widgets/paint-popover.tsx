import type { ComponentProps } from "react";
import { Popover } from "#widgets/floating/popover.tsx";
import styles from "../colors/color-picker.module.css";

/** A popover of the paint editor, below its anchor. */
export const PaintPopover = (props: Omit<ComponentProps<typeof Popover>, "className" | "preferPlace">) => (
  <Popover {...props} className={styles.popover} />
);
